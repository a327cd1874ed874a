import { timer } from '../../engine/Timers';
import { BattleFormula } from '../sim/BattleFormula';
import { BattleEffectPlay } from './BattleEffectPlay';
import { BattleViewConfig } from './BattleViewConfig';
import { scaledMs } from './scaledMs';
import { SpecialEffPlay } from './SpecialEffPlay';

const CHARGE_PIXELS = 2500;
const TRAIL_COUNT = 3;

/**
 * Figures that charge over the field and leave trails. Entries of `paramsPlay`:
 * 1. start points "x_y"
 * 2. unused, delay of the first trail and interval between trails in ms
 * 3. angle, unused, speed in pixels per second
 */
export class FullEffect4 extends SpecialEffPlay {
  private trails = 0;

  /** Starts all figures. The effect ends when the last one has crossed the field. */
  protected begin(): void {
    const [, delay, interval] = this.fields(1);
    const startPoints = [this.paramsPlay[0] ?? []].flat();
    const durations = startPoints.map((point) => this.charge(point));
    this.trails = 0;
    timer.once(scaledMs(delay), this, this.dropTrails, [scaledMs(interval)]);
    timer.once(Math.max(0, ...durations), this, this.recover, [], false);
  }

  /**
   * Lets a figure charge over the field and returns the duration in ms. `startPoint` ("x_y") is meant for attackers.
   * The figures of defenders come from the opposite side.
   */
  private charge(startPoint: string): number {
    const [, figureEffect] = this.paramsEff;
    const [attackAngle, , speed] = this.fields(2);
    const [startX, startY] = startPoint.split('_').map(Number);
    const isAttacker = this.left;
    const angle = isAttacker ? attackAngle : attackAngle + 180;
    const [x, y] = isAttacker ? [startX, startY] : [BattleViewConfig.WIDTH - startX, BattleViewConfig.HEIGHT - startY];
    const [toX, toY] = BattleFormula.getPointByAngleDis([x, y], angle, CHARGE_PIXELS);
    const duration = scaledMs(1000 * BattleFormula.callTimeWithSpeed(x, y, toX, toY, speed));
    const figure = this.piece(figureEffect, x, y, toX, toY, duration, 0);
    if (figure && !isAttacker) figure.scale.x *= -1;
    return duration;
  }

  /** Each figure leaves a trail behind it. */
  private dropTrails(interval: number): void {
    const layer = this.effContainer[0];
    for (const { x, y } of this.effList) {
      const trail = BattleEffectPlay.playEffect(this.paramsEff[0], this.effContainer, x, y, 0);
      if (trail?.parent === layer) layer.setChildIndex(trail, 0);
    }
    if (++this.trails < TRAIL_COUNT) timer.once(interval, this, this.dropTrails, [interval]);
  }
}
