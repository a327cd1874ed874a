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
    const [, delay, interval] = this.fields(1);
    const [angle, , speed] = this.fields(2);
    const startPoints = [this.paramsPlay[0] ?? []].flat().map((point) => point.split('_').map(Number));
    // Defenders come from the opposite side.
    const durations = startPoints.map(([x, y]) =>
      this.left ? this.charge(x, y, angle, speed) : this.charge(...opposite(x, y), angle + 180, speed),
    );
    this.trails = 0;
    timer.once(scaledMs(delay), this, this.dropTrails, [scaledMs(interval)]);
    timer.once(Math.max(0, ...durations), this, this.recover, [], false);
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
