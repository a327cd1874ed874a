import { strengthened } from '../attributeScripts';
import type { BattleBuffData } from '../BattleBuffData';
import { BattleConfig } from '../BattleConfig';
import type { BattleData } from '../BattleData';
import { BattleDataLogic } from '../BattleDataLogic';
import { BattleFormula } from '../BattleFormula';
import type { BattleProcessControler } from '../BattleProcessControler';
import type { BattleUnitData } from '../BattleUnitData';
import { attribute, effect, number, type BuffScript, type HpScript } from '../buffScripts';
import { shieldScripts } from '../shieldScripts';

const { propchange } = BattleFormula;

/**
 * Buff scripts that can be changed to balance the game. Client and server must get a change together, otherwise their
 * battle results differ.
 */
export const openBuffScripts: Record<string, BuffScript> = {
  /** Adds or removes hit points in every tick. The amount, `value1`, was set when the buff was added. */
  hpchange_tick(controller, battle, unit, buff, play) {
    effect(play, unit, buff, {
      hp: controller.hpchange(battle, unit, buff.organizer, buff.skill, buff.value1, 'hpchange_tick'),
    });
  },
  ptchange_tick(controller, _battle, unit, buff) {
    controller.mpchange(buff.value1, unit);
  },
  /**
   * Parameters: attribute, rate and flat value, as for other shields. `dragon_changehp` takes a share of the initial
   * value, `value2`, from the shield in each tick.
   */
  shield_dragon_add: fillDirectShield,
  shield_blessing_add: fillDirectShield,
  /** Sets the share of the holder's damage, per 10000, that his enemies take instead of him. */
  movedmg_add(_controller, _battle, _unit, buff) {
    buff.value1 = number(buff.params[0]);
  },
  /** Sets the limit of the attack bonus that `addatk_dmg` gives: a share of the holder's attack at this moment. */
  addatk_dmg_add(_controller, _battle, unit, buff) {
    buff.prop1 = 'atk';
    buff.value2 = Math.ceil((unit.atk * number(buff.params[1])) / BattleConfig.SKILL_PERCENT_D);
  },
};

/** Computes the value of a new shield: a share of an attribute of its holder plus a flat value. */
function fillDirectShield(
  _controller: BattleProcessControler,
  battle: BattleData,
  unit: BattleUnitData,
  buff: BattleBuffData,
): void {
  const [prop, rate, add] = buff.params;
  const baseValue = Math.ceil(propchange(attribute(unit, prop), number(rate), number(add)));
  // Some sides have so many hit points that their shields are reduced.
  const shield = BattleDataLogic.maxhpreduceDeal(battle, unit, strengthened(buff, baseValue));
  // `value1` falls with each hit, `value2` keeps the value of the new shield.
  buff.value1 = shield;
  buff.value2 = shield;
  unit.shieldchange(shield);
}

/** Returns the change of a heal: an increase if `sign` is 1, a decrease if `sign` is -1. */
const changeHeal =
  (sign: 1 | -1): HpScript =>
  (_controller, _battle, _unit, buff, _play, change) =>
    sign * Math.floor(propchange(change, number(buff.params[0]), number(buff.params[1])));

export const openHpScripts: Record<string, HpScript> = {
  shield_dragon: shieldScripts.shield_protect,
  shield_blessing: shieldScripts.shield_protect,
  addhp_rate: changeHeal(1),
  dechp_rate: changeHeal(-1),
  myrecoverchange: changeHeal(1),
  no_dmg(_controller, _battle, unit, buff, play) {
    effect(play, unit, buff, { nodmg: 1 });
    return 0;
  },
};

export function recovercount_deal(
  _battle: BattleData,
  _unit: BattleUnitData,
  buff: BattleBuffData,
  heal: number,
): void {
  buff.value1 += heal;
}

/** An attacker who hurts the buff's holder is healed by a share of the damage. */
export function suckinghp(
  controller: BattleProcessControler,
  battle: BattleData,
  attacker: BattleUnitData,
  buff: BattleBuffData,
  loss: number,
): void {
  const { organizer: casterOfBuff, skill } = buff;
  const shareRate = number(buff.params[0]);
  const heal = Math.floor(propchange(Math.abs(loss), shareRate, 0));
  if (heal > 0 && attacker.alive) controller.hpchange(battle, attacker, casterOfBuff, skill, heal, 'suckinghp');
}

/**
 * Returns false if `buff` keeps its holder from getting the new buff `key`. `buff.time` is the number of buffs that it
 * can still prevent.
 */
export function offsetbuff(_unit: BattleUnitData, buff: BattleBuffData, key: string): boolean {
  if (buff.time <= 0 || !String(buff.params[0]).split('|').includes(key)) return true;
  buff.time -= 1;
  return false;
}

/** Returns true if the holder must not be revived. */
export function norecover_tag(unit: BattleUnitData, buff: BattleBuffData): boolean {
  return unit.isHadBuffByKey(String(buff.params[0]));
}

/** Returns true if the holder cannot take critical hits, because it has few hit points left. */
export function hprate_nocrit(buff: BattleBuffData, unit: BattleUnitData): boolean {
  return unit.hprate < number(buff.params[0]);
}

export function powerchange(_battle: BattleData, _unit: BattleUnitData, buff: BattleBuffData, change: number): number {
  return change + propchange(change, number(buff.params[0]), number(buff.params[1]));
}

/** The holder's morale changes as usual; the other heroes of its side get a share in addition. */
export function power_share(_battle: BattleData, unit: BattleUnitData, buff: BattleBuffData, change: number): number {
  const share = propchange(change, number(buff.params[0]), 0);
  for (const hero of unit.side.aliveHeroUnits) if (hero !== unit && hero.alive) hero.ptchange(share);
  return change;
}

/** A skill heals by the amount that is stored in `baoku` (`pool`). Returns how much this buff adds to that amount. */
export function addbaoku(buff: BattleBuffData, pool: number): number {
  return propchange(pool, number(buff.params[0]), number(buff.params[1]));
}
