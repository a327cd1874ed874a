import type { BattleData } from './BattleData';
import { BattleConfig } from './BattleConfig';
import { BattleLog } from './BattleLog';
import type { BattleUnitData } from './BattleUnitData';

// The result of a battle as a text. The client sends it to the server, which computes the same battle and compares the
// two texts. `decodeResultStr` in `readResult.ts` reads such a text.
//
// The text begins with "stars|seconds|attackers|defenders|…". Each side has six places, separated by ";", and each
// place has 14 values for a hero and his soldiers.

const PLACES = 6;
/**
 * The result text has 14 values for each place of the formation. `state` is where the uid, hit points and morale begin,
 * `totals` where the damage, healing and suffered damage begin.
 */
export const HERO_COLUMNS = { state: 0, totals: 6, maxhp: 12 };
export const SOLDIER_COLUMNS = { state: 3, totals: 9, maxhp: 13 };
const { UNIT_TYPE_HERO } = BattleConfig;

/** If all heroes of both sides are dead, one of the defender's counts as alive. The server has the same rule. */
function keepOneDefender({ atkBaseNow, defBaseNow }: BattleData): void {
  const isEveryHeroDead = atkBaseNow.aliveHeroNum === 0 && defBaseNow.aliveHeroNum === 0;
  if (!isEveryHeroDead) return;
  const survivor = defBaseNow.deathUnits.find((unit) => unit.type === UNIT_TYPE_HERO);
  if (survivor) survivor.hp = 1;
}

/** Returns the battle's result as a text. The server runs the same battle and compares its own text with this one. */
export function getResultValidStr(battle: BattleData): string {
  const { atkBaseNow, defBaseNow, fallskillhurt: connectSkillDamage } = battle;
  // If all heroes of both sides are dead, one defender gets a hit point back, as in the server's text.
  keepOneDefender(battle);
  const result = [
    battle.star,
    // The duration of the battle. Then follow what the units and the special units of both sides have done.
    battle.timePass(),
    getUnitsResultStr(battle.attArr, atkBaseNow.initDeathUnit),
    getUnitsResultStr(battle.defArr, defBaseNow.initDeathUnit),
    getMountResultStr(atkBaseNow.mount),
    getMountResultStr(defBaseNow.mount),
    getSpecialResultStr(atkBaseNow.weapon),
    getSpecialResultStr(defBaseNow.weapon),
    connectSkillDamage,
    getSpecialResultStr(atkBaseNow.equip),
    getSpecialResultStr(defBaseNow.equip),
  ].join('|');
  BattleLog.print(`getResultValidStr:${result}`);
  return result;
}

function table<T>(width: number, value: T): T[][] {
  return Array.from({ length: PLACES }, () => Array.from({ length: width }, () => value));
}

export function getUnitsResultStr(units: readonly BattleUnitData[], deadFromStart: readonly BattleUnitData[]): string {
  const places = table<number | string>(14, -1);
  for (const unit of units) getUnitResultStr(places, unit);
  for (const unit of deadFromStart) getUnitResultStr(places, unit);
  return places.map((values) => values.join(',')).join(';');
}

/** Writes the values of a hero or of his soldiers into their place of the result text. */
export function getUnitResultStr(places: (number | string)[][], unit: BattleUnitData): void {
  const values = places[unit.place];
  if (unit.isSummon || !values) return;
  const columns = unit.type === UNIT_TYPE_HERO ? HERO_COLUMNS : SOLDIER_COLUMNS;
  const write = (column: number, ...entries: (number | string)[]) => values.splice(column, entries.length, ...entries);
  write(columns.state, unit.heroUid, roundUp(unit.hp), roundUp(unit.mp));
  write(columns.totals, roundUp(unit.totaldmg), roundUp(unit.totalAddHpNum), roundUp(unit.totalSufferHurtNum));
  write(columns.maxhp, roundUp(Number(unit.initdata.props?.maxhp) || 0));
}

const roundUp = (value: number): number => Math.ceil(value) + 0;

export function getMountResultStr(mount: BattleUnitData | undefined): string {
  return mount ? [mount.defId, roundUp(mount.mp), getSpecialResultStr(mount)].join(',') : '0,0,0,0,0';
}

export function getSpecialResultStr(unit: BattleUnitData | undefined): string {
  return unit
    ? [roundUp(unit.totaldmg), roundUp(unit.totalAddHpNum), roundUp(unit.totalSufferHurtNum)].join(',')
    : '0,0,0';
}

/** Damage, healing and suffered damage of the hero and the soldiers at each place of the formation. */
export function getStatStr(units: readonly BattleUnitData[], deadFromStart: readonly BattleUnitData[]): string {
  const places = table<number>(6, -1);
  for (const unit of [...units, ...deadFromStart]) getUnitStatStr(places, unit);
  return places.map((values) => values.join(',')).join(';');
}

export function getUnitStatStr(places: number[][], unit: BattleUnitData): void {
  const values = places[unit.place];
  if (unit.isSummon || !values) return;
  const first = unit.type === UNIT_TYPE_HERO ? 0 : 3;
  values[first] = unit.totaldmg;
  values[first + 1] = unit.totalAddHpNum;
  values[first + 2] = unit.totalSufferHurtNum;
}
