import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import type { BattleSkillData } from './BattleSkillData';
import { BattleSkillConfig } from './BattleSkillConfig';
import type { BattleUnitData } from './BattleUnitData';
import { SkillJudgeScript } from './openRules/judges';
import type { SkillProcData } from './SkillProcData';
import { SkillTargetScript } from './SkillTargetScript';
import type { TriggerExt } from './types';

// The conditions of a skill: for its cast, such as full morale or a chance of 30 percent, and for its targets.

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER } = BattleConfig;
const When = BattleSkillConfig;

export function useSkillJudge(
  battle: BattleData,
  unit: BattleUnitData,
  trigger: BattleUnitData[] | undefined,
  skill: BattleSkillData,
  ext?: TriggerExt,
): boolean {
  return skill.active && unit.canAtk(skill) && judgeScript(battle, unit, trigger, skill, ext);
}

/**
 * Whether the skill is ready and all its conditions hold, such as full morale or a chance of 30 percent. `trigger`
 * are the units that have caused the event to which the skill reacts, `ext` are further data of this event.
 */
export function judgeScript(
  battle: BattleData,
  unit: BattleUnitData,
  trigger: BattleUnitData[] | undefined,
  skill: BattleSkillData,
  ext?: TriggerExt,
): boolean {
  const wasUsedUp = skill.count === 0;
  if (wasUsedUp || skill.cd > 0) return false;
  const isNormalAttack = skill.when === When.WHEN_NORMAL;
  if (isNormalAttack && unit.atkTimeCountdown > 0) return false;
  const target = battle.getAtkTarget(unit.uni_c);
  const needsTarget = skill.object === When.TARGET_ATKTARGET;
  if (needsTarget && !target) return false;
  if (needsTarget && isNormalAttack && !isInRange(battle, unit, target)) return false;
  const judges = skill.judageArr;
  for (let i = 0; i < judges.length; i++) {
    const judge = SkillJudgeScript.get(judges[i]);
    if (!judge || !judge(skill.judgeParamArr[i], battle, unit, trigger, target, skill, ext)) return false;
  }
  return true;
}

/** Whether the target of a normal attack is within range. Soldiers that have stopped here do not check it again. */
function isInRange(battle: BattleData, unit: BattleUnitData, target: BattleUnitData | undefined): boolean {
  const isKnownToBeInRange = unit.type === UNIT_TYPE_SOLDIER && unit.inplace;
  return isKnownToBeInRange || SkillJudgeScript.get('atkDis')!(undefined, battle, unit, undefined, target);
}

/** Activates skills of heroes that need certain soldiers, and skills of soldiers that need a certain hero. */
export function preActiveSkill(battle: BattleData): void {
  for (const unit of battle.mainUnits) {
    for (const skill of unit.skillList) {
      if (skill.active || skill.isactive === '') continue;
      // For example "myarmy:103": the hero needs soldiers with this template id.
      const [neededPartner, neededId] = String(skill.isactive).split(':');
      const needsHero = neededPartner === 'myhero' && unit.type === UNIT_TYPE_SOLDIER;
      const needsSoldiers = neededPartner === 'myarmy' && unit.type === UNIT_TYPE_HERO;
      let partner: BattleUnitData | undefined;
      if (needsHero) partner = unit.bingHero;
      else if (needsSoldiers) partner = unit.bindArmy;
      if (partner && String(partner.defId) === neededId) skill.active = true;
    }
  }
}

/** Selects the targets of a skill. Some skills remove them again if a condition (`obJudgeArr`) is false. */
export function skillTargetSelect(
  cast: SkillProcData,
  battle: BattleData,
  skill: BattleSkillData,
  unit: BattleUnitData,
  target: BattleUnitData | undefined,
): BattleUnitData[] | undefined {
  const targets = SkillTargetScript.selectTarget(cast, battle, skill, unit, target);
  if (targets && skill.obJudgeArr.length > 0) removeByConditions(targets, battle, unit, skill);
  return targets;
}

/** Checks the skill's conditions for the caster once for each target. Each false condition removes one target. */
function removeByConditions(
  targets: BattleUnitData[],
  battle: BattleData,
  unit: BattleUnitData,
  skill: BattleSkillData,
): void {
  for (let at = 0; at < targets.length; at++) {
    for (let condition = 0; condition < skill.obJudgeArr.length; condition++) {
      if (isConditionTrue(skill, condition, battle, unit)) continue;
      // Removes the target, and steps back to the one before. A second false condition removes that one too, or the
      // last one if there is none before. Do not correct this: battle results depend on it.
      targets.splice(at, 1);
      at -= 1;
      if (targets.length === 0) return;
    }
  }
}

/** Some conditions are a matter of chance, so each check can have another result. */
function isConditionTrue(skill: BattleSkillData, index: number, battle: BattleData, unit: BattleUnitData): boolean {
  const judge = SkillJudgeScript.get(skill.obJudgeArr[index]);
  return !judge || judge(skill.obJudgeParamArr[index], battle, unit);
}
