import type { BattleData } from './BattleData';
import { BattleConfig } from './BattleConfig';
import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import type { BattleUnitData } from './BattleUnitData';
import { BattleState } from './states';

const PLACES = 6;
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
  // If no hero has survived on either side, a hero of the defender counts as alive.
  if (atkBaseNow.aliveHeroNum === 0 && defBaseNow.aliveHeroNum === 0) {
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

/**
 * Writes a unit's part of the result text. Each place of the formation has 14 values: id, hit points and morale of the
 * hero, then of his soldiers; damage, healing and suffered damage of both; and the `maxhp` of both.
 */
export function getUnitResultStr(places: (number | string)[][], unit: BattleUnitData): void {
  const values = places[unit.place];
  if (unit.isSummon || !values) return;
  const [uidColumn, totalsColumn, maxhpColumn] = unit.type === UNIT_TYPE_HERO ? [0, 6, 12] : [3, 9, 13];
  values[uidColumn] = unit.heroUid;
  values[uidColumn + 1] = roundUp(unit.hp);
  values[uidColumn + 2] = roundUp(unit.mp);
  values[totalsColumn] = roundUp(unit.totaldmg);
  values[totalsColumn + 1] = roundUp(unit.totalAddHpNum);
  values[totalsColumn + 2] = roundUp(unit.totalSufferHurtNum);
  values[maxhpColumn] = roundUp(Number(unit.initdata.props?.maxhp) || 0);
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
  (text ?? '').split(';').forEach((place, at) => {
    const values = place.split(',');
    // Columns of the uid, hit points and morale, and columns of the damage and healing.
    for (const [type, uidColumn, totalsColumn] of [
      [UNIT_TYPE_HERO, 0, 6],
      [UNIT_TYPE_SOLDIER, 3, 9],
    ]) {
      const uid = values[uidColumn];
      if (uid === undefined || uid === '-1') continue;
      const unit = {
        uid,
        hp: Number(values[uidColumn + 1]),
        mp: Number(values[uidColumn + 2]),
        totaldmg: Number(values[totalsColumn]),
        totalAddHpNum: Number(values[totalsColumn + 1]),
        totalSufferHurtNum: Number(values[totalsColumn + 2]),
      };
      if (units.has(uid)) sharedUids.add(uid);
      units.set(uid, unit).set(placeKey(at, type), unit);
    }
  });
  for (const uid of sharedUids) units.delete(uid);
  return units;
}

const placeKey = (place: number, type: number): string => `${place}/${type}`;

function resultOf(units: Map<string, UnitResult>, unit: BattleUnitData): UnitResult | undefined {
  if (unit.isSummon) return undefined;
  const uid = unit.heroUid;
  const atPlace = units.get(placeKey(unit.place, unit.type));
  return units.get(uid) ?? (atPlace?.uid === uid ? atPlace : undefined);
}

/** Sets the battle to the state in the result text, without running rules or events. */
export function decodeResultStr(battle: BattleData, text: string): void {
  const fields = text.split('|');
  battle.star = Number(fields[0]);
  battle.time = 1000 * (battle.totaltime - Number(fields[1]));
  const results = [decodeUnitResultStr(fields[2]), decodeUnitResultStr(fields[3])];
  const { atkBaseNow, defBaseNow } = battle;
  // The text of a mount begins with its id and its morale.
  setTotals(atkBaseNow.mount, fields[4], 2);
  setTotals(defBaseNow.mount, fields[5], 2);
  setTotals(atkBaseNow.weapon, fields[6], 0);
  setTotals(defBaseNow.weapon, fields[7], 0);
  battle.fallskillhurt = Number(fields[8]) || 0;
  setTotals(atkBaseNow.equip, fields[9], 0);
  setTotals(defBaseNow.equip, fields[10], 0);

  for (const unit of battle.totalUnitsArr) {
    if (!unit.armyMain) continue;
    const result = resultOf(results[unit.isAtt ? 0 : 1], unit);
    unit.hpchange((result?.hp ?? 0) - unit.hp);
    if (!result) continue;
    if (unit.isAtt) unit.mp = result.mp;
    unit.totaldmg = result.totaldmg;
    unit.totalAddHpNum = result.totalAddHpNum;
    unit.totalSufferHurtNum = result.totalSufferHurtNum;
  }
  battle.refreshAliveUnits();
}

/**
 * Sets the damage and healing of a special unit. `from` is the index of the first of these three values in the text.
 */
function setTotals(unit: BattleUnitData | undefined, field: string | undefined, from: number): void {
  if (!unit || field === undefined) return;
  const values = field.split(',').map(Number);
  [unit.totaldmg, unit.totalAddHpNum, unit.totalSufferHurtNum] = [
    values[from] || 0,
    values[from + 1] || 0,
    values[from + 2] || 0,
  ];
}
