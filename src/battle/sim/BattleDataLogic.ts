import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import type { BattleData } from './BattleData';
import type { BattleUnitData } from './BattleUnitData';

export class BattleDataLogic {
  /**
   * Reduces an amount that was computed from a unit's `maxhp`, if the unit's side has a `maxhpreduce` (rate and flat
   * value).
   */
  static maxhpreduceDeal(_battle: BattleData, unit: BattleUnitData, amount: number): number {
    const reduction = unit.side.maxhpreduce;
    if (!reduction) return amount;
    // The parameters ["maxhpreduce", "2000", "0"], for example, reduce the amount by 20 percent.
    const rate = Number(reduction[1]) || 0;
    const value = Number(reduction[2]) || 0;
    const remainingRate = 10000 - rate;
    const reduced = Math.max(0, Math.ceil(BattleFormula.propchange(amount, remainingRate, -value)));
    if (BattleLog.OPEN) {
      const change = ['减免前change', amount, '减免后change', reduced];
      BattleLog.log(BattleLog.LOG_INFO, BattleLog.TYPE_BATTLE_SKILL, [rate, value, ...change]);
    }
    return reduced;
  }
}
