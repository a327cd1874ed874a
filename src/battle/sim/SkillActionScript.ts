import { BattleBuffConfig } from './BattleBuffConfig';
import { BattleBuffLogic } from './BattleBuffLogic';
import { BattleConfig } from './BattleConfig';
import { BattleDataLogic } from './BattleDataLogic';
import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleSkillData } from './BattleSkillData';
import { BattleSkillConfig } from './BattleSkillConfig';
import type { BattleUnitData } from './BattleUnitData';
import { BuffActionScript } from './BuffActionScript';
import { addAttribute, attribute } from './buffScripts';
import { openActions } from './openRules/actions';
import { isPositionOverlap } from './placement';
import type { SkillPlayData } from './SkillPlayData';
import type { SkillProcData } from './SkillProcData';
import type { Param } from './types';
import type { SkillAction } from './SkillAction';
import { atk } from './attackAction';
import { callHero } from './summonAction';

// The effects of skills. `doScript` (at the end) runs the action of a skill for each hit: `organizer` casts `skill`, and
// most actions only store the changes for the target in `hit`. `ext` is the damage of the cast's main skill, but
// `cast.ext` has data about the event that has triggered the cast.

const PER_10000 = BattleConfig.SKILL_PERCENT_D;
const { propchange } = BattleFormula;

/** A number in the parameters that the skill table gives to the skill's action; the first one has the place 0. */
const numberAt = (skill: BattleSkillData, place: number): number => Number(skill.actParamArr[place]) || 0;
const ids = (param: Param): number[] => String(param).split('|').map(Number);

/** Deals a share of the damage that the cast's main skill has dealt. The first parameter is the share per 10000. */
const copydmg: SkillAction = (_controller, cast, _organizer, _target, skill, hit, multiplier, ext) => {
  let change = Math.ceil((ext * numberAt(skill, 0)) / PER_10000);
  change = Math.floor(change * multiplier);
  change += Math.ceil(propchange(change, cast.buffAddRate, cast.buffAddValue));
  hit.prop = { hp: -change };
};

/** The actions by their names in the skill table. */
const actions: Record<string, SkillAction> = {
  atk,
  copydmg,
  lastatk: copydmg,
  callHero,

  /** Moves the caster next to its target: tries nine points around it, then points on wider rings. */
  flashmove(controller, { battleData }, organizer, target, _skill, hit) {
    for (let ring = 1; ring < 10; ring++) {
      for (let angle = 0; angle < 360; angle += 40) {
        const [x, y] = BattleFormula.getPointByAngleDis(
          [target.x, target.y],
          angle,
          (organizer.radius + target.radius) * ring,
        );
        if (isPositionOverlap(battleData.mainUnits, x, y, organizer.radius, organizer.uni_c)) continue;
        organizer.pos_set(x, y);
        organizer.agent?.setPosition(organizer.x, organizer.y);
        hit.ext = { x: organizer.x, y: organizer.y };
        controller.changeAtkTarget(organizer);
        return;
      }
    }
  },

  /**
   * Strengthens the target's blessing shields by a share of the damage or heal that has triggered the skill (`ext`).
   */
  addblessing(_controller, cast, _organizer, target, skill) {
    const amount = Math.ceil((Number(cast.ext) * numberAt(skill, 0)) / PER_10000);
    if (!Number.isFinite(amount)) return;
    for (const shield of target.getBuffByKey(BattleBuffConfig.BUFF_SHIELD_BLESSING) ?? []) {
      shield.value1 += amount;
      target.shieldchange(amount);
    }
  },

  changehp_blessing(_controller, _cast, organizer, _target, skill, hit) {
    const shields = organizer.getBuffByKey(BattleBuffConfig.BUFF_SHIELD_BLESSING) ?? [];
    if (shields.length > 0) hit.prop = { hp: Math.ceil((sumOfValues(shields) * numberAt(skill, 0)) / PER_10000) };
  },

  /**
   * Heals the target by the amount that is stored in the caster's `baoku` (treasury), up to a share of the target's
   * `maxhp`. Buffs can add to the heal.
   */
  openbaoku(_controller, _cast, organizer, target, skill, hit) {
    const stored = organizer.baoku;
    let extra = 0;
    for (const buff of organizer.getBuffByKey(BattleBuffConfig.BUFF_ADDBAOKU) ?? [])
      extra += BuffActionScript.addbaoku(buff, stored);
    const highestHeal = (target.maxhp * numberAt(skill, 0)) / PER_10000;
    organizer.baoku = stored > highestHeal ? stored - highestHeal : 0;
    hit.prop = { hp: Math.min(stored + extra, highestHeal) };
  },

  /**
   * Damages or heals the target by a share of an attribute, plus a flat value. The attribute is the caster's or the
   * target's.
   */
  changehp(_controller, { battleData }, organizer, target, skill, hit) {
    const isOfCaster = numberAt(skill, 0) === 0;
    const owner = isOfCaster ? organizer : target;
    const property = String(skill.actParamArr[1]);
    const rate = numberAt(skill, 2);
    const flat = numberAt(skill, 3);
    let change = Math.ceil((attribute(owner, property) * rate) / PER_10000 + flat);
    // Some sides have so many hit points that effects of `maxhp` are reduced for them.
    if (property === 'maxhp') change = BattleDataLogic.maxhpreduceDeal(battleData, owner, change);
    // A flat value of 1 also means that the target keeps at least 1 hit point.
    const mustSurvive = flat === 1;
    const wouldDie = target.hp + change <= 0;
    if (mustSurvive && wouldDie) change = 1 - target.hp;
    hit.prop = { hp: change };
  },

  /** The caster and the target exchange their shares of hit points: with 20 and 90 percent they get 90 and 20. */
  exchangehprate(controller, _cast, organizer, target, skill) {
    const organizerChange = Math.ceil((organizer.maxhp * target.hprate) / PER_10000) - organizer.hp;
    const targetChange = Math.ceil((target.maxhp * organizer.hprate) / PER_10000) - target.hp;
    controller.hpchangePure(organizer, organizer, skill.mainSkill, organizerChange);
    controller.hpchangePure(target, organizer, skill.mainSkill, targetChange);
  },

  /**
   * Removes buffs from the target. `harm` is 0 for good buffs, 1 for bad ones and 2 for both. `keys` are the buffs that
   * can be removed, or "all". A `count` of 99 removes all of them.
   */
  removebuff(controller, { battleData }, organizer, target, skill, hit) {
    if (skill.actParamArr.length !== 3) return;
    const [harm, keys, count] = skill.actParamArr;
    hit.delBuffPlayArr = BattleBuffLogic.actionRemoveBuff(
      controller,
      battleData,
      target,
      Number(harm),
      Array.isArray(keys) ? keys : String(keys),
      Number(count),
      organizer,
      BattleBuffConfig.REMOVE_TYPE_ACTION,
    );
  },

  /** Removes buffs with certain keys from the target and damages it by a share of their values. */
  atk_by_remove(controller, { battleData }, organizer, target, skill, hit) {
    const { REMOVE_TYPE_ACTION } = BattleBuffConfig;
    const keys = String(skill.actParamArr[0]).split('_');
    const rate = numberAt(skill, 1);
    const removed = keys.flatMap((key) =>
      BattleBuffLogic.deleteBuffByKey(controller, battleData, target, key, REMOVE_TYPE_ACTION, organizer),
    );
    hit.delBuffPlayArr = removed;
    const damage = Math.floor((sumOfValues(removed.map(({ buff }) => buff)) * rate) / PER_10000);
    // Adding 0 turns -0 into 0.
    hit.prop = { hp: -damage + 0 };
  },

  /**
   * Removes the target's buffs with the key in the first parameter. Applies a share of the effect of all their
   * remaining ticks at once.
   */
  exebuff(controller, { battleData }, organizer, target, skill, hit) {
    const key = String(skill.actParamArr[0]);
    let remainingEffect = 0;
    for (const { value1: hpChangePerTick, time: ticksLeft } of target.getBuffByKey(key) ?? [])
      remainingEffect += hpChangePerTick * ticksLeft;
    hit.delBuffPlayArr = BattleBuffLogic.deleteBuffByKey(
      controller,
      battleData,
      target,
      key,
      BattleBuffConfig.REMOVE_TYPE_EXE,
      organizer,
    );
    hit.prop = { hp: (remainingEffect * numberAt(skill, 1)) / PER_10000 };
  },

  /** Shortens the waiting time between the target's connect skills (reactions to a buff on an enemy). */
  relxcdtime(_controller, _cast, _organizer, target, skill) {
    for (const other of target.skillList) {
      if (other.when === BattleSkillConfig.WHEN_FALLBUFF)
        other.cdTime = BattleFormula.valueChange(other.cdTime, -1000 * numberAt(skill, 0), 9999999, 1)[0];
    }
  },

  /** Changes how many seconds pass between two casts of the target's periodic skills. */
  everysec_change(_controller, _cast, _organizer, target, skill) {
    for (const other of target.skillList) {
      changeJudge(other, 'everysec', (period) => {
        const changed = period + (period * numberAt(skill, 0)) / PER_10000 + numberAt(skill, 1) / 1000;
        return changed > 0 ? changed : 0.1;
      });
    }
  },

  /**
   * Gives the target a skill for the rest of the battle, or activates it and refills its casts if he has it already.
   */
  getskill(_controller, { battleData }, _organizer, target, skill) {
    const id = numberAt(skill, 0);
    const existing = target.getSkillById(id);
    if (existing) {
      existing.active = true;
      existing.count = Number(existing.temp.count);
    } else target.addSkill(id, skill.lv, battleData.type);
  },

  /** Raises the chance with which certain skills of the target are cast. */
  addrate(_controller, _cast, _organizer, target, skill) {
    const wanted = ids(skill.actParamArr[0]);
    for (const other of target.skillList)
      if (wanted.some((id) => other.isNamed(id))) changeJudge(other, 'byrate', (rate) => rate + numberAt(skill, 1));
  },

  addskillcount(_controller, _cast, _organizer, target, skill) {
    const wanted = ids(skill.actParamArr[0]);
    for (const other of target.skillList) if (wanted.some((id) => other.isNamed(id))) other.count += numberAt(skill, 1);
  },

  /** Replaces one parameter of a skill of the target. */
  changeskill(_controller, _cast, _organizer, target, skill) {
    if (skill.actParamArr.length < 3) return;
    const [id, place, value] = skill.actParamArr;
    for (const other of target.skillList) if (other.isNamed(Number(id))) other.actParamArr[Number(place)] = value;
  },

  /**
   * Deals damage by the healing that the caster's `recovercount` buffs have counted. With a first parameter of 0 the
   * targets share this damage.
   */
  release_atk(_controller, cast, organizer, target, skill, hit) {
    const countedHealing = sumOfValues(organizer.getBuffByKey(BattleBuffConfig.BUFF_RECOVERCOUNT) ?? []);
    if (countedHealing === 0 || !target.alive) return;
    const change = -Math.ceil((countedHealing * numberAt(skill, 1)) / PER_10000);
    const targetCount = cast.targetList?.length ?? 0;
    hit.prop = { hp: numberAt(skill, 0) === 0 && targetCount > 0 ? change / targetCount : change };
  },

  /**
   * Changes the caster, not the target. The caster is the skill's only target, so the attribute changes once per cast.
   */
  changeprop: (controller, cast, organizer, _target, skill) =>
    SkillActionScript.changeprop(controller, cast, organizer, skill),

  // Actions that are changed to balance the game.
  ...openActions,
};

function sumOfValues(buffs: readonly { value1: number }[]): number {
  let sum = 0;
  for (const buff of buffs) sum += buff.value1;
  return sum;
}

/** Changes the first parameter of a condition of the skill. */
function changeJudge(skill: BattleSkillData, name: string, change: (value: number) => number): void {
  skill.judageArr.forEach((judge, i) => {
    const params = skill.judgeParamArr[i];
    if (judge === name && params && params.length > 0) params[0] = change(Number(params[0]));
  });
}

export class SkillActionScript {
  static readonly actions: ReadonlyMap<string, SkillAction> = new Map(Object.entries(actions));

  /** Runs the action of a hit that lands now. */
  static doScript(name: string, controller: BattleProcessControler, cast: SkillProcData, hit: SkillPlayData): void {
    const action = SkillActionScript.actions.get(name);
    if (!action) return;
    const { organizer, target, skill, skillAdd: multiplier, mainhurt } = hit;
    if (BattleLog.OPEN)
      BattleLog.log(BattleLog.LOG_INFO, BattleLog.TYPE_SKILL_ACTION, [name, organizer.name, target.name]);
    // Some actions deal a share of the damage that the cast's main skill has dealt.
    const damageOfMainSkill = Math.abs(mainhurt);
    action(controller, cast, organizer.mainData, target.mainData, skill, hit, multiplier, damageOfMainSkill);
  }

  /** Changes an attribute of the skill's holder for the rest of the battle. */
  static changeprop(
    _controller: BattleProcessControler,
    _cast: SkillProcData | undefined,
    holder: BattleUnitData,
    skill: BattleSkillData,
  ): void {
    const property = String(skill.actParamArr[0]);
    const change = Math.ceil((numberAt(skill, 1) / PER_10000) * attribute(holder, property)) + numberAt(skill, 2);
    addAttribute(holder, property, change);
    if (property !== 'maxhp') return;
    holder.hp += change;
    holder.side.hpTotal += change;
    holder.side.maxhpTotal += change;
  }
}
