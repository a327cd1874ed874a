import { timer } from '../../engine/Timers';
import { BattleFormula } from '../sim/BattleFormula';
import { BattleEffectPlay } from './BattleEffectPlay';
import { scaledMs } from './scaledMs';
import { SpecialEffPlay } from './SpecialEffPlay';

/**
 * The caster shoots at all targets several times. First entry of `paramsPlay`: number of volleys, ms between them,
 * speed in pixels per second.
 */
export class FullEffect3 extends SpecialEffPlay {
  private volleys = 0;

  protected begin(): void {
    this.volleys = 0;
    timer.loop(this.fields(0)[1], this, this.volley);
  }

  /** Shoots at each target once. The effect ends after the last volley. */
  private volley(): void {
    const [volleyCount, , speed] = this.fields(0);
    const [projectile] = this.paramsEff;
    for (const target of this.targetArr) {
      const distance = BattleFormula.calcDistance(this.unit.x, this.unit.y, target.x, target.y);
      const flightMs = scaledMs(Math.ceil((distance / speed) * 1000));
      BattleEffectPlay.playBulletEffect(projectile, this.effContainer, this.unit, target, flightMs);
    }
    this.volleys++;
    if (this.volleys >= volleyCount) this.recover();
  }
}
