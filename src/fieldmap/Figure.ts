import { type Container, Sprite } from 'pixi.js';
import { BattleConfig } from '../battle/sim/BattleConfig';
import { ResConfig } from '../core/ResConfig';
import type { Texture } from 'pixi.js';
import { FrameAnimation } from '../engine/FrameAnimation';

/** Somebody who marches. All figures keep step by one clock, so that none needs a timer of its own. */
export class Figure extends Sprite {
  private look = -1;
  private url = '';
  private frames: readonly Texture[] | null = null;
  private unit = '';
  private kind = '';

  constructor(private readonly offset = 0) {
    super();
    this.pivot.set(BattleConfig.UINIT_PIVOTX, BattleConfig.UINIT_PIVOTY);
  }

  setUnit(unit: string, kind: string): void {
    if (unit === this.unit && kind === this.kind) return;
    this.unit = unit;
    this.kind = kind;
    this.look = -1;
  }

  /** What it does, and into which of the eight directions it looks. */
  show(behavior: number, direction: number, frame: number): void {
    this.scale.x = BattleConfig.ANI_RES_DIR_SCALEX[direction] * Math.abs(this.scale.x);
    const look = behavior * 8 + direction;
    if (look !== this.look) {
      this.look = look;
      this.url = ResConfig.getAniUrl(this.unit, behavior, direction, this.kind);
      this.frames = FrameAnimation.framesOf(this.url);
      if (!this.frames) FrameAnimation.load(this.url, undefined, this.url, 2);
    }
    this.frames ??= FrameAnimation.framesOf(this.url);
    if (this.frames?.length) this.texture = this.frames[(frame + this.offset) % this.frames.length];
  }
}

/** Pixels by which somebody may stand too far back before places change. */
const SLACK = 2;

/** Those further down stand before those above. A new order has the picture put together anew, so it only comes when somebody has passed another. */
export function keepOrder({ children }: Container): void {
  let last = -Infinity;
  for (const { visible, y } of children) {
    if (!visible) continue;
    if (y < last - SLACK) {
      for (const child of children) child.zIndex = child.y;
      return;
    }
    last = y;
  }
}

/** 0 points up, and on clockwise; 0 degrees point right. */
export const directionOf = (degrees: number): number => (((Math.round(degrees / 45) + 2) % 8) + 8) % 8;
