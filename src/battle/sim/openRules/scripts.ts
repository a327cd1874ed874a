import { strengthen } from '../attributeScripts';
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

/** Buff scripts that a game may shape freely; every run of a battle must use the same ones. */
export const openBuffScripts: Record<string, BuffScript> = {
  /** What was set when the buff was added comes or goes with every tick. */
  hpchange_tick(controller, battle, unit, buff, play) {
    effect(play, unit, buff, {
      hp: controller.hpchange(battle, unit, buff.organizer, buff.skill, buff.value1, 'hpchange_tick'),
    });
  },
  ptchange_tick(controller, _battle, unit, buff) {
    controller.mpchange(buff.value1, unit);
  },
  /** Attribute, rate and flat value, as other shields; the value also sets what each tick of the dragon draws. */
  shield_dragon_add: fillDirectShield,
  shield_blessing_add: fillDirectShield,
  /** The share of damage that moves on, per 10000. */
  movedmg_add(_controller, _battle, _unit, buff) {
    buff.value1 = number(buff.params[0]);
  },
  /** The most attack that the buff may bring, as a share of the holder's attack. */
  addatk_dmg_add(_controller, _battle, unit, buff) {
    buff.prop1 = 'atk';
    buff.value2 = Math.ceil((unit.atk * number(buff.params[1])) / BattleConfig.SKILL_PERCENT_D);
  },
};

function fillDirectShield(
  _controller: BattleProcessControler,
  battle: BattleData,
  unit: BattleUnitData,
  buff: BattleBuffData,
): void {
  const [prop, rate, add] = buff.params;
  buff.value1 = Math.ceil(propchange(attribute(unit, prop), number(rate), number(add)));
  strengthen(buff);
  buff.value1 = BattleDataLogic.maxhpreduceDeal(battle, unit, buff.value1);
  buff.value2 = buff.value1;
  unit.shieldchange(buff.value1);
}

/** A share of the heal, up or down. */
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

/** Whoever hurts the holder draws life from it. */
export function suckinghp(
  controller: BattleProcessControler,
  battle: BattleData,
  organizer: BattleUnitData,
  buff: BattleBuffData,
  loss: number,
): void {
  const heal = Math.floor(propchange(Math.abs(loss), number(buff.params[0]), 0));
  if (heal > 0 && organizer.alive)
    controller.hpchange(battle, organizer, buff.organizer, buff.skill, heal, 'suckinghp');
}

/** False refuses the buff that is coming; each refusal costs a use. */
export function offsetbuff(_unit: BattleUnitData, buff: BattleBuffData, key: string): boolean {
  if (buff.time <= 0 || !String(buff.params[0]).split('|').includes(key)) return true;
  buff.time -= 1;
  return false;
}

/** True forbids the revival. */
export function norecover_tag(unit: BattleUnitData, buff: BattleBuffData): boolean {
  return unit.isHadBuffByKey(String(buff.params[0]));
}

/** True forbids a critical hit: the holder has few hit points left. */
export function hprate_nocrit(buff: BattleBuffData, unit: BattleUnitData): boolean {
  return unit.hprate < number(buff.params[0]);
}

export function powerchange(_battle: BattleData, _unit: BattleUnitData, buff: BattleBuffData, change: number): number {
  return change + propchange(change, number(buff.params[0]), number(buff.params[1]));
}

/** The holder keeps its morale, and its heroes get a share on top. */
export function power_share(_battle: BattleData, unit: BattleUnitData, buff: BattleBuffData, change: number): number {
  const share = propchange(change, number(buff.params[0]), 0);
  for (const hero of unit.side.aliveHeroUnits) if (hero !== unit && hero.alive) hero.ptchange(share);
  return change;
}

/** What a buff adds to the treasury that a skill pays out. */
export function addbaoku(buff: BattleBuffData, pool: number): number {
  return propchange(pool, number(buff.params[0]), number(buff.params[1]));
}
