/*
 * Answers questions about a unit from its buff lists, which the unit itself holds. Some answers
 * need just the presence of a key, others also ask a script about each buff until one decides.
 * `mustDodgeJudge` and `nocontrolJudge` are more than queries: a true answer uses up one use of a
 * buff, so call them once per event and only when the answer counts.
 */
import { BattleBuffConfig } from './BattleBuffConfig';
import type { BattleBuffData } from './BattleBuffData';
import type { BattleData } from './BattleData';
import type { BattleSkillData } from './BattleSkillData';
import { BattleSkillConfig } from './BattleSkillConfig';
import type { BattleUnitData } from './BattleUnitData';
import { hprate_nocrit, norecover_tag } from './openRules/scripts';
import { buffsOf, useUpOne } from './buffLists';

// What a unit's buffs allow, and which buffs it has.

export function mustDodgeJudge(unit: BattleUnitData): boolean {
  return useUpOne(unit, BattleBuffConfig.BUFF_MUSTDODGE);
}

/** Whether a buff makes every hit of this skill critical. */
export function mustCritJudge(unit: BattleUnitData, skill: BattleSkillData): boolean {
  // Each of the two kinds of skill has its own buff key; skills with another `when` get false.
  if (skill.when === BattleSkillConfig.WHEN_FALLBUFF) return unit.isHadBuffByKey(BattleBuffConfig.BUFF_MUSTCRITLX);
  return skill.when === BattleSkillConfig.WHEN_NORMAL && unit.isHadBuffByKey(BattleBuffConfig.BUFF_MUSTCRITNORMAL);
}

export function mustNoCritJudge(unit: BattleUnitData, _skill: BattleSkillData): boolean {
  return (
    unit.isHadBuffByKey(BattleBuffConfig.BUFF_NOCRIT) ||
    buffsOf(unit, BattleBuffConfig.BUFF_HPRATE_NOCRIT).some((buff) => hprate_nocrit(buff, unit))
  );
}

/** Whether no buff of the unit forbids this skill. */
export function useSkillJudge(unit: BattleUnitData, skill: BattleSkillData): boolean {
  // A power skill that passes here must still pass the check for its `when` below.
  if (skill.isPower && unit.buff_no_p_skill.length > 0) return false;
  const { when } = skill;
  if (when === BattleSkillConfig.WHEN_TIME || when === BattleSkillConfig.WHEN_NORMAL)
    return unit.buff_no_n_skill.length === 0;
  return when !== BattleSkillConfig.WHEN_FALLBUFF || unit.buff_no_fallbuff_skill.length === 0;
}

export function moveJudge(unit: BattleUnitData): boolean {
  return unit.buff_no_move.length === 0;
}

export function dirChangeJudge(unit: BattleUnitData): boolean {
  return !unit.isHadBuffByKeyArr([BattleBuffConfig.BUFF_YUN, BattleBuffConfig.BUFF_ICE, BattleBuffConfig.BUFF_SLEEP]);
}

export function addMpJudge(unit: BattleUnitData): boolean {
  if (unit.buffTotalList.size === 0) return true;
  return !unit.isHadBuffByKey(BattleBuffConfig.BUFF_NOPOWER) && !unit.isHadBuffByKey(BattleBuffConfig.BUFF_ABSORB);
}

/**
 * Lowers `time` of the first buff that has uses left: a single buff with `time` 2 gives true
 * twice, then false.
 */
export function nocontrolJudge(unit: BattleUnitData): boolean {
  return useUpOne(unit, BattleBuffConfig.BUFF_NO_CONTROL_NUM);
}

export function canRevive(unit: BattleUnitData): boolean {
  return (
    !unit.isForbiddenReviveBuff() &&
    !buffsOf(unit, BattleBuffConfig.BUFF_NORECOVER_TAG).some((buff) => norecover_tag(unit, buff))
  );
}

/**
 * Not the opposite of `canRevive`: if only `norecover_tag` prevents the revival, both return
 * false.
 */
export function noReliveJudge(unit: BattleUnitData): boolean {
  return unit.isForbiddenReviveBuff();
}

export function noDmgJudge(unit: BattleUnitData): boolean {
  return unit.isHadBuffByKey(BattleBuffConfig.BUFF_NO_DMG);
}

export function isHadBuff(unit: BattleUnitData, harm: number): boolean {
  for (const buffs of unit.getBuffTotalList().values()) {
    // A key with an empty list never matches, even for `BUFF_EFFECT_ALL`.
    if (buffs.some((buff) => harm === BattleBuffConfig.BUFF_EFFECT_ALL || buff.isHarm === harm)) return true;
  }
  return false;
}

export function getBuffByGroup(unit: BattleUnitData, group: string | number): BattleBuffData | undefined {
  // The text form is looked up, so 12 and "12" find the same buff.
  return unit.buffListByGid.get(String(group));
}

export function getBuffTotalNum(battle: BattleData, key: string): number {
  return getBuffTotalNumBySide(battle.mainUnits, key);
}

export function getBuffTotalNumBySide(units: readonly BattleUnitData[] | undefined, key: string): number {
  let count = 0;
  // Counts buffs, not units: two units with 2 and 1 buffs give 3. Without a list of units the
  // result is 0.
  for (const unit of units ?? []) count += buffsOf(unit, key).length;
  return count;
}
