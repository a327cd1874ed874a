import { BattleBuffLogic } from './BattleBuffLogic';
import { BattleConfig } from './BattleConfig';
import { BattleFormula } from './BattleFormula';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleSkillData } from './BattleSkillData';
import { BattleSkillConfig } from './BattleSkillConfig';
import type { BattleUnitData } from './BattleUnitData';
import type { SkillPlayData } from './SkillPlayData';

/** Whether the target dodges an attack. Each call uses up a random number. */
export function isDodged(
  controller: BattleProcessControler,
  organizer: BattleUnitData,
  target: BattleUnitData,
  skill: BattleSkillData,
  hit: SkillPlayData,
): boolean {
  const random = controller.battleData.getRamdon();
  const { CAL_COE_HIT, CAL_COE_DODGE, CAL_CORRECT_HIT } = BattleConfig;
  const canBeDodged = skill.canDodged === 1;
  const isMissed =
    canBeDodged &&
    !BattleFormula.isHit(organizer.hit, CAL_COE_HIT, target.dodge, CAL_COE_DODGE, CAL_CORRECT_HIT, random);
  // Called even after a miss, because each attack uses up one use of the `mustdodge` buff.
  const mustDodge = BattleBuffLogic.mustDodgeJudge(target);
  hit.dodge = isMissed || mustDodge;
  if (hit.dodge) controller.skillTrigger(target, BattleSkillConfig.WHEN_ONDODGE);
  return hit.dodge;
}
