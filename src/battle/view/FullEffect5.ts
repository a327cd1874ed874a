import { timer } from '../../engine/Timers';
import { BattleFormula } from '../sim/BattleFormula';
import { BattleEffectPlay } from './BattleEffectPlay';
import { opposite, SpecialEffPlay } from './SpecialEffPlay';

const IMPACT_MS = 300;

/**
 * A projectile that flies to a point of the field.
 * First entry of `paramsPlay`: duration in ms, x and y of the point.
 * Effects in `paramsEff`: projectile from the left, projectile from the right, impact.
 */
export class FullEffect5 extends SpecialEffPlay {
  /** Fires the projectile. The effect ends shortly after the impact. */
  protected begin(): void {
    const { unit } = this;
    // The projectile lands at (x, y).
    const { flightMs, x, y, projectileEffect, impactEffect } = this.settings();
    const angle = BattleFormula.calAngle(unit.x, unit.y, x, y);
    this.piece(projectileEffect, unit.x, unit.y, x, y, flightMs, angle, (projectile) => {
      this.release(projectile);
      BattleEffectPlay.playEffect(impactEffect, this.effContainer, x, y, 0);
    });
    timer.once(flightMs + IMPACT_MS, this, this.complete);
  }

  /** Reads the settings for the caster's side. The point is given for a caster on the left. */
  private settings() {
    const [flightMs, pointX, pointY] = this.fields(0);
    const [fromLeft, fromRight, impactEffect] = this.paramsEff;
    const [x, y] = this.onRight ? opposite(pointX, pointY) : [pointX, pointY];
    return { flightMs, x, y, projectileEffect: this.onRight ? fromRight : fromLeft, impactEffect };
  }
}
