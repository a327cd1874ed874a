import type { PointData } from 'pixi.js';
import type { PointerInfo } from '../../engine/Input';
import { clamp } from '../../engine/clamp';
import { slipOf } from '../../engine/slipOf';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiConfig } from '../../engine/ui/UiConfig';

/** After a release, the map keeps this share of its speed in each 60th of a second. */
const FRICTION = 0.93;
/** Speed in pixels per millisecond below which the map stops. */
const MIN_SPEED = 0.02;
/** The speed is an average of the finger's last moves. This is the share of the latest move. */
const LATEST_SHARE = 0.6;
/** A finger that has not moved for this time before the release stops the map at once. */
const REST_MS = 60;
/** Pixels of the page by which a finger may move before it drags the map. */
export const TAP_SLIP = 5;
const FRAME_MS = 1000 / 60;
/** After a longer frame, the map moves only as far as in this time, so that it does not jump. */
const LONGEST_FRAME_MS = 50;

interface Region {
  x: number;
  y: number;
  width: number;
  height: number;
}

const NO_FINGER = -1;

/**
 * Lets the player drag a map inside a region. After the release, the map slows down to a stop. Two fingers do not move
 * it.
 */
export class MapDrag {
  region: Region = { x: 0, y: 0, width: 0, height: 0 };
  /** Each finger on the map can tap, also those that do not drag it. */
  private readonly taps = new TapGuard();
  /** Pointer id of the finger that drags the map. */
  private finger = NO_FINGER;
  /** Whether this finger has moved so little up to now that the map stays where it is. */
  private isTap = false;
  /** Where this finger was put down, then where it was when the map moved last. Null when the map has stopped. */
  private lastPosition: PointData | null = null;
  /** Time of this movement, and the speed of the map in pixels per millisecond. */
  private movedAt = 0;
  private speedX = 0;
  private speedY = 0;

  constructor(
    private readonly layer: UiObject,
    private readonly moved: () => void,
    /** Called when the map has stopped after a drag. */
    private readonly ended: () => void = () => {},
  ) {}

  /** Whether the map is being dragged or is still slowing down. */
  get isMoving(): boolean {
    return !!this.lastPosition;
  }

  /** Called when the player puts a finger on the map. Stops the map. Only a finger that is alone can drag it then. */
  start(info: PointerInfo): void {
    this.stop();
    const isAlone = info.touches.length < 2;
    if (isAlone) {
      this.taps.clear();
      this.finger = info.pointerId;
      this.lastPosition = { x: info.stageX, y: info.stageY };
      this.movedAt = timer.now;
      this.isTap = true;
    }
    this.taps.press(info);
    stage.on('move', this, this.follow);
    stage.on('up', this, this.release);
  }

  stop(): void {
    this.finger = NO_FINGER;
    this.lastPosition = null;
    this.speedX = this.speedY = 0;
    timer.clear(this, this.slowDown);
  }

  /** Returns the nearest position inside the region. */
  clamp(x: number, y: number): PointData {
    const { region } = this;
    return {
      x: clamp(x, region.x, region.x + region.width),
      y: clamp(y, region.y, region.y + region.height),
    };
  }

  /** Called when a finger has moved. Only the finger that started the drag moves the map. */
  private follow(info: PointerInfo): void {
    this.taps.move(info);
    if (info.pointerId !== this.finger || !this.lastPosition) return;
    const isStillTap = this.isTap && slipOf(this.lastPosition, info) <= TAP_SLIP;
    if (isStillTap) return;
    this.isTap = false;
    const scale = this.layer.parent?.stageScale || 1;
    const dx = (info.stageX - this.lastPosition.x) / scale;
    const dy = (info.stageY - this.lastPosition.y) / scale;
    this.lastPosition = { x: info.stageX, y: info.stageY };
    this.updateSpeed(dx, dy);
    this.shift(dx, dy);
  }

  private updateSpeed(dx: number, dy: number): void {
    const elapsedMs = Math.max(timer.now - this.movedAt, 1);
    this.movedAt = timer.now;
    this.speedX = this.speedX * (1 - LATEST_SHARE) + (dx / elapsedMs) * LATEST_SHARE;
    this.speedY = this.speedY * (1 - LATEST_SHARE) + (dy / elapsedMs) * LATEST_SHARE;
  }

  /** Called when a finger is lifted. After a fast drag, the map moves on and slows down. */
  private release({ pointerId, touches }: PointerInfo): void {
    this.taps.release(pointerId);
    const isLastFinger = !touches.length;
    if (isLastFinger) {
      stage.off('move', this, this.follow);
      stage.off('up', this, this.release);
    }
    if (pointerId !== this.finger) return;
    this.finger = NO_FINGER;
    const hasRested = timer.now - this.movedAt > REST_MS;
    if (hasRested) this.finishDrag();
    else timer.frameLoop(1, this, this.slowDown);
  }

  private slowDown(): void {
    const elapsed = Math.min(stage.lastFrameMs || FRAME_MS, LONGEST_FRAME_MS);
    this.shift(this.speedX * elapsed, this.speedY * elapsed);
    const keptShare = FRICTION ** (elapsed / FRAME_MS);
    this.speedX *= keptShare;
    this.speedY *= keptShare;
    if (Math.hypot(this.speedX, this.speedY) < MIN_SPEED) this.finishDrag();
  }

  private finishDrag(): void {
    this.stop();
    this.ended();
  }

  private shift(dx: number, dy: number): void {
    const to = this.clamp(this.layer.x + dx, this.layer.y + dy);
    const isAtEdge = to.x === this.layer.x && to.y === this.layer.y;
    if (isAtEdge) return;
    this.layer.setXY(to.x, to.y);
    this.moved();
  }
}

/** Cancels the tap of a finger that has moved far on a map, so that it taps nothing when it is lifted. */
export class TapGuard {
  /** Where each finger was put down, by pointer id. Removed when the finger has moved too far for a tap. */
  private readonly pressedAt = new Map<number, PointData>();

  press({ pointerId, stageX, stageY }: PointerInfo): void {
    this.pressedAt.set(pointerId, { x: stageX, y: stageY });
  }

  move(info: PointerInfo): void {
    const start = this.pressedAt.get(info.pointerId);
    if (!start || slipOf(start, info) < UiConfig.dragDistance) return;
    this.pressedAt.delete(info.pointerId);
    stage.input.cancelClicks();
  }

  release(pointerId: number): void {
    this.pressedAt.delete(pointerId);
  }

  clear(): void {
    this.pressedAt.clear();
  }
}
