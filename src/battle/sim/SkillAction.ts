import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleSkillData } from './BattleSkillData';
import type { BattleUnitData } from './BattleUnitData';
import type { SkillPlayData } from './SkillPlayData';
import type { SkillProcData } from './SkillProcData';

/**
 * Computes the effect of a hit. Most actions only store the wanted changes in `hit.prop`, and
 * `BattleSkillLogic.doSkillEff` applies them.
 */
export type SkillAction = (
  controller: BattleProcessControler,
  cast: SkillProcData,
  organizer: BattleUnitData,
  target: BattleUnitData,
  skill: BattleSkillData,
  hit: SkillPlayData,
  multiplier: number,
  ext: number,
) => void;

/** A number in the parameters that the skill table gives to the skill's action; the first one has the place 0. */
export const numberAt = (skill: BattleSkillData, place: number): number => Number(skill.actParamArr[place]) || 0;
