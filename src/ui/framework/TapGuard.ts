import type { PointData } from 'pixi.js';
import type { PointerInfo } from '../../engine/Input';
import { slipOf } from '../../engine/slipOf';
import { stage } from '../../engine/Stage';
import { UiConfig } from '../../engine/ui/UiConfig';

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
