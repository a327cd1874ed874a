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
    timer.loop(this.settings.pauseMs, this, this.volley);
  }

  private get settings(): { volleyCount: number; pauseMs: number; pixelsPerSecond: number } {
    const [volleyCount, pauseMs, pixelsPerSecond] = this.fields(0);
    return { volleyCount, pauseMs, pixelsPerSecond };
  }

  /** Called by a timer: shoots at each target once. The effect ends after the last volley. */
  private volley(): void {
    const { volleyCount, pixelsPerSecond } = this.settings;
    const [projectile] = this.paramsEff;
    for (const target of this.targetArr) {
      const distance = BattleFormula.calcDistance(this.unit.x, this.unit.y, target.x, target.y);
      const flightMs = scaledMs(Math.ceil((distance / pixelsPerSecond) * 1000));
      BattleEffectPlay.playBulletEffect(projectile, this.effContainer, this.unit, target, flightMs);
    }
    this.volleys++;
    if (this.volleys >= volleyCount) this.recover();
  }
}
