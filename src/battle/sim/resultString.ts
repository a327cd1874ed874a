import type { BattleData } from './BattleData';
import { BattleConfig } from './BattleConfig';
import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import type { BattleUnitData } from './BattleUnitData';
import { BattleState } from './states';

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
/** Type of campaign battles on the world map, as in `BattleType`. */
const COMBAT_TYPE_ZX = 100;

export function isBattleEnd(battle: BattleData): boolean {
  return battle.loopcount >= battle.loopmax || battle.atkBaseNow.aliveNum === 0 || battle.defBaseNow.aliveNum === 0;
}

/** Ends the battle and sets its stars: 0 if the attacker has lost or the time is over, otherwise 1 to 3. */
export function battleEnd(battle: BattleData): void {
  battle.state = BattleState.ENDED;
  const { atkBaseNow } = battle;
  const isTimeOver = battle.loopcount >= battle.loopmax;
  const hasAttackerLost = isTimeOver || atkBaseNow.aliveNum === 0;
  let star = hasAttackerLost ? 0 : BattleFormula.calBattleStar(atkBaseNow.heroNum, atkBaseNow.aliveHeroNum);
  // The server's result counts, if there is one.
  if (battle.quickResult) {
    const serverStar = Number(battle.quickResult.split('|')[0]);
    if (serverStar !== star) BattleLog.error(`战斗星级计算不一致${battle.type}|${battle.instId} ${battle.mask}`);
    star = serverStar;
  }
  // Some types of battles always give 3 stars, and so do campaign battles with several waves.
  const isAlwaysWon = battle.diswin === 1;
  if (isAlwaysWon || (battle.type === COMBAT_TYPE_ZX && battle.mul_battle)) star = 3;
  battle.star = star;
  if (BattleLog.OPEN) {
    battle.addStatInfo();
    BattleLog.logHurtPersec(battle.statInfoPerSec);
    BattleLog.logSKillHurt(battle);
  }
}

/** Returns the battle's result as a text. The server runs the same battle and compares its own text with this one. */
export function getResultValidStr(battle: BattleData): string {
  const { atkBaseNow, defBaseNow } = battle;
  const isEveryHeroDead = atkBaseNow.aliveHeroNum === 0 && defBaseNow.aliveHeroNum === 0;
  if (isEveryHeroDead) {
    // One hero of the defender then counts as alive. Do not change this rule: the server has the same.
    const survivor = defBaseNow.deathUnits.find((unit) => unit.type === UNIT_TYPE_HERO);
    if (survivor) survivor.hp = 1;
  }
  const result = [
    battle.star,
    battle.timePass(),
    getUnitsResultStr(battle.attArr, atkBaseNow.initDeathUnit),
    getUnitsResultStr(battle.defArr, defBaseNow.initDeathUnit),
    getMountResultStr(atkBaseNow.mount),
    getMountResultStr(defBaseNow.mount),
    getSpecialResultStr(atkBaseNow.weapon),
    getSpecialResultStr(defBaseNow.weapon),
    battle.fallskillhurt,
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
 * Returns the results of a side's units. Each unit has two keys: its uid, and its place with its type. A uid that
 * several units share, such as 0, is not used as a key.
 */
export function decodeUnitResultStr(text: string | undefined): Map<string, UnitResult> {
  const units = new Map<string, UnitResult>();
  const sharedUids = new Set(['0']);
  const add = (unit: UnitResult | undefined, place: number, type: number) => {
    if (!unit) return;
    if (units.has(unit.uid)) sharedUids.add(unit.uid);
    units.set(unit.uid, unit).set(placeKey(place, type), unit);
  };
  (text ?? '').split(';').forEach((valuesOfPlace, place) => {
    const values = valuesOfPlace.split(',');
    add(readUnit(values, HERO_COLUMNS), place, UNIT_TYPE_HERO);
    add(readUnit(values, SOLDIER_COLUMNS), place, UNIT_TYPE_SOLDIER);
  });
  for (const uid of sharedUids) units.delete(uid);
  return units;
}

/** Reads the result of a hero or of his soldiers from the values of their place. */
function readUnit(values: string[], { state, totals }: typeof HERO_COLUMNS): UnitResult | undefined {
  const [uid, hp, mp] = values.slice(state);
  const [damage, healing, sufferedDamage] = values.slice(totals);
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
  const [star, seconds, attackers, defenders, ...others] = text.split('|');
  const [atkMount, defMount, atkWeapon, defWeapon, connectSkillDamage, atkEquip, defEquip] = others;
  const { atkBaseNow, defBaseNow } = battle;
  battle.star = Number(star);
  battle.time = 1000 * (battle.totaltime - Number(seconds));
  battle.fallskillhurt = Number(connectSkillDamage) || 0;
  setTotals(atkBaseNow.mount, atkMount, FIRST_TOTAL_OF_MOUNT);
  setTotals(defBaseNow.mount, defMount, FIRST_TOTAL_OF_MOUNT);
  setTotals(atkBaseNow.weapon, atkWeapon);
  setTotals(defBaseNow.weapon, defWeapon);
  setTotals(atkBaseNow.equip, atkEquip);
  setTotals(defBaseNow.equip, defEquip);

  const [atkResults, defResults] = [decodeUnitResultStr(attackers), decodeUnitResultStr(defenders)];
  for (const unit of battle.totalUnitsArr)
    if (unit.armyMain) applyResult(unit, resultOf(unit.isAtt ? atkResults : defResults, unit));
  battle.refreshAliveUnits();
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
