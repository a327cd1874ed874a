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

  protected begin(): void {
    const [, moving] = this.paramsEff;
    const [, delay, interval] = this.fields(1);
    const [angle, , speed] = this.fields(2);
    const turned = this.left ? angle : angle + 180;
    let longest = 0;
    for (const point of [this.paramsPlay[0] ?? []].flat()) {
      const [px, py] = point.split('_').map(Number);
      const [x, y] = this.left ? [px, py] : [BattleViewConfig.WIDTH - px, BattleViewConfig.HEIGHT - py];
      const [toX, toY] = BattleFormula.getPointByAngleDis([x, y], turned, CHARGE_PIXELS);
      const time = scaledMs(1000 * BattleFormula.callTimeWithSpeed(x, y, toX, toY, speed));
      longest = Math.max(longest, time);
      const piece = this.piece(moving, x, y, toX, toY, time, 0);
      if (piece && !this.left) piece.scale.x *= -1;
    }
    this.trails = 0;
    timer.once(scaledMs(delay), this, this.dropTrails, [scaledMs(interval)]);
    timer.once(longest, this, this.recover, [], false);
  }

  private dropTrails(interval: number): void {
    const layer = this.effContainer[0];
    for (const { x, y } of this.effList) {
      const trail = BattleEffectPlay.playEffect(this.paramsEff[0], this.effContainer, x, y, 0);
      if (trail?.parent === layer) layer.setChildIndex(trail, 0);
    }
    if (++this.trails < TRAIL_COUNT) timer.once(interval, this, this.dropTrails, [interval]);
  }
}
