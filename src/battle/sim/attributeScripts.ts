import { BattleBuffConfig } from './BattleBuffConfig';
import type { BattleBuffData } from './BattleBuffData';
import { BattleConfig } from './BattleConfig';
import { BattleFormula } from './BattleFormula';
import { BattleSkillConfig } from './BattleSkillConfig';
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

const PER_10000 = BattleConfig.SKILL_PERCENT_D;
const { propchange } = BattleFormula;

// Parameters of `dyn_num`: which units it counts (`kind`), and how their number changes the bonus (`mode`).
const ONLY_HEROES = 0;
const ONLY_SOLDIERS = 1;
const GROWS_WITH_UNITS = 1;
/** In the other mode, the bonus grows with each unit that is missing to this number. */
const UNITS_WITHOUT_BONUS = 4;

/** Adds the bonuses that other buffs give (`valueAddRate`, `valueAdd`) to the value of a new buff. */
export function strengthen(buff: BattleBuffData): void {
  buff.value1 += Math.floor(propchange(buff.value1, buff.valueAddRate, buff.valueAdd));
}

/** Scripts that change attributes, or hit points over time. */
export const attributeScripts: Record<string, BuffScript> = {
  /**
   * Raises or lowers the attribute whose name is the buff's key, by a share of its value at the start of the battle
   * plus a flat value. `propback` takes the change back when the buff ends.
   */
  propchange(controller, battle, unit, buff, play) {
    const prop = buff.key;
    buff.prop1 = prop;
    const valueAtStart = unit.initdata.props?.[prop];
    if (valueAtStart !== undefined)
      buff.value1 = Math.floor((valueAtStart * whole(buff.params[0])) / PER_10000) + whole(buff.params[1]);
    strengthen(buff);
    addAttribute(unit, prop, buff.value1);
    // The holder gets the additional hit points at once.
    if (prop === 'maxhp') {
      controller.hpchange(battle, unit, buff.organizer, buff.skill, buff.value1, 'propchange');
      unit.side.maxhpTotal += buff.value1;
    }
    effect(play, unit, buff, { prop: buff.value1 });
  },

  /** Called when a buff ends: takes back its change of an attribute. */
  propback(controller, battle, unit, buff, play) {
    if (!buff.prop1 || buff.value1 === 0) return;
    addAttribute(unit, buff.prop1, -buff.value1);
    if (buff.prop1 === 'maxhp') {
      if (unit.hp > unit.maxhp) {
        unit.hp = unit.maxhp;
        // A change of 0 updates the values that are computed from the hit points.
        controller.hpchange(battle, unit, buff.organizer, buff.skill, 0, 'propback');
      }
      unit.side.maxhpTotal -= buff.value1;
    }
    effect(play, unit, buff, { prop: buff.value1 });
  },

  /** Raises an attribute once for every `step` (per 10000) of its hit points that the holder has lost. */
  dynamicbuff(_controller, _battle, unit, buff, play) {
    const [step, prop, rate, add] = buff.params;
    buff.prop1 = String(prop);
    const lostSteps = Math.floor((PER_10000 - (unit.hp / unit.maxhp) * PER_10000) / whole(step));
    // `value2` and `value1` are the steps and the bonus of the previous tick.
    if (lostSteps === buff.value2) return;
    const bonus = Math.floor(Math.floor((attribute(unit, prop) * whole(rate)) / PER_10000 + whole(add)) * lostSteps);
    const change = bonus - buff.value1;
    addAttribute(unit, prop, change);
    buff.value1 = bonus;
    buff.value2 = lostSteps;
    effect(play, unit, buff, { prop: change });
  },

  /** Raises an attribute as long as the comparison (`operator`) of both sides' numbers of living units is true. */
  dyn_compare(_controller, battle, unit, buff, play) {
    const [operator, prop, rate, add] = buff.params;
    const amount = Math.floor((attribute(unit, prop) * whole(rate)) / PER_10000 + whole(add));
    const isTrue = BattleFormula.operatorDeal(
      String(operator),
      unit.side.aliveNum,
      battle.getBaseData(!unit.isAtt).aliveNum,
    );
    // `value1` is the bonus that the holder has at the moment.
    if (isTrue && buff.value1 === 0) {
      buff.prop = buff.prop1 = String(prop);
      buff.value1 = amount;
      addAttribute(unit, prop, amount);
      effect(play, unit, buff, { prop: amount });
    } else if (!isTrue && buff.value1 !== 0) {
      buff.value1 = 0;
      addAttribute(unit, prop, -amount);
      effect(play, unit, buff, { prop: -amount });
    }
  },

  /**
   * Raises an attribute for each unit near the holder, or, in another `mode`, for each unit less than four. `kind` and
   * `side` say which units count.
   */
  dyn_num(_controller, battle, unit, buff, play) {
    if (buff.params.length !== 7) return;
    const [kind, range, side, mode, prop, rate, add] = buff.params;
    const reach = whole(range) * BattleConfig.PIXEL_PER_DIS;
    const onlyAllies = whole(side) === BattleConfig.SKILL_TARGET_SIDE_WE;
    const onlyEnemies = whole(side) === BattleConfig.SKILL_TARGET_SIDE_ENEMY;
    const onlyHeroes = whole(kind) === ONLY_HEROES;
    const onlySoldiers = whole(kind) === ONLY_SOLDIERS;
    let near = 0;
    for (const other of battle.mainUnits) {
      if (other === unit || !other.alive) continue;
      if (onlyAllies && other.isAtt !== unit.isAtt) continue;
      if (onlyEnemies && other.isAtt === unit.isAtt) continue;
      if (onlyHeroes && other.type !== BattleConfig.UNIT_TYPE_HERO) continue;
      if (onlySoldiers && other.type !== BattleConfig.UNIT_TYPE_SOLDIER) continue;
      if (BattleFormula.calcDistance(unit.x, unit.y, other.x, other.y) < reach) near++;
    }
    const countBefore = buff.value2;
    if (near === countBefore) return;
    buff.prop1 = String(prop);
    const multiplier = whole(mode) === GROWS_WITH_UNITS ? near : Math.max(0, UNITS_WITHOUT_BONUS - near);
    // Removes the previous bonus first: the new one is a share of the attribute without it.
    const previousBonus = buff.value1;
    addAttribute(unit, prop, -previousBonus);
    const bonus = Math.floor(((attribute(unit, prop) * whole(rate)) / PER_10000 + whole(add)) * multiplier);
    addAttribute(unit, prop, bonus);
    effect(play, unit, buff, { prop: bonus - previousBonus });
    buff.value1 = bonus;
    buff.value2 = near;
  },

  /** Costs the holder hit points every second, and in return raises one of its attributes as long as the buff lasts. */
  secloss_hp(controller, battle, unit, buff, play) {
    // The attribute rises by the share `bonusRate` and by the fixed amount `add2`.
    const [lossRate, prop, bonusRate, add2] = buff.params;
    controller.hpchange(
      battle,
      unit,
      buff.organizer,
      buff.skill,
      -Math.floor((unit.maxhp * whole(lossRate)) / PER_10000),
      'buff_secloss_hp',
    );
    const hasBonus = buff.value1 !== 0;
    if (hasBonus) return;
    buff.prop1 = String(prop);
    buff.value1 = (attribute(unit, prop) * whole(bonusRate)) / PER_10000 + whole(add2);
    addAttribute(unit, prop, buff.value1);
    effect(play, unit, buff, { prop: buff.value1 });
  },

  /** Sets the morale that each tick gives. */
  ptchange_add(_controller, _battle, _unit, buff) {
    buff.value1 = (BattleConfig.SKILL_MAX_PT * whole(buff.params[0])) / PER_10000 + whole(buff.params[1]);
    strengthen(buff);
    buff.prop1 = 'mp';
  },

  /** Sets the hit points that each tick adds or removes, by the attack of the caster. */
  hpchange_add(_controller, _battle, _unit, buff) {
    const amount = Math.floor((buff.organizer.atk * whole(buff.params[0])) / PER_10000 + whole(buff.params[1]));
    buff.value1 = buff.isHarm === BattleBuffConfig.BUFF_EFFECT_GOOD ? amount : -amount;
    strengthen(buff);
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
