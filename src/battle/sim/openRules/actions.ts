import { isDodged } from '../attackRoll';
import { BattleBuffLogic } from '../BattleBuffLogic';
import { BattleConfig } from '../BattleConfig';
import { BattleDataLogic } from '../BattleDataLogic';
import type { SkillAction } from '../SkillAction';

const PER_10000 = BattleConfig.SKILL_PERCENT_D;

const rebirth: SkillAction = (_controller, { battleData }, _organizer, target, skill, hit) => {
  const hp = Math.ceil((target.maxhp * Number(skill.actParamArr[0])) / PER_10000);
  hit.prop = { hp: BattleDataLogic.maxhpreduceDeal(battleData, target, hp) };
};

/**
 * Skill actions that can be changed to balance the game. Client and server must get a change together, otherwise their
 * battle results differ.
 */
export const openActions: Record<string, SkillAction> = {
  /**
   * Gives the target a buff. The parameters are the buff's key, its time and the parameters of its scripts. A
   * multiplier above 1 strengthens the buff.
   */
  addbuff(controller, { battleData }, organizer, target, skill, hit, multiplier) {
    // Parameters with several values were split at ":". The buff's scripts need the whole text.
    const args = skill.actParamArr.map((param) => (Array.isArray(param) ? param.join(':') : param));
    // A multiplier of 1.2 adds 2000 of 10000 to the buff's values.
    const additionPer10000 = Math.round((multiplier - 1) * PER_10000);
    hit.addBuffPlayArr = BattleBuffLogic.addBuff(
      controller,
      battleData,
      skill.mainSkill,
      organizer,
      target,
      additionPer10000,
      args,
    );
  },
  /**
   * Adds marks, which are counters by key, to the caster. The parameters are the key and the number of marks per
   * target.
   */
  addmark(_controller, _cast, organizer, _target, skill, _hit, multiplier) {
    const [key, count] = skill.actParamArr;
    organizer.mark[String(key)] = (organizer.mark[String(key)] ?? 0) + Number(count) * multiplier;
  },
  rebirth,
  callteamdead: rebirth,
  /**
   * Deals a share of the cast's total damage, divided among the targets. If the skill has `canDodged` 1, each target
   * can dodge.
   */
  changehp_dmg(controller, _cast, organizer, target, skill, hit) {
    if (skill.canDodged === 1 && isDodged(controller, organizer, target, skill, hit)) return;
    hit.prop = {
      hp: -Math.ceil((Math.abs(hit.mainhurt) * Number(skill.actParamArr[0])) / PER_10000 / Math.max(1, hit.hurtnum)),
    };
  },
};
