import type { PointData } from 'pixi.js';
import type { PointerInfo } from '../../engine/Input';
import { slipOf } from '../../engine/slipOf';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { UiConfig } from '../../engine/ui/UiConfig';
import type { UiObject } from '../../engine/ui/UiObject';

/** Share of the speed that is left after each 60th of a second. */
const FRICTION = 0.93;
const SLOWEST = 0.02;
/** Pixels of the page by which a finger may slip in a tap on a map. */
export const TAP = 5;
const FRAME = 1000 / 60;

interface Region {
  x: number;
  y: number;
  width: number;
  height: number;
}

const NOBODY = -1;

/** Drags a large layer inside a region of places, and lets it run out after the release. Two fingers on it draw nothing. */
export class MapDrag {
  region: Region = { x: 0, y: 0, width: 0, height: 0 };
  /** Where each finger on the map went down, until it has slipped so far that nobody there is tapped. */
  private readonly from = new Map<number, PointData>();
  /** It draws the layer. */
  private finger = NOBODY;
  private last: PointData | null = null;
  private speedX = 0;
  private speedY = 0;
  private movedAt = 0;
  private isTap = false;

  constructor(
    private readonly layer: UiObject,
    private readonly moved: () => void,
    /** It has come to rest after a drag. */
    private readonly ended: () => void = () => {},
  ) {}

  /** A finger draws the layer, or it still runs out. */
  get isMoving(): boolean {
    return !!this.last;
  }

  start(info: PointerInfo): void {
    this.stop();
    const place = { x: info.stageX, y: info.stageY };
    const isAlone = info.touches.length < 2;
    if (isAlone) this.from.clear();
    this.from.set(info.pointerId, place);
    stage.on('move', this, this.follow);
    stage.on('up', this, this.release);
    if (!isAlone) return;
    this.finger = info.pointerId;
    this.last = place;
    this.movedAt = timer.now;
    this.isTap = true;
  }

  stop(): void {
    this.finger = NOBODY;
    this.last = null;
    this.speedX = this.speedY = 0;
    timer.clear(this, this.runOut);
  }

  /** The layer's place, kept inside the region. */
  clamp(x: number, y: number): PointData {
    const { region } = this;
    return {
      x: Math.max(region.x, Math.min(x, region.x + region.width)),
      y: Math.max(region.y, Math.min(y, region.y + region.height)),
    };
  }

  private follow(info: PointerInfo): void {
    const from = this.from.get(info.pointerId);
    if (from && slipOf(from, info) >= UiConfig.dragDistance) {
      this.from.delete(info.pointerId);
      stage.input.cancelClicks();
    }
    if (info.pointerId !== this.finger || !this.last || (this.isTap && slipOf(this.last, info) <= TAP)) return;
    this.isTap = false;
    const scale = this.layer.parent?.stageScale || 1;
    const dx = (info.stageX - this.last.x) / scale;
    const dy = (info.stageY - this.last.y) / scale;
    const elapsed = Math.max(timer.now - this.movedAt, 1);
    this.last = { x: info.stageX, y: info.stageY };
    this.movedAt = timer.now;
    this.speedX = this.speedX * 0.4 + (dx / elapsed) * 0.6;
    this.speedY = this.speedY * 0.4 + (dy / elapsed) * 0.6;
    this.shift(dx, dy);
  }

  private release({ pointerId, touches }: PointerInfo): void {
    this.from.delete(pointerId);
    if (!touches.length) {
      stage.off('move', this, this.follow);
      stage.off('up', this, this.release);
    }
    if (pointerId !== this.finger) return;
    this.finger = NOBODY;
    // Held still before the release: it stays.
    if (timer.now - this.movedAt > 60) return this.rest();
    timer.frameLoop(1, this, this.runOut);
  }

  private runOut(): void {
    const elapsed = Math.min(stage.lastFrameMs || FRAME, 50);
    this.shift(this.speedX * elapsed, this.speedY * elapsed);
    const rest = FRICTION ** (elapsed / FRAME);
    this.speedX *= rest;
    this.speedY *= rest;
    if (Math.hypot(this.speedX, this.speedY) < SLOWEST) this.rest();
  }

  private rest(): void {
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
