import { BattleBuffConfig } from './BattleBuffConfig';
import { BattleBuffLogic } from './BattleBuffLogic';
import { BattleConfig } from './BattleConfig';
import { BattleDataLogic } from './BattleDataLogic';
import { BattleFormula } from './BattleFormula';
import { BuffActionScript } from './BuffActionScript';
import { attribute } from './buffScripts';
import { type SkillAction, numberAt } from './SkillAction';

const PER_10000 = BattleConfig.SKILL_PERCENT_D;
const { propchange } = BattleFormula;

/** Deals a share of the damage that the cast's main skill has dealt. The first parameter is the share per 10000. */
const copydmg: SkillAction = (_controller, cast, _organizer, _target, skill, hit, multiplier, ext) => {
  let change = Math.ceil((ext * numberAt(skill, 0)) / PER_10000);
  change = Math.floor(change * multiplier);
  change += Math.ceil(propchange(change, cast.buffAddRate, cast.buffAddValue));
  hit.prop = { hp: -change };
};

/**
 * The skill actions that change hit points or shields, except the attack itself. `SkillActionScript` runs them for each
 * hit: `organizer` casts `skill`. `ext` is the damage of the cast's main skill, but `cast.ext` has data about the event
 * that has triggered the cast.
 */
export const hitPointActions: Record<string, SkillAction> = {
  copydmg,
  lastatk: copydmg,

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
};

function sumOfValues(buffs: readonly { value1: number }[]): number {
  let sum = 0;
  for (const buff of buffs) sum += buff.value1;
  return sum;
}
