import type { PointData } from 'pixi.js';
import type { PointerInfo } from '../../engine/Input';
import { slipOf } from '../../engine/slipOf';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { UiConfig } from '../../engine/ui/UiConfig';
import type { UiObject } from '../../engine/ui/UiObject';

/** After a release, the map keeps this share of its speed in each 60th of a second. */
const FRICTION = 0.93;
// Speed in pixels per millisecond below which the map stops.
const MIN_SPEED = 0.02;
/** Pixels of the page by which a finger may move during a tap on a map. */
export const TAP_SLIP = 5;
const FRAME_MS = 1000 / 60;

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
  /** Where each finger was put down on the map, by pointer id. Removed when the finger has moved too far for a tap. */
  private readonly pressedAt = new Map<number, PointData>();
  /** Pointer id of the finger that drags the map. */
  private finger = NO_FINGER;
  private lastPosition: PointData | null = null;
  private speedX = 0;
  private speedY = 0;
  private movedAt = 0;
  private isTap = false;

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

  start(info: PointerInfo): void {
    this.stop();
    const place = { x: info.stageX, y: info.stageY };
    const isAlone = info.touches.length < 2;
    if (isAlone) this.pressedAt.clear();
    this.pressedAt.set(info.pointerId, place);
    stage.on('move', this, this.follow);
    stage.on('up', this, this.release);
    if (!isAlone) return;
    this.finger = info.pointerId;
    this.lastPosition = place;
    this.movedAt = timer.now;
    this.isTap = true;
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
      x: Math.max(region.x, Math.min(x, region.x + region.width)),
      y: Math.max(region.y, Math.min(y, region.y + region.height)),
    };
  }

  private follow(info: PointerInfo): void {
    const from = this.pressedAt.get(info.pointerId);
    if (from && slipOf(from, info) >= UiConfig.dragDistance) {
      this.pressedAt.delete(info.pointerId);
      stage.input.cancelClicks();
    }
    if (
      info.pointerId !== this.finger ||
      !this.lastPosition ||
      (this.isTap && slipOf(this.lastPosition, info) <= TAP_SLIP)
    )
      return;
    this.isTap = false;
    const scale = this.layer.parent?.stageScale || 1;
    const dx = (info.stageX - this.lastPosition.x) / scale;
    const dy = (info.stageY - this.lastPosition.y) / scale;
    const elapsed = Math.max(timer.now - this.movedAt, 1);
    this.lastPosition = { x: info.stageX, y: info.stageY };
    this.movedAt = timer.now;
    this.speedX = this.speedX * 0.4 + (dx / elapsed) * 0.6;
    this.speedY = this.speedY * 0.4 + (dy / elapsed) * 0.6;
    this.shift(dx, dy);
  }

  private release({ pointerId, touches }: PointerInfo): void {
    this.pressedAt.delete(pointerId);
    if (!touches.length) {
      stage.off('move', this, this.follow);
      stage.off('up', this, this.release);
    }
    if (pointerId !== this.finger) return;
    this.finger = NO_FINGER;
    // The finger rested before the release: the map stops at once.
    if (timer.now - this.movedAt > 60) return this.finishDrag();
    timer.frameLoop(1, this, this.slowDown);
  }

  private slowDown(): void {
    const elapsed = Math.min(stage.lastFrameMs || FRAME_MS, 50);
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
    if (to.x === this.layer.x && to.y === this.layer.y) return;
    this.layer.setXY(to.x, to.y);
    this.moved();
  }
}
