import { timer } from '../../engine/Timers';
import { BattleFormula } from '../sim/BattleFormula';
import { BattleEffectPlay } from './BattleEffectPlay';
import { scaledMs } from './scaledMs';
import { opposite, SpecialEffPlay } from './SpecialEffPlay';

const CHARGE_PIXELS = 2500;
const TRAIL_COUNT = 3;

/**
 * Figures that charge over the field and leave trails. Entries of `paramsPlay`, in which points and angle are meant for
 * attackers:
 * 1. start points "x_y"
 * 2. unused, delay of the first trail and interval between trails in ms
 * 3. angle, unused, speed in pixels per second
 * Effects in `paramsEff`: trail, figure.
 */
export class FullEffect4 extends SpecialEffPlay {
  private trails = 0;

  /** Starts all figures. The effect ends when the last one has crossed the field. */
  protected begin(): void {
    const { startPoints, angle, speed, trailDelay, trailInterval } = this.settings();
    const durations = startPoints.map(([x, y]) => this.charge(x, y, angle, speed));
    this.trails = 0;
    timer.once(scaledMs(trailDelay), this, this.dropTrails, [scaledMs(trailInterval)]);
    timer.once(Math.max(0, ...durations), this, this.recover, [], false);
  }

  /**
   * Reads the settings for the caster's side. Points and angle are given for attackers; defenders come from opposite.
   */
  private settings() {
    const points = [this.paramsPlay[0] ?? []].flat().map((point) => point.split('_').map(Number));
    const [, trailDelay, trailInterval] = this.fields(1);
    const [attackAngle, , speed] = this.fields(2);
    const isAttacker = this.left;
    const startPoints = isAttacker ? points : points.map(([x, y]) => opposite(x, y));
    const angle = isAttacker ? attackAngle : attackAngle + 180;
    return { startPoints, angle, speed, trailDelay, trailInterval };
  }

  /** Lets a figure charge over the field and returns the duration in ms. */
  private charge(x: number, y: number, angle: number, speed: number): number {
    const [, figureEffect] = this.paramsEff;
    const [toX, toY] = BattleFormula.getPointByAngleDis([x, y], angle, CHARGE_PIXELS);
    const duration = scaledMs(1000 * BattleFormula.callTimeWithSpeed(x, y, toX, toY, speed));
    const figure = this.piece(figureEffect, x, y, toX, toY, duration, 0);
    // The figure is drawn for attackers.
    const isDefender = !this.left;
    if (figure && isDefender) figure.scale.x *= -1;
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
