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
  protected begin(): void {
    const [time, px, py] = this.fields(0);
    const [fromLeft, fromRight, impact] = this.paramsEff;
    const { onRight, unit } = this;
    const [x, y] = onRight ? [BattleViewConfig.WIDTH - px, BattleViewConfig.HEIGHT - py] : [px, py];
    const angle = BattleFormula.calAngle(unit.x, unit.y, x, y);
    const piece = this.piece(onRight ? fromRight : fromLeft, unit.x, unit.y, x, y, time, angle, () => {
      this.release(piece!);
      BattleEffectPlay.playEffect(impact, this.effContainer, x, y, 0);
    });
    timer.once(time + IMPACT_MS, this, this.complete);
  }
}
