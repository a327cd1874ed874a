import { strengthened } from './attributeScripts';
import { BattleBuffConfig } from './BattleBuffConfig';
import type { BattleBuffData } from './BattleBuffData';
import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleDataLogic } from './BattleDataLogic';
import { BattleFormula } from './BattleFormula';
import { addAttribute, attribute, effect, number, whole, type BuffScript, type HpScript } from './buffScripts';
import { randomOne } from './random';
import type { BattleUnitData } from './BattleUnitData';
import type { BuffPlayData } from './BuffPlayData';

const PER_10000 = BattleConfig.SKILL_PERCENT_D;
const { propchange } = BattleFormula;
const { REMOVE_TYPE_SHILD_ATK } = BattleBuffConfig;

const shareOf = (value: number, per10000: number): number => propchange(value, per10000, 0);

/**
 * Creates a script that computes a shield's value from an attribute of its holder. A buff with only
 * `paramsWithoutAttribute` parameters names no attribute: then `maxhp` is used.
 */
const fillShield =
  (keepsStart: boolean, paramsWithoutAttribute = 2): BuffScript =>
  (_controller, battle, unit, buff) => {
    const isOfMaxhp = buff.params.length === paramsWithoutAttribute;
    const [prop, rate, add] = isOfMaxhp ? ['maxhp', ...buff.params] : buff.params;
    const baseValue = Math.ceil((attribute(unit, prop) * number(rate)) / PER_10000 + number(add));
    // Some sides have so many hit points that their shields are reduced.
    buff.value1 = BattleDataLogic.maxhpreduceDeal(battle, unit, strengthened(buff, baseValue));
    // `value1` falls with each hit, `value2` keeps the value of the new shield.
    if (keepsStart) buff.value2 = buff.value1;
    unit.shieldchange(buff.value1);
  };

/** Reduces a shield's value by a hit, and removes the shield when no value is left. Returns the absorbed damage. */
const reduceShield = (...[controller, battle, unit, buff, play, change, attacker]: Parameters<HpScript>): number => {
  if (buff.value1 > Math.abs(change)) {
    buff.value1 += change;
    unit.shieldchange(change);
    return -change + 0;
  }
  const absorbed = buff.value1;
  controller.deleteBuff(battle, unit, buff, play, REMOVE_TYPE_SHILD_ATK, attacker);
  return absorbed;
};

/**
 * Adds absorbed damage to the statistics: as dealt by the attacker, and as suffered by the unit that cast the shield.
 * Returns the absorbed damage.
 */
function recordAbsorbed(
  absorbed: number,
  play: BuffPlayData[],
  unit: BattleUnitData,
  buff: BattleBuffData,
  attacker: BattleUnitData | undefined,
): number {
  if (attacker) attacker.totaldmg += absorbed;
  const { organizer: caster } = buff;
  if (caster) caster.totalSufferHurtNum += absorbed;
  effect(play, unit, buff, { protect: absorbed });
  return absorbed;
}

/** Absorbs damage until the shield's value is used up; then the shield is removed. */
const shield_protect: HpScript = (...hit) => {
  const [, , unit, buff, play, , attacker] = hit;
  return recordAbsorbed(reduceShield(...hit), play, unit, buff, attacker);
};

/** The rate for the explosion of a `shield_bomb` is its last parameter. The first one, an attribute, can be missing. */
const blastRate = ({ params }: BattleBuffData): number => number(params.length === 3 ? params[2] : params[3]);

/** Mounts, weapons and other special units cannot be damaged. */
const canBeDamaged = ({ type }: BattleUnitData): boolean =>
  type === BattleConfig.UNIT_TYPE_HERO || type === BattleConfig.UNIT_TYPE_SOLDIER;

export const shieldScripts: Record<string, HpScript> = {
  shield_protect,
  shield_flashmove: shield_protect,
  shield_record: shield_protect,

  /**
   * Absorbs damage like other shields. When the shield breaks, it explodes: its full value, multiplied by a rate, is
   * dealt as damage and divided equally among all enemies.
   */
  shield_bomb(...hit) {
    const [controller, battle, unit, buff, play, change, attacker] = hit;
    const { value1: shieldLeft, value2: fullShield } = buff;
    const withstandsHit = shieldLeft > Math.abs(change);
    if (withstandsHit) return shield_protect(...hit);
    const enemies = battle.getBaseData(!unit.isAtt).aliveUnits;
    const loss = -Math.floor((fullShield * blastRate(buff)) / PER_10000 / enemies.length);
    for (const enemy of enemies) {
      effect(play, enemy, buff, {
        hp: controller.hpchange(battle, enemy, buff.organizer, buff.skill, loss, BattleBuffConfig.BUFF_SHIELD_BOMB),
      });
    }
    controller.deleteBuff(battle, unit, buff, play, REMOVE_TYPE_SHILD_ATK, attacker);
    return recordAbsorbed(shieldLeft, play, unit, buff, attacker);
  },

  /** Each hit lowers the shield's value, but the holder still takes the full damage. */
  shield_recover(...hit) {
    const [, , unit, buff, play] = hit;
    reduceShield(...hit);
    effect(play, unit, buff, { protect: 0 });
    return 0;
  },

  /**
   * A hit below the shield's value is absorbed and lowers that value. A stronger hit is only reduced by the value, and
   * the shield keeps its value for the next hit.
   */
  shield_overhp(...hit) {
    const [, , unit, buff, play, change, attacker] = hit;
    if (buff.value1 === 0) return 0;
    if (buff.value1 > Math.abs(change)) return shield_protect(...hit);
    return recordAbsorbed(buff.value1, play, unit, buff, attacker);
  },

  shield_limit(_controller, _battle, unit, buff, play) {
    effect(play, unit, buff, { protect: 0 });
    return 0;
  },

  /**
   * A hit above the limit (a share of `maxhp`) heals the holder, but the limit is also added to its damage. With a
   * limit of 1000, a hit of 1500 heals up to 500, and then deals 2500. Do not correct this: battle results depend on
   * it.
   */
  shield_limit_recover(controller, battle, unit, buff, play, change, attacker) {
    const [limitRate, healRate] = buff.params.map(number);
    const limit = (unit.maxhp * limitRate) / PER_10000;
    const damageOverLimit = Math.abs(change) - limit;
    const isOverLimit = damageOverLimit > 0;
    if (!isOverLimit) return 0;
    const heal = Math.min((unit.maxhp * healRate) / PER_10000, damageOverLimit);
    controller.hpchange(battle, unit, attacker ?? unit, buff.skill, heal, BattleBuffConfig.BUFF_SHIELD_LIMIT_RECOVER);
    effect(play, unit, buff, { hp: heal });
    // A negative result adds to the damage that the holder takes.
    return -limit;
  },

  // Damage that is passed on to other units. Each script returns the damage that the holder no longer takes.

  /** All units of the side with this buff share the damage equally. The holder keeps only his own share. */
  share_hp(controller, battle, unit, buff, play, change, attacker) {
    const damage = -change;
    const sharers = unit.side.aliveUnits.filter((ally) => ally.isHadBuffByKey(BattleBuffConfig.BUFF_SHARE_HP));
    const share = sharers.length > 0 ? Math.ceil(damage / sharers.length) : damage;
    for (const sharer of sharers) {
      if (sharer === unit || !(sharer.hp > 0)) continue;
      effect(play, sharer, buff, {
        hp: controller.hpchange(battle, sharer, attacker ?? unit, buff.skill, -share, BattleBuffConfig.BUFF_SHARE_HP),
      });
    }
    return damage - share;
  },

  /** The unit that cast the buff takes over a share of the holder's damage, but suffers only a part of this share. */
  shield_share(controller, battle, _unit, buff, play, change, attacker) {
    const { organizer: protector, skill } = buff;
    if (!protector.alive) return 0;
    const damage = -change;
    const [takenOverRate, sufferedRate] = buff.params.map(number);
    const takenOver = Math.ceil(shareOf(damage, takenOverRate));
    const suffered = Math.ceil(shareOf(takenOver, sufferedRate));
    const { BUFF_SHIELD_SHARE } = BattleBuffConfig;
    effect(play, protector, buff, {
      hp: controller.hpchange(battle, protector, attacker ?? protector, skill, -suffered, BUFF_SHIELD_SHARE),
    });
    return takenOver;
  },

  /**
   * The attacker suffers a share of the damage that he deals, but at most twice the attack of the unit that cast the
   * buff. The holder still takes the whole damage.
   */
  rehurt(controller, battle, _unit, buff, play, change, attacker) {
    if (!attacker || !canBeDamaged(attacker)) return 0;
    const damage = -change;
    const [rate, add] = buff.params.map(whole);
    const mostReflected = 2 * buff.organizer.atk;
    const reflected = Math.min(Math.floor((damage * rate) / PER_10000 + add), mostReflected);
    effect(play, attacker, buff, {
      hp: controller.hpchange(battle, attacker, buff.organizer, buff.skill, -reflected, BattleBuffConfig.BUFF_REHURT),
    });
    return 0;
  },

  /** The holder's enemies take a share (`value1`) of its damage instead of it, divided equally among them. */
  movedmg(controller, battle, unit, buff, play, change) {
    const damage = -change;
    const movedDamage = Math.floor((buff.value1 / PER_10000) * damage);
    const enemies = battle.getBaseData(!unit.isAtt).aliveUnits;
    for (const enemy of enemies) {
      const loss = movedDamage / enemies.length;
      effect(play, enemy, buff, {
        hp: controller.hpchange(battle, enemy, buff.organizer, buff.skill, -loss, BattleBuffConfig.BUFF_MOVEDMG),
      });
    }
    return movedDamage;
  },

  /** Each ally of the holder also suffers a share of the holder's damage. The holder still takes the whole damage. */
  cdmg(controller, battle, unit, buff, play, change, attacker) {
    const shareRate = number(buff.params[0]);
    const loss = Math.floor(shareOf(change, shareRate));
    for (const ally of unit.side.aliveUnits) {
      if (ally === unit || !(ally.hp > 0)) continue;
      effect(play, ally, buff, {
        hp: controller.hpchange(battle, ally, attacker ?? unit, buff.skill, loss, BattleBuffConfig.BUFF_CDMG),
      });
    }
    return 0;
  },

  /**
   * The hero with the highest attack on the holder's side also suffers a share of the holder's damage. The holder still
   * takes the whole damage.
   */
  converge(controller, battle, unit, buff, play, change, attacker) {
    let strongest: BattleUnitData | undefined;
    for (const hero of unit.side.aliveHeroUnits) if (!strongest || hero.atk > strongest.atk) strongest = hero;
    if (!strongest || strongest === unit) return 0;
    const shareRate = number(buff.params[0]);
    const loss = shareOf(change, shareRate);
    effect(play, strongest, buff, {
      hp: controller.hpchange(battle, strongest, attacker ?? unit, buff.skill, loss, BattleBuffConfig.BUFF_CONVERGE),
    });
    return 0;
  },

  /** An enemy, chosen when the buff was added, takes the holder's damage until `value1` is used up. */
  turnso(controller, battle, _unit, buff, play, change) {
    const scapegoat = buff.ext as BattleUnitData | undefined;
    const damage = -change;
    if (damage <= 0 || buff.value1 <= 0 || !scapegoat?.alive) return 0;
    const movedDamage = Math.min(damage, buff.value1);
    buff.value1 -= movedDamage;
    const { organizer, skill } = buff;
    effect(play, scapegoat, buff, {
      hp: controller.hpchange(battle, scapegoat, organizer, skill, -movedDamage, BattleBuffConfig.BUFF_TURNSO),
    });
    return movedDamage;
  },
};

export const specialScripts: Record<string, BuffScript> = {
  shield_protect_add: fillShield(true),
  /** Stores the position of the holder, so that a skill can bring it back there. */
  shield_flashmove_add(controller, battle, unit, buff, play) {
    fillShield(false)(controller, battle, unit, buff, play);
    buff.ext = `${unit.x}_${unit.y}`;
  },
  shield_bomb_add: fillShield(true, 3),
  shield_recover_add: fillShield(true, 0),

  /** The shield's value is a share of the damage that the holder's `record_debdmg` buffs have prevented. */
  shield_record_add(_controller, _battle, unit, buff) {
    let total = 0;
    for (const record of unit.getBuffByKey(BattleBuffConfig.BUFF_RECORD_DEBDMG) ?? []) total += record.value1;
    if (total === 0) return;
    const baseValue = Math.ceil(shareOf(total, number(buff.params[0])));
    buff.value1 = strengthened(buff, baseValue);
    unit.shieldchange(buff.value1);
  },

  turnso_add(_controller, battle, unit, buff) {
    buff.value1 = Math.ceil(shareOf(unit.maxhp, number(buff.params[0])));
    const heroes = battle.getBaseData(!unit.isAtt).aliveHeroUnits;
    if (heroes.length > 0) buff.ext = randomOne(heroes, battle.getRamdon());
  },

  /**
   * Called when the holder has died: starts the time until it revives with a share of its hit points, unless a living
   * enemy has a buff that forbids revivals.
   */
  delayrebirth(controller, battle, unit, buff, play) {
    const { BUFF_DELAYREBIRTH, REMOVE_TYPE_EXE } = BattleBuffConfig;
    const enemies = battle.getBaseData(!unit.isAtt).aliveUnits;
    const isForbidden = enemies.some((enemy) => enemy.isForbiddenReviveBuff());
    if (isForbidden) return;
    const shareOfHitPoints = Math.floor((unit.maxhp * whole(buff.params[0])) / PER_10000);
    const hp = BattleDataLogic.maxhpreduceDeal(battle, unit, shareOfHitPoints);
    controller.deleteBuff(battle, unit, buff, play, REMOVE_TYPE_EXE, unit);
    // `hpchange` does not heal a unit with this buff: it starts the time until the revival.
    controller.hpchange(battle, unit, buff.organizer, buff.skill, hp, BUFF_DELAYREBIRTH);
  },

  /** Makes enemies near the holder attack it. */
  sneer(_controller, battle, unit, buff) {
    const [range, count] = buff.params.map(number);
    let taunted = 0;
    for (const enemy of battle.getBaseData(!unit.isAtt).aliveUnits) {
      if (taunted >= count) break;
      if (BattleFormula.calcDisBetweenHero(unit.x, unit.y, enemy.x, enemy.y) > range) continue;
      battle.setAtkTarget(enemy.uni_c, unit.uni_c);
      taunted++;
    }
  },

  /** Makes the holder attack the same target as the ally whose template id is the first parameter. */
  aim_time(_controller, battle, unit, buff) {
    const id = number(buff.params[0]);
    const ally = unit.side.aliveUnits.findLast((candidate) => candidate.alive && candidate.defId === id);
    const target = ally && battle.getAtkTarget(ally.uni_c);
    if (!target) return;
    const group = unit.type === BattleConfig.UNIT_TYPE_SOLDIER && unit.groupArr.length > 0 ? unit.groupArr : [unit];
    for (const soldier of group) battle.setAtkTarget(soldier.uni_c, target.uni_c);
  },

  /** Raises an attribute or the lifetime of a summoned unit by the parameters of its summoner's buff. */
  str_summon(_controller, _battle, unit, buff) {
    const [prop, rate, add] = buff.params;
    if (prop === 'time') unit.aliveTime += Math.floor(propchange(unit.aliveTime, whole(rate), whole(add)));
    else {
      const value = attribute(unit, prop);
      addAttribute(unit, prop, Math.floor(value * (1 + whole(rate) / PER_10000)) + whole(add) - value);
    }
  },

  /** Called at each normal attack of the holder: heals its allies by an attribute of the unit that cast the buff. */
  doctor(controller, battle, unit, buff, play) {
    const [prop, rate, add] = buff.params;
    const heal = Math.ceil(propchange(attribute(buff.organizer, prop), number(rate), number(add)));
    for (const ally of unit.side.aliveUnits) {
      if (ally === unit || !ally.alive) continue;
      effect(play, ally, buff, {
        hp: controller.hpchange(battle, ally, buff.organizer, buff.skill, heal, BattleBuffConfig.BUFF_DOCTOR),
      });
    }
  },

  /**
   * In each tick, takes a share of the full value from the holder's dragon shields and heals him by a part of this
   * share. The heal stays the same if less is left in a shield.
   */
  dragon_changehp(controller, battle, unit, buff, play) {
    const [shareRate, healRate] = buff.params.map(number);
    const shields = unit.getBuffByKey(BattleBuffConfig.BUFF_SHIELD_DRAGON) ?? [];
    for (let i = 0; i < shields.length; i++) {
      const shield = shields[i];
      const { value1: shieldLeft, value2: fullShield } = shield;
      const fullLoss = Math.ceil(shareOf(fullShield, shareRate));
      const loss = Math.min(fullLoss, shieldLeft);
      shield.value1 -= loss;
      unit.shieldchange(-loss);
      // The removal shortens `shields`, so the next shield is skipped. Do not correct this: battle results depend on
      // it.
      if (shield.value1 <= 0) controller.deleteBuff(battle, unit, shield, play, REMOVE_TYPE_SHILD_ATK, unit);
      const heal = shareOf(fullLoss, healRate);
      controller.hpchange(battle, unit, buff.organizer, buff.skill, heal, BattleBuffConfig.BUFF_DRAGON_CHANGEHP);
      effect(play, unit, buff, { hp: heal });
    }
  },
};

/** Adds healing beyond full hit points to the holder's shield. */
export function shield_overhp_deal(
  battle: BattleData,
  unit: BattleUnitData,
  buff: BattleBuffData,
  overflow: number,
): void {
  const [rate, add] = buff.params;
  const fullGain = Math.ceil(propchange(overflow, number(rate), number(add)));
  // Some sides have so many hit points that their shields are reduced.
  const gain = BattleDataLogic.maxhpreduceDeal(battle, unit, fullGain);
  buff.value1 += gain;
  unit.shieldchange(gain);
}
