import { BattleBuffConfig } from './BattleBuffConfig';
import type { BattleBuffData } from './BattleBuffData';
import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleFormula } from './BattleFormula';
import type { BattleProcessControler } from './BattleProcessControler';
import { BattleSkillConfig } from './BattleSkillConfig';
import type { BattleUnitData } from './BattleUnitData';
import {
  addAttribute,
  attribute,
  effect,
  number,
  whole,
  type AtkScript,
  type BuffScript,
  type HpScript,
} from './buffScripts';

type Value = string | number;

const PER_10000 = BattleConfig.SKILL_PERCENT_D;
const { propchange } = BattleFormula;

// Parameters of `dyn_num`: which units it counts (`kind`), and how their number changes the bonus (`mode`).
const ONLY_HEROES = 0;
const ONLY_SOLDIERS = 1;
const GROWS_WITH_UNITS = 1;

/** Returns the value of a new buff with the bonuses that other buffs give it (`valueAddRate`, `valueAdd`). */
export function strengthened(buff: BattleBuffData, value: number): number {
  return value + Math.floor(propchange(value, buff.valueAddRate, buff.valueAdd));
}

/** Scripts that change attributes, or hit points over time. */
export const attributeScripts: Record<string, BuffScript> = {
  /**
   * Raises or lowers the attribute whose name is the buff's key. `propback` takes the change (`value1`) back when the
   * buff ends.
   */
  propchange(controller, battle, unit, buff, play) {
    const { key: property } = buff;
    buff.prop1 = property;
    buff.value1 = strengthened(buff, changeByBuff(unit, buff));
    addAttribute(unit, property, buff.value1);
    if (property === 'maxhp') addHitPoints(controller, battle, unit, buff);
    effect(play, unit, buff, { prop: buff.value1 });
  },

  /** Called when a buff ends: takes back its change of an attribute. */
  propback(controller, battle, unit, buff, play) {
    const { prop1: property, value1: change } = buff;
    if (!property || change === 0) return;
    addAttribute(unit, property, -change);
    if (property === 'maxhp') {
      if (unit.hp > unit.maxhp) cutHitPoints(controller, battle, unit, buff);
      // `maxhpTotal` is the sum for all units of the side.
      unit.side.maxhpTotal -= change;
    }
    effect(play, unit, buff, { prop: change });
  },

  /**
   * Raises an attribute each time the holder has lost another part of its hit points. The part is `lossPerStep` of
   * 10000: with 1000, the attribute rises once for each 10 percent.
   */
  dynamicbuff(_controller, _battle, unit, buff, play) {
    const [lossPerStep, prop, rate, add] = buff.params;
    const { value1: previousBonus, value2: previousSteps } = buff;
    buff.prop1 = String(prop);
    const lossPer10000 = PER_10000 - (unit.hp / unit.maxhp) * PER_10000;
    const steps = Math.floor(lossPer10000 / whole(lossPerStep));
    if (steps === previousSteps) return;
    // The attribute still contains the previous bonus, which therefore raises the new one. Do not correct this: battle
    // results depend on it.
    const bonus = shareOfAttribute(unit, prop, rate, add) * steps;
    const change = bonus - previousBonus;
    addAttribute(unit, prop, change);
    buff.value1 = bonus;
    buff.value2 = steps;
    effect(play, unit, buff, { prop: change });
  },

  /**
   * Raises an attribute as long as a comparison of both sides' numbers of living units is true, such as "more allies
   * than enemies". `value1` is the bonus while the unit has it, otherwise 0.
   */
  dyn_compare(_controller, battle, unit, buff, play) {
    const [operator, prop, rate, add] = buff.params;
    const { aliveNum: allies } = unit.side;
    const { aliveNum: enemies } = battle.getBaseData(!unit.isAtt);
    const deservesBonus = BattleFormula.operatorDeal(String(operator), allies, enemies);
    const hasBonus = buff.value1 !== 0;
    if (deservesBonus === hasBonus) return;
    // The unit loses more than it got, because the loss is a share of the raised attribute. Do not correct this: battle
    // results depend on it.
    const amount = shareOfAttribute(unit, prop, rate, add);
    if (deservesBonus) {
      addAttribute(unit, prop, amount);
      buff.value1 = amount;
      buff.prop = buff.prop1 = String(prop);
      effect(play, unit, buff, { prop: amount });
    } else {
      addAttribute(unit, prop, -amount);
      buff.value1 = 0;
      effect(play, unit, buff, { prop: -amount });
    }
  },

  /**
   * Raises an attribute by a bonus for each unit near the holder or, in the other `mode`, for each unit that is missing
   * there to a group of four. `kind` and `side` say which units count.
   */
  dyn_num(_controller, battle, unit, buff, play) {
    const hasAllParameters = buff.params.length === 7;
    if (!hasAllParameters) return;
    const [kind, range, side, mode, prop, rate, add] = buff.params;
    const { value1: previousBonus, value2: previousCount } = buff;
    const count = countNear(battle, unit, whole(kind), whole(side), whole(range) * BattleConfig.PIXEL_PER_DIS);
    if (count === previousCount) return;
    buff.prop1 = String(prop);
    // Removes the previous bonus first: the new one is a share of the attribute without it.
    addAttribute(unit, prop, -previousBonus);
    const bonusPerUnit = (attribute(unit, prop) * whole(rate)) / PER_10000 + whole(add);
    const growsWithUnits = whole(mode) === GROWS_WITH_UNITS;
    const bonus = Math.floor(bonusPerUnit * (growsWithUnits ? count : missingUnits(count)));
    addAttribute(unit, prop, bonus);
    effect(play, unit, buff, { prop: bonus - previousBonus });
    buff.value1 = bonus;
    buff.value2 = count;
  },

  /** Costs the holder hit points every second, and in return raises one of its attributes as long as the buff lasts. */
  secloss_hp(controller, battle, unit, buff, play) {
    // The attribute rises by the share `bonusRate` and by the fixed amount `add2`.
    const [lossRate, prop, bonusRate, add2] = buff.params;
    const loss = Math.floor((unit.maxhp * whole(lossRate)) / PER_10000);
    controller.hpchange(battle, unit, buff.organizer, buff.skill, -loss, 'buff_secloss_hp');
    const isAlreadyRaised = buff.value1 !== 0;
    if (isAlreadyRaised) return;
    buff.prop1 = String(prop);
    buff.value1 = (attribute(unit, prop) * whole(bonusRate)) / PER_10000 + whole(add2);
    addAttribute(unit, prop, buff.value1);
    effect(play, unit, buff, { prop: buff.value1 });
  },

  /** Sets the morale that each tick gives. */
  ptchange_add(_controller, _battle, _unit, buff) {
    const morale = (BattleConfig.SKILL_MAX_PT * whole(buff.params[0])) / PER_10000 + whole(buff.params[1]);
    buff.value1 = strengthened(buff, morale);
    buff.prop1 = 'mp';
  },

  /** Sets the hit points that each tick adds or removes, by the attack of the caster. */
  hpchange_add(_controller, _battle, _unit, buff) {
    const amount = Math.floor((buff.organizer.atk * whole(buff.params[0])) / PER_10000 + whole(buff.params[1]));
    const change = buff.isHarm === BattleBuffConfig.BUFF_EFFECT_GOOD ? amount : -amount;
    buff.value1 = strengthened(buff, change);
    buff.prop1 = 'hp';
  },

  /** Damages the holder every tick, by an attribute of the caster at that moment. */
  flames(controller, battle, unit, buff, play) {
    if (buff.prop1 !== 'hp') return;
    const [prop, rate, add] = buff.params;
    const loss = -Math.ceil(propchange(attribute(buff.organizer, prop), number(rate), number(add)));
    effect(play, unit, buff, { hp: controller.hpchange(battle, unit, buff.organizer, buff.skill, loss, 'flames') });
  },

  /** Damages the holder whenever it casts a periodic skill. */
  lijie(controller, battle, unit, buff) {
    const [prop, rate, add] = buff.params;
    const loss = -Math.floor(propchange(attribute(buff.organizer, prop), number(rate), number(add)));
    controller.hpchange(battle, unit, buff.organizer, buff.skill, loss, BattleBuffConfig.BUFF_LIJIE);
  },

  /** Called when the buff ends: heals the holder by a share of the healing that the buff has counted in `value1`. */
  changehpcount_del(controller, battle, unit, buff) {
    if (!(buff.value1 > 0)) return;
    const heal = Math.ceil(propchange(buff.value1, number(buff.params[0]), number(buff.params[1])));
    controller.hpchange(battle, unit, buff.organizer, buff.skill, heal, BattleBuffConfig.BUFF_CHANGEHPCOUNT);
  },
};

/** A share (`rate` per 10000) of an attribute's present value, plus a flat value. */
function shareOfAttribute(unit: BattleUnitData, prop: Value, rate: Value, flat: Value): number {
  return Math.floor((attribute(unit, prop) * whole(rate)) / PER_10000 + whole(flat));
}

/**
 * The change that a `propchange` buff causes: a share of the attribute at the start of the battle, plus a flat value.
 * If the unit had no such attribute, the buff's last change stays.
 */
function changeByBuff(unit: BattleUnitData, { key: property, params, value1: lastChange }: BattleBuffData): number {
  const valueAtStart = unit.initdata.props?.[property];
  if (valueAtStart === undefined) return lastChange;
  const [rate, flatValue] = params;
  return Math.floor((valueAtStart * whole(rate)) / PER_10000) + whole(flatValue);
}

/** A unit whose `maxhp` has been raised by a buff gets the additional hit points at once. */
function addHitPoints(
  controller: BattleProcessControler,
  battle: BattleData,
  unit: BattleUnitData,
  buff: BattleBuffData,
): void {
  controller.hpchange(battle, unit, buff.organizer, buff.skill, buff.value1, 'propchange');
  // `maxhpTotal` is the sum for all units of the side.
  unit.side.maxhpTotal += buff.value1;
}

/** Limits a unit's hit points to its lowered `maxhp`. */
function cutHitPoints(
  controller: BattleProcessControler,
  battle: BattleData,
  unit: BattleUnitData,
  buff: BattleBuffData,
): void {
  unit.hp = unit.maxhp;
  // A change of 0 updates the values that are computed from the hit points.
  controller.hpchange(battle, unit, buff.organizer, buff.skill, 0, 'propback');
}

/** How many units are missing to a group of four. */
const missingUnits = (count: number): number => Math.max(0, 4 - count);

/** Number of living units of one kind and side less than `reach` pixels away from the unit. */
function countNear(battle: BattleData, unit: BattleUnitData, kind: number, side: number, reach: number): number {
  const { SKILL_TARGET_SIDE_WE, SKILL_TARGET_SIDE_ENEMY, UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER } = BattleConfig;
  let count = 0;
  for (const other of battle.mainUnits) {
    if (other === unit || !other.alive) continue;
    const isAlly = other.isAtt === unit.isAtt;
    if (side === SKILL_TARGET_SIDE_WE && !isAlly) continue;
    if (side === SKILL_TARGET_SIDE_ENEMY && isAlly) continue;
    if (kind === ONLY_HEROES && other.type !== UNIT_TYPE_HERO) continue;
    if (kind === ONLY_SOLDIERS && other.type !== UNIT_TYPE_SOLDIER) continue;
    if (BattleFormula.calcDistance(unit.x, unit.y, other.x, other.y) < reach) count++;
  }
  return count;
}

/**
 * Scripts of the attacker's buffs. Damage is a negative number here, and the results of the scripts are added to it.
 */
export const attackScripts: Record<string, AtkScript> = {
  dmg_country(buff, { def, hurt }) {
    const [country, rate, add] = buff.params;
    return def && def.country === whole(country) ? Math.floor(propchange(hurt, whole(rate), -whole(add))) : 0;
  },
  dmg_job(buff, { def, hurt }) {
    const [jobs, rate, add] = buff.params;
    return def && String(jobs).includes(String(def.job)) ? Math.floor(propchange(hurt, number(rate), -number(add))) : 0;
  },
  dmg_sex(buff, { def, hurt }) {
    const [sex, rate, add] = buff.params;
    return def && def.sex === whole(sex) ? Math.floor(propchange(hurt, whole(rate), -whole(add))) : 0;
  },
  fracture(buff, { def, hurt, unit }) {
    const [rate, add] = buff.params;
    return def && buff.organizer.index === unit.index ? Math.floor(propchange(hurt, number(rate), -number(add))) : 0;
  },
  ranstr(buff, { def, hurt, skillProc, data }) {
    const [id, lowest, highest] = buff.params.map(whole);
    if (!def || !skillProc.skill.isNamed(id)) return 0;
    return Math.floor(propchange(hurt, lowest + Math.ceil(((highest - lowest) * data.getRamdon()) / PER_10000), 0));
  },
  aim(buff, { hurt, unit }) {
    const [id, rate] = buff.params.map(whole);
    return unit.side.aliveUnits.some((ally) => ally.alive && ally.defId === id)
      ? Math.floor((hurt * rate) / PER_10000)
      : 0;
  },
  bdmg_normalatk(buff, { hurt, skillPlay, data }) {
    if (skillPlay.skill.when !== BattleSkillConfig.WHEN_NORMAL) return 0;
    const [chance, rate] = buff.params.map(number);
    return BattleFormula.rateJudge(chance, data.getRamdon()) ? Math.ceil((hurt * rate) / PER_10000) : 0;
  },
  dmg_crit(buff, { hurt, skillPlay, skillProc }) {
    if (skillProc.skill.when !== BattleSkillConfig.WHEN_NORMAL || !skillPlay.crit) return 0;
    buff.time -= 1;
    return Math.ceil((hurt * number(buff.params[0])) / PER_10000);
  },
};

/** Scripts of the target's buffs, and of the attacker's buffs that depend on the remaining damage. */
export const damageScripts: Record<string, HpScript> = {
  debdmg_job(_controller, _battle, _unit, buff, _play, change, attacker) {
    const [jobs, rate, add] = buff.params;
    return attacker && String(jobs).includes(String(attacker.job))
      ? Math.floor((-change * number(rate)) / PER_10000 + number(add))
      : 0;
  },
  debdmg_from(_controller, _battle, _unit, buff, _play, change, attacker) {
    const [types, summoned, rate, add] = buff.params;
    const fits =
      attacker && String(types).includes(String(attacker.type)) && attacker.isSummon === (String(summoned) === '1');
    return fits ? Math.floor((-change * number(rate)) / PER_10000 + number(add)) : 0;
  },
  /**
   * Prevents a share of the damage of the first `most` hits on the holder. Adds up the prevented damage in `value1`.
   */
  record_debdmg(_controller, _battle, _unit, buff, _play, change, attacker) {
    const [rate, most] = buff.params.map(number);
    if (!attacker || buff.value2 >= most) return 0;
    const less = Math.floor(propchange(-change, rate, 0));
    buff.value1 += less;
    buff.value2 += 1;
    return less;
  },
  easydmg_onbuff(_controller, _battle, unit, buff, _play, change) {
    const [key, rate] = buff.params;
    return unit.isHadBuffByKey(String(key)) ? Math.floor(propchange(change, number(rate), 0)) : 0;
  },

  /** Raises the holder's attack by a share of the damage that he deals, up to `value2` in total. */
  addatk_dmg(_controller, _battle, unit, buff, _play, change) {
    let gain = Math.floor((Math.abs(change) * number(buff.params[0])) / PER_10000);
    if (buff.value1 + gain > buff.value2) gain = buff.value2 - buff.value1;
    buff.value1 += gain;
    unit.atk += gain;
    return 0;
  },
  /** Heals the holder by a share of his damage at every n-th normal hit that he deals. */
  changehp_atk(controller, battle, unit, buff, _play, change) {
    const [every, rate] = buff.params.map(number);
    buff.value1 += 1;
    if (buff.value1 % every === 0) {
      const heal = Math.floor((Math.abs(change) * rate) / PER_10000);
      controller.hpchange(battle, unit, buff.organizer, buff.skill, heal, BattleBuffConfig.BUFF_CHANGEHP_ATK);
    }
    return 0;
  },
};
