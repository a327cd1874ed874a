import { isDodged } from '../attackRoll';
import { BattleBuffLogic } from '../BattleBuffLogic';
import { BattleConfig } from '../BattleConfig';
import { BattleDataLogic } from '../BattleDataLogic';
import type { SkillAction } from '../SkillActionScript';

const D = BattleConfig.SKILL_PERCENT_D;

const rebirth: SkillAction = (_controller, { battleData }, _organizer, target, skill, hit) => {
  const hp = Math.ceil((target.maxhp * Number(skill.actParamArr[0])) / D);
  hit.prop = { hp: BattleDataLogic.maxhpreduceDeal(battleData, target, hp) };
};

/** Actions that a game may shape freely; every run of a battle must use the same ones. */
export const openActions: Record<string, SkillAction> = {
  /** The parameters are the buff's: key, time, and what its scripts read. A multiplier above 1 strengthens it. */
  addbuff(controller, { battleData }, organizer, target, skill, hit, multiplier) {
    const args = skill.actParamArr.map((param) => (Array.isArray(param) ? param.join(':') : param));
    const rate = Math.round((multiplier - 1) * D);
    hit.addBuffPlayArr = BattleBuffLogic.addBuff(
      controller,
      battleData,
      skill.mainSkill,
      organizer,
      target,
      rate,
      args,
    );
  },
  /** Counts marks on the caster: the key and the number a target. */
  addmark(_controller, _cast, organizer, _target, skill, _hit, multiplier) {
    const [key, count] = skill.actParamArr;
    organizer.mark[String(key)] = (organizer.mark[String(key)] ?? 0) + Number(count) * multiplier;
  },
  rebirth,
  callteamdead: rebirth,
  /** A share of the cast's whole damage, split among the targets; some skills leave them time to dodge it. */
  changehp_dmg(controller, _cast, organizer, target, skill, hit) {
    if (skill.canDodged === 1 && isDodged(controller, organizer, target, skill, hit)) return;
    hit.prop = {
      hp: -Math.ceil((Math.abs(hit.mainhurt) * Number(skill.actParamArr[0])) / D / Math.max(1, hit.hurtnum)),
    };
  },
};
