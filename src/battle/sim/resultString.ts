import type { BattleData } from './BattleData';
import { BattleConfig } from './BattleConfig';
import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import type { BattleUnitData } from './BattleUnitData';
import { BattleState } from './states';

// The end of a battle, and its result as a text. `battleEnd` sets the stars, and `getResultValidStr` writes the text, which
// the server checks. `decodeResultStr` reads such a text to show a battle that has been computed before.
//
// The text begins with "stars|seconds|attackers|defenders|…". Each side has six places, separated by ";", and each place has
// 14 values for a hero and his soldiers.

const PLACES = 6;
/**
 * The result text has 14 values for each place of the formation. `state` is where the uid, hit points and morale begin,
 * `totals` where the damage, healing and suffered damage begin.
 */
const HERO_COLUMNS = { state: 0, totals: 6, maxhp: 12 };
const SOLDIER_COLUMNS = { state: 3, totals: 9, maxhp: 13 };
/** The text of a mount begins with its id and its morale. Then follow its damage, healing and suffered damage. */
const FIRST_TOTAL_OF_MOUNT = 2;
const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER } = BattleConfig;
/** Value of `heroUid` for a unit without a uid. */
const NO_UID = '0';
/** Type of campaign battles on the world map, as in `BattleType`. */
const COMBAT_TYPE_ZX = 100;

const ALL_STARS = 3;

export function isBattleEnd(battle: BattleData): boolean {
  return battle.loopcount >= battle.loopmax || battle.atkBaseNow.aliveNum === 0 || battle.defBaseNow.aliveNum === 0;
}

/** Ends the battle and sets its stars. */
export function battleEnd(battle: BattleData): void {
  battle.state = BattleState.ENDED;
  const star = starsOf(battle);
  const isAlwaysWon = battle.diswin === 1;
  const isCampaignWithWaves = battle.type === COMBAT_TYPE_ZX && battle.mul_battle;
  // Both kinds of battles give all stars, even after a defeat.
  const givesAllStars = isAlwaysWon || isCampaignWithWaves;
  battle.star = givesAllStars ? ALL_STARS : star;
  if (BattleLog.OPEN) {
    battle.addStatInfo();
    BattleLog.logHurtPersec(battle.statInfoPerSec);
    BattleLog.logSKillHurt(battle);
  }
}

/**
 * Stars of the attacker: 0 if he has lost or the time is over, otherwise 1 to 3. If the server has sent its result, the
 * stars in that one count.
 */
function starsOf(battle: BattleData): number {
  const { atkBaseNow: attacker, quickResult: serverResult } = battle;
  const isTimeOver = battle.loopcount >= battle.loopmax;
  const hasLost = isTimeOver || attacker.aliveNum === 0;
  const star = hasLost ? 0 : BattleFormula.calBattleStar(attacker.heroNum, attacker.aliveHeroNum);
  if (!serverResult) return star;
  const serverStar = Number(serverResult.split('|')[0]);
  if (serverStar !== star) BattleLog.error(`战斗星级计算不一致${battle.type}|${battle.instId} ${battle.mask}`);
  return serverStar;
}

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
  // If all heroes are dead, the server's text contains a living defender too.
  keepOneDefender(battle);
  const result = [
    battle.star,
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

interface UnitResult {
  uid: string;
  hp: number;
  mp: number;
  totaldmg: number;
  totalAddHpNum: number;
  totalSufferHurtNum: number;
}

/**
 * Returns the results of a side's units. Each unit can be found by its place and type (`placeKey`), and also by its uid
 * if no other unit has the same one.
 */
export function decodeUnitResultStr(text: string | undefined): Map<string, UnitResult> {
  const unitsByPlace = readUnits(text ?? '');
  const unitsByUid = new Map<string, UnitResult>();
  // Units without a uid, and several units with the same one, can only be found by their place.
  const ambiguousUids = new Set([NO_UID]);
  for (const unit of unitsByPlace.values()) {
    if (unitsByUid.has(unit.uid)) ambiguousUids.add(unit.uid);
    unitsByUid.set(unit.uid, unit);
  }
  for (const uid of ambiguousUids) unitsByUid.delete(uid);
  return new Map([...unitsByPlace, ...unitsByUid]);
}

/** Reads the heroes and soldiers at all places of the formation. Empty places are left out. */
function readUnits(text: string): Map<string, UnitResult> {
  const units = new Map<string, UnitResult>();
  text.split(';').forEach((valuesOfPlace, place) => {
    const values = valuesOfPlace.split(',');
    const hero = readUnit(values, HERO_COLUMNS);
    const soldiers = readUnit(values, SOLDIER_COLUMNS);
    if (hero) units.set(placeKey(place, UNIT_TYPE_HERO), hero);
    if (soldiers) units.set(placeKey(place, UNIT_TYPE_SOLDIER), soldiers);
  });
  return units;
}

/** Reads the result of a hero or of his soldiers, whose values begin at these columns of their place. */
function readUnit(values: string[], columns: typeof HERO_COLUMNS): UnitResult | undefined {
  const [uid, hp, mp] = values.slice(columns.state);
  const [damage, healing, sufferedDamage] = values.slice(columns.totals);
  const isEmpty = uid === undefined || uid === '-1';
  if (isEmpty) return undefined;
  return {
    uid,
    hp: Number(hp),
    mp: Number(mp),
    totaldmg: Number(damage),
    totalAddHpNum: Number(healing),
    totalSufferHurtNum: Number(sufferedDamage),
  };
}

const placeKey = (place: number, type: number): string => `${place}/${type}`;

function resultOf(units: Map<string, UnitResult>, unit: BattleUnitData): UnitResult | undefined {
  if (unit.isSummon) return undefined;
  const uid = unit.heroUid;
  const atPlace = units.get(placeKey(unit.place, unit.type));
  return units.get(uid) ?? (atPlace?.uid === uid ? atPlace : undefined);
}

/** Sets the battle to the state in a text of `getResultValidStr`, without running rules or events. */
export function decodeResultStr(battle: BattleData, text: string): void {
  const [star, seconds, attackers, defenders, ...specialResults] = text.split('|');
  battle.star = Number(star);
  battle.time = 1000 * (battle.totaltime - Number(seconds));
  applySpecialResults(battle, specialResults);
  const [atkResults, defResults] = [decodeUnitResultStr(attackers), decodeUnitResultStr(defenders)];
  for (const unit of battle.totalUnitsArr)
    if (unit.armyMain) applyResult(unit, resultOf(unit.isAtt ? atkResults : defResults, unit));
  battle.refreshAliveUnits();
}

/** Sets the damage of connect skills, and what the mounts, weapons and equipment of both sides have done. */
function applySpecialResults(battle: BattleData, results: string[]): void {
  const [atkMount, defMount, atkWeapon, defWeapon, connectSkillDamage, atkEquip, defEquip] = results;
  const { atkBaseNow, defBaseNow } = battle;
  battle.fallskillhurt = Number(connectSkillDamage) || 0;
  setTotals(atkBaseNow.mount, atkMount, FIRST_TOTAL_OF_MOUNT);
  setTotals(defBaseNow.mount, defMount, FIRST_TOTAL_OF_MOUNT);
  setTotals(atkBaseNow.weapon, atkWeapon);
  setTotals(defBaseNow.weapon, defWeapon);
  setTotals(atkBaseNow.equip, atkEquip);
  setTotals(defBaseNow.equip, defEquip);
}

/** Sets a unit to its state in the result text. A unit that is not in the text is dead. */
function applyResult(unit: BattleUnitData, result: UnitResult | undefined): void {
  unit.hpchange((result?.hp ?? 0) - unit.hp);
  if (!result) return;
  if (unit.isAtt) unit.mp = result.mp;
  unit.totaldmg = result.totaldmg;
  unit.totalAddHpNum = result.totalAddHpNum;
  unit.totalSufferHurtNum = result.totalSufferHurtNum;
}

/** Sets the damage and healing of a special unit. `first` is the index of the damage in its text. */
function setTotals(unit: BattleUnitData | undefined, text: string | undefined, first = 0): void {
  if (!unit || text === undefined) return;
  const [damage, healing, sufferedDamage] = text.split(',').slice(first);
  unit.totaldmg = Number(damage) || 0;
  unit.totalAddHpNum = Number(healing) || 0;
  unit.totalSufferHurtNum = Number(sufferedDamage) || 0;
}
