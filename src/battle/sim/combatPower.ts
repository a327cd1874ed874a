import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleFormula } from './BattleFormula';
import type { BattleUnitData } from './BattleUnitData';

// The side with more combat power deals more damage.

export function getPower(units: readonly BattleUnitData[]): number {
  let power = 0;
  for (const unit of units) if (unit.alive) power += unit.power || 0;
  return power;
}

/**
 * Sets `power_correct`, the factor for all damage that a side deals. The side with more combat power gets a factor
 * above 1. In some battles (`limitif`), the factor of computer players stays 1.
 */
export function calPowerCorrect(battle: BattleData): void {
  const { atkBaseNow, defBaseNow } = battle;
  const atkPower = getPower(atkBaseNow.aliveUnits);
  const defPower = getPower(defBaseNow.aliveUnits);
  const { POWER_CORRECT, POWER_CORRECT_MAX } = BattleConfig;
  if (!atkBaseNow.limitif)
    atkBaseNow.power_correct = BattleFormula.getPowerCorrect(atkPower, defPower, POWER_CORRECT, POWER_CORRECT_MAX);
  if (!defBaseNow.limitif)
    defBaseNow.power_correct = BattleFormula.getPowerCorrect(defPower, atkPower, POWER_CORRECT, POWER_CORRECT_MAX);
}
