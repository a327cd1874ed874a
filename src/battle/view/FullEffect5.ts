import { timer } from '../../engine/Timers';
import { BattleFormula } from '../sim/BattleFormula';
import { BattleEffectPlay } from './BattleEffectPlay';
import { BattleViewConfig } from './BattleViewConfig';
import { SpecialEffPlay } from './SpecialEffPlay';

const IMPACT_MS = 300;

/**
 * A projectile that flies to a point of the field.
 * First entry of `paramsPlay`: duration in ms, x and y of the point.
 * Effects in `paramsEff`: projectile from the left, projectile from the right, impact.
 */
export class FullEffect5 extends SpecialEffPlay {
  /** Fires the projectile. The effect ends shortly after the impact. */
  protected begin(): void {
    const [flightMs, pointX, pointY] = this.fields(0);
    const [fromLeft, fromRight, impact] = this.paramsEff;
    const { onRight, unit } = this;
    // The point is given for a caster on the left.
    const [x, y] = onRight ? [BattleViewConfig.WIDTH - pointX, BattleViewConfig.HEIGHT - pointY] : [pointX, pointY];
    const angle = BattleFormula.calAngle(unit.x, unit.y, x, y);
    const hit = () => {
      this.release(projectile!);
      BattleEffectPlay.playEffect(impact, this.effContainer, x, y, 0);
    };
    const effect = onRight ? fromRight : fromLeft;
    const projectile = this.piece(effect, unit.x, unit.y, x, y, flightMs, angle, hit);
    timer.once(flightMs + IMPACT_MS, this, this.complete);
  }
}
