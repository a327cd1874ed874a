import { strengthen } from './attributeScripts';
import { BattleBuffConfig } from './BattleBuffConfig';
import type { BattleBuffData } from './BattleBuffData';
import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleDataLogic } from './BattleDataLogic';
import { BattleFormula } from './BattleFormula';
import { addAttribute, attribute, effect, number, whole, type BuffScript, type HpScript } from './buffScripts';
import { randomOne } from './random';
import type { BattleUnitData } from './BattleUnitData';

const PER_10000 = BattleConfig.SKILL_PERCENT_D;
const { propchange } = BattleFormula;
const { REMOVE_TYPE_SHILD_ATK } = BattleBuffConfig;

/**
 * Creates a script that computes a shield's value from an attribute of its holder. A buff with only
 * `paramsWithoutAttribute` parameters names no attribute: then `maxhp` is used.
 */
const fillShield =
  (keepsStart: boolean, paramsWithoutAttribute = 2): BuffScript =>
  (_controller, battle, unit, buff) => {
    const isOfMaxhp = buff.params.length === paramsWithoutAttribute;
    const [prop, rate, add] = isOfMaxhp ? ['maxhp', ...buff.params] : buff.params;
    buff.value1 = Math.ceil((attribute(unit, prop) * number(rate)) / PER_10000 + number(add));
    strengthen(buff);
    buff.value1 = BattleDataLogic.maxhpreduceDeal(battle, unit, buff.value1);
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
 */
function recordAbsorbed(
  absorbed: number,
  play: Parameters<HpScript>[4],
  unit: BattleUnitData,
  buff: BattleBuffData,
  attacker: BattleUnitData | undefined,
): number {
  if (attacker) attacker.totaldmg += absorbed;
  if (buff.organizer) buff.organizer.totalSufferHurtNum += absorbed;
  effect(play, unit, buff, { protect: absorbed });
  return absorbed;
}

/** Absorbs damage until the shield's value is used up; then the shield is removed. */
const shield_protect: HpScript = (...hit) => {
  const [, , unit, buff, play, , attacker] = hit;
  return recordAbsorbed(reduceShield(...hit), play, unit, buff, attacker);
};

export const shieldScripts: Record<string, HpScript> = {
  shield_protect,
  shield_flashmove: shield_protect,
  shield_record: shield_protect,

  /** When the shield breaks, all enemies share the damage of its explosion. */
  shield_bomb(controller, battle, unit, buff, play, change, attacker) {
    const withstandsHit = buff.value1 > Math.abs(change);
    if (withstandsHit) return shield_protect(controller, battle, unit, buff, play, change, attacker, undefined);
    // The share for the explosion is the last parameter. The first one, an attribute, may be missing.
    const blast = number(buff.params.length === 3 ? buff.params[2] : buff.params[3]);
    const absorbed = buff.value1;
    const enemies = battle.getBaseData(!unit.isAtt).aliveUnits;
    for (const enemy of enemies) {
      const loss = -Math.floor((buff.value2 * blast) / PER_10000 / enemies.length);
      effect(play, enemy, buff, {
        hp: controller.hpchange(battle, enemy, buff.organizer, buff.skill, loss, BattleBuffConfig.BUFF_SHIELD_BOMB),
      });
    }
    controller.deleteBuff(battle, unit, buff, play, REMOVE_TYPE_SHILD_ATK, attacker);
    return recordAbsorbed(absorbed, play, unit, buff, attacker);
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
   * A hit above the limit (a share of `maxhp`) heals the holder. But the limit is also added to the damage of that hit.
   */
  shield_limit_recover(controller, battle, unit, buff, play, change, attacker) {
    const [rate, healRate] = buff.params.map(number);
    const limit = (unit.maxhp * rate) / PER_10000;
    const over = Math.abs(change) - limit;
    if (!(over > 0)) return 0;
    const heal = Math.min((unit.maxhp * healRate) / PER_10000, over);
    controller.hpchange(battle, unit, attacker ?? unit, buff.skill, heal, BattleBuffConfig.BUFF_SHIELD_LIMIT_RECOVER);
    effect(play, unit, buff, { hp: heal });
    return -limit;
  },

  // Damage that is passed on to other units. `change` is the damage, a negative number. A positive result reduces it.

  /** All units of the side with this buff share the damage equally. */
  share_hp(controller, battle, unit, buff, play, change, attacker) {
    const sharers = unit.side.aliveUnits.filter((ally) => ally.isHadBuffByKey(BattleBuffConfig.BUFF_SHARE_HP));
    const each = sharers.length > 0 ? Math.floor(change / sharers.length) : change;
    for (const sharer of sharers) {
      if (sharer === unit || !(sharer.hp > 0)) continue;
      effect(play, sharer, buff, {
        hp: controller.hpchange(battle, sharer, attacker ?? unit, buff.skill, each, BattleBuffConfig.BUFF_SHARE_HP),
      });
    }
    return each - change;
  },

  /**
   * The unit that cast the buff takes a share of the holder's damage. Its second parameter says how much of this share
   * it really suffers.
   */
  shield_share(controller, battle, _unit, buff, play, change, attacker) {
    const sharer = buff.organizer;
    if (!sharer.alive) return 0;
    const [shareRate, takenRate] = buff.params.map(number);
    const share = Math.floor(propchange(change, shareRate, 0));
    const taken = Math.floor(propchange(share, takenRate, 0));
    effect(play, sharer, buff, {
      hp: controller.hpchange(
        battle,
        sharer,
        attacker ?? sharer,
        buff.skill,
        taken,
        BattleBuffConfig.BUFF_SHIELD_SHARE,
      ),
    });
    return -share;
  },

  /**
   * The attacker is damaged too, by a share of the holder's damage: at most by twice the attack of the unit that cast
   * the buff.
   */
  rehurt(controller, battle, _unit, buff, play, change, attacker) {
    // Mounts, weapons and other special units cannot be damaged.
    if (
      !attacker ||
      (attacker.type !== BattleConfig.UNIT_TYPE_HERO && attacker.type !== BattleConfig.UNIT_TYPE_SOLDIER)
    )
      return 0;
    const [rate, add] = buff.params.map(whole);
    const reflected = Math.max(Math.ceil((change * rate) / PER_10000 - add), -2 * buff.organizer.atk);
    effect(play, attacker, buff, {
      hp: controller.hpchange(battle, attacker, buff.organizer, buff.skill, reflected, BattleBuffConfig.BUFF_REHURT),
    });
    return 0;
  },

  /** The holder's enemies take a share of its damage instead of it, divided equally among them. */
  movedmg(controller, battle, unit, buff, play, change) {
    const moved = Math.ceil((buff.value1 / PER_10000) * change);
    const enemies = battle.getBaseData(!unit.isAtt).aliveUnits;
    for (const enemy of enemies) {
      const loss = moved / enemies.length;
      effect(play, enemy, buff, {
        hp: controller.hpchange(battle, enemy, buff.organizer, buff.skill, loss, BattleBuffConfig.BUFF_MOVEDMG),
      });
    }
    // Adding 0 turns -0 into 0.
    return -moved + 0;
  },

  /** All allies of the holder are damaged too, each by a share of the holder's damage. */
  cdmg(controller, battle, unit, buff, play, change, attacker) {
    const loss = Math.floor(propchange(change, number(buff.params[0]), 0));
    for (const ally of unit.side.aliveUnits) {
      if (ally === unit || !(ally.hp > 0)) continue;
      effect(play, ally, buff, {
        hp: controller.hpchange(battle, ally, attacker ?? unit, buff.skill, loss, BattleBuffConfig.BUFF_CDMG),
      });
    }
    return 0;
  },

  /** The hero with the highest attack on the holder's side is damaged too, by a share of the holder's damage. */
  converge(controller, battle, unit, buff, play, change, attacker) {
    let strongest: BattleUnitData | undefined;
    for (const hero of unit.side.aliveHeroUnits) if (!strongest || hero.atk > strongest.atk) strongest = hero;
    if (strongest && strongest !== unit) {
      const loss = propchange(change, number(buff.params[0]), 0);
      effect(play, strongest, buff, {
        hp: controller.hpchange(battle, strongest, attacker ?? unit, buff.skill, loss, BattleBuffConfig.BUFF_CONVERGE),
      });
    }
    return 0;
  },

  /** An enemy, chosen when the buff was added, takes the holder's damage until `value1` is used up. */
  turnso(controller, battle, _unit, buff, play, change) {
    const scapegoat = buff.ext as BattleUnitData | undefined;
    if (change >= 0 || buff.value1 <= 0 || !scapegoat?.alive) return 0;
    const moved = buff.value1 < Math.abs(change) ? -buff.value1 : change;
    buff.value1 += moved;
    effect(play, scapegoat, buff, {
      hp: controller.hpchange(battle, scapegoat, buff.organizer, buff.skill, moved, BattleBuffConfig.BUFF_TURNSO),
    });
    return -moved;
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
    buff.value1 = Math.ceil(propchange(total, number(buff.params[0]), 0));
    strengthen(buff);
    unit.shieldchange(buff.value1);
  },

  turnso_add(_controller, battle, unit, buff) {
    buff.value1 = Math.ceil(propchange(unit.maxhp, number(buff.params[0]), 0));
    const heroes = battle.getBaseData(!unit.isAtt).aliveHeroUnits;
    if (heroes.length > 0) buff.ext = randomOne(heroes, battle.getRamdon());
  },

  /**
   * Called when the holder has died: revives it after some time with a share of its hit points, unless a living enemy
   * has a buff that forbids revivals.
   */
  delayrebirth(controller, battle, unit, buff, play) {
    const hp = BattleDataLogic.maxhpreduceDeal(
      battle,
      unit,
      Math.floor((unit.maxhp * whole(buff.params[0])) / PER_10000),
    );
    if (battle.getBaseData(!unit.isAtt).aliveUnits.some((enemy) => enemy.isForbiddenReviveBuff())) return;
    controller.deleteBuff(battle, unit, buff, play, BattleBuffConfig.REMOVE_TYPE_EXE, unit);
    controller.hpchange(battle, unit, buff.organizer, buff.skill, hp, BattleBuffConfig.BUFF_DELAYREBIRTH);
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
   * In each tick, takes value from the holder's dragon shields and heals him. When a shield is used up, the next one is
   * skipped in this tick.
   */
  dragon_changehp(controller, battle, unit, buff, play) {
    const [rate, healRate] = buff.params.map(number);
    const shields = unit.getBuffByKey(BattleBuffConfig.BUFF_SHIELD_DRAGON) ?? [];
    for (let i = 0; i < shields.length; i++) {
      const shield = shields[i];
      const drawn = Math.ceil(propchange(shield.value2, rate, 0));
      const taken = Math.min(drawn, shield.value1);
      shield.value1 -= taken;
      unit.shieldchange(-taken);
      if (shield.value1 <= 0) controller.deleteBuff(battle, unit, shield, play, REMOVE_TYPE_SHILD_ATK, unit);
      const heal = propchange(drawn, healRate, 0);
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
  const gain = BattleDataLogic.maxhpreduceDeal(
    battle,
    unit,
    Math.ceil(propchange(overflow, number(buff.params[0]), number(buff.params[1]))),
  );
  buff.value1 += gain;
  unit.shieldchange(gain);
}
