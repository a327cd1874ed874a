import { isDodged } from './attackRoll';
import { BattleBuffConfig } from './BattleBuffConfig';
import { BattleBuffLogic } from './BattleBuffLogic';
import { BattleConfig } from './BattleConfig';
import { BattleFormula } from './BattleFormula';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleSkillData } from './BattleSkillData';
import { BattleSkillConfig } from './BattleSkillConfig';
import type { BattleUnitData } from './BattleUnitData';
import type { SkillAction } from './SkillAction';

// The attack of a unit: its damage, and whether it is dodged or critical.

const PER_10000 = BattleConfig.SKILL_PERCENT_D;

/** Decides whether an attack is a critical hit. If so, triggers the skills that react to critical hits. */
function rollCritical(
  controller: BattleProcessControler,
  organizer: BattleUnitData,
  target: BattleUnitData,
  skill: BattleSkillData,
): boolean {
  const isCrit = isCritical(controller.battleData.getRamdon(), organizer, target, skill);
  const isNormalAttack = skill.when === BattleSkillConfig.WHEN_NORMAL;
  // `critNormalCNum` counts the critical normal attacks in a row.
  if (isCrit) {
    controller.skillTrigger(target, BattleSkillConfig.WHEN_ONCRIT);
    controller.skillTrigger(organizer, BattleSkillConfig.WHEN_CRITING, organizer, skill);
    organizer.critNum += 1;
    if (isNormalAttack) organizer.critNormalCNum += 1;
  } else if (isNormalAttack) organizer.critNormalCNum = 0;
  return isCrit;
}

/** Buffs of the attacker can force a critical hit, buffs of the target can prevent it. Otherwise chance decides. */
function isCritical(random: number, attacker: BattleUnitData, target: BattleUnitData, skill: BattleSkillData): boolean {
  const isForced = BattleBuffLogic.mustCritJudge(attacker, skill);
  const isPrevented = BattleBuffLogic.mustNoCritJudge(target, skill);
  if (isForced && !isPrevented) return true;
  if (isPrevented && !isForced) return false;
  const { CAL_COE_CRIT, CAL_COE_DECRIT, CAL_CORRECT_CRIT } = BattleConfig;
  return BattleFormula.isCrit(attacker.crit, CAL_COE_CRIT, target.decrit, CAL_COE_DECRIT, CAL_CORRECT_CRIT, random);
}

/**
 * The attack. Uses up to three random numbers, in this order: whether it hits, whether it is critical, and the
 * variation of the damage.
 */
export const atk: SkillAction = (controller, cast, organizer, target, skill, hit, multiplier) => {
  const battle = cast.battleData;
  const isNormal = skill.when === BattleSkillConfig.WHEN_NORMAL;
  if (isDodged(controller, organizer, target, skill, hit)) return;

  const isCrit = rollCritical(controller, organizer, target, skill);
  const values = { def: target.def, dedmg: target.dedmg, debdmg: target.debdmg };
  BattleBuffLogic.buffDealAtk(controller, battle, target, values);
  if (isNormal && organizer.isHadBuffByKey(BattleBuffConfig.BUFF_TRUEDMG)) values.def = 0;
  const { side } = organizer;
  const jobAdd = !side.limitif && organizer.restraintId === target.job ? BattleConfig.HURT_JOB_ADD : 0;
  const [ignoredDefence, rate, plus] = skill.actParamArr.map((param) => Number(param) || 0);
  const base = BattleFormula.skillHurt(
    organizer.atk,
    values.def,
    0,
    (ignoredDefence || 0) / PER_10000,
    (rate || 0) / PER_10000,
    plus || 0,
    jobAdd,
  );
  const variance = battle.getRamdon() / 100000 - 0.05;
  const powerAdd: [number, number] = skill.isPower
    ? BattleBuffLogic.buffDealPowerAtk(controller, battle, organizer)
    : [0, 0];
  let damage = BattleFormula.finalHurt(
    base,
    organizer.dmg,
    values.dedmg,
    organizer.bdmg,
    values.debdmg,
    organizer.critdmg,
    organizer.critdmgup,
    target.decritdmg,
    organizer.bdmgb,
    target.debdmgb,
    side.ld_repress,
    isCrit,
    variance,
    powerAdd,
  );
  damage = Math.floor(damage * (multiplier || 1));
  damage += Math.ceil(BattleFormula.propchange(damage, cast.buffAddRate, cast.buffAddValue));
  hit.crit = isCrit;
  hit.prop = { hp: -damage };
};
