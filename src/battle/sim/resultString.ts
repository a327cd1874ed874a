import type { BattleData } from './BattleData';
import { BattleConfig } from './BattleConfig';
import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import type { BattleUnitData } from './BattleUnitData';

const PLACES = 6;
const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER } = BattleConfig;
/** A classic campaign battle. */
const COMBAT_TYPE_ZX = 100;

export function isBattleEnd(battle: BattleData): boolean {
  return battle.loopcount >= battle.loopmax || battle.atkBaseNow.aliveNum === 0 || battle.defBaseNow.aliveNum === 0;
}

export function battleEnd(battle: BattleData): void {
  battle.state = -1;
  const { atkBaseNow } = battle;
  let star =
    battle.loopcount >= battle.loopmax || atkBaseNow.aliveNum === 0
      ? 0
      : BattleFormula.calBattleStar(atkBaseNow.heroNum, atkBaseNow.aliveHeroNum);
  if (battle.quickResult) {
    const given = Number(battle.quickResult.split('|')[0]);
    if (given !== star) BattleLog.error(`战斗星级计算不一致${battle.type}|${battle.instId} ${battle.mask}`);
    star = given;
  }
  if (battle.diswin === 1 || (battle.type === COMBAT_TYPE_ZX && battle.mul_battle)) star = 3;
  battle.star = star;
  if (BattleLog.OPEN) {
    battle.addStatInfo();
    BattleLog.logHurtPersec(battle.statInfoPerSec);
    BattleLog.logSKillHurt(battle);
  }
}

/** The outcome as one text, which the server compares with its own. */
export function getResultValidStr(battle: BattleData): string {
  const { atkBaseNow, defBaseNow } = battle;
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

export function getUnitResultStr(places: (number | string)[][], unit: BattleUnitData): void {
  const values = places[unit.place];
  if (unit.isSummon || !values) return;
  const [own, totals, most] = unit.type === UNIT_TYPE_HERO ? [0, 6, 12] : [3, 9, 13];
  values[own] = unit.heroUid;
  values[own + 1] = up(unit.hp);
  values[own + 2] = up(unit.mp);
  values[totals] = up(unit.totaldmg);
  values[totals + 1] = up(unit.totalAddHpNum);
  values[totals + 2] = up(unit.totalSufferHurtNum);
  values[most] = up(Number(unit.initdata.props?.maxhp) || 0);
}

const up = (value: number): number => Math.ceil(value) + 0;

export function getMountResultStr(mount: BattleUnitData | undefined): string {
  return mount ? [mount.defId, up(mount.mp), getSpecialResultStr(mount)].join(',') : '0,0,0,0,0';
}

export function getSpecialResultStr(unit: BattleUnitData | undefined): string {
  return unit ? [up(unit.totaldmg), up(unit.totalAddHpNum), up(unit.totalSufferHurtNum)].join(',') : '0,0,0';
}

/** Damage, healing and suffered damage of each place's hero and soldiers. */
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

/** A side's units by uid, and each also by place and type: units that nobody owns share the uid 0. */
export function decodeUnitResultStr(text: string | undefined): Map<string, UnitResult> {
  const units = new Map<string, UnitResult>();
  const twice = new Set(['0']);
  (text ?? '').split(';').forEach((place, at) => {
    const values = place.split(',');
    for (const [type, own, totals] of [
      [UNIT_TYPE_HERO, 0, 6],
      [UNIT_TYPE_SOLDIER, 3, 9],
    ]) {
      const uid = values[own];
      if (uid === undefined || uid === '-1') continue;
      const [hp, mp, totaldmg, totalAddHpNum, totalSufferHurtNum] = [
        own + 1,
        own + 2,
        totals,
        totals + 1,
        totals + 2,
      ].map((field) => Number(values[field]));
      const unit = { uid, hp, mp, totaldmg, totalAddHpNum, totalSufferHurtNum };
      if (units.has(uid)) twice.add(uid);
      units.set(uid, unit).set(placeKey(at, type), unit);
    }
  });
  for (const uid of twice) units.delete(uid);
  return units;
}

const placeKey = (place: number, type: number): string => `${place}/${type}`;

function resultOf(units: Map<string, UnitResult>, unit: BattleUnitData): UnitResult | undefined {
  if (unit.isSummon) return undefined;
  const uid = unit.heroUid;
  const atPlace = units.get(placeKey(unit.place, unit.type));
  return units.get(uid) ?? (atPlace?.uid === uid ? atPlace : undefined);
}

/** Brings the battle to the state that a result text describes; no rule or event runs. */
export function decodeResultStr(battle: BattleData, text: string): void {
  const fields = text.split('|');
  battle.star = Number(fields[0]);
  battle.time = 1000 * (battle.totaltime - Number(fields[1]));
  const results = [decodeUnitResultStr(fields[2]), decodeUnitResultStr(fields[3])];
  const { atkBaseNow, defBaseNow } = battle;
  takeTotals(atkBaseNow.mount, fields[4], 2);
  takeTotals(defBaseNow.mount, fields[5], 2);
  takeTotals(atkBaseNow.weapon, fields[6], 0);
  takeTotals(defBaseNow.weapon, fields[7], 0);
  battle.fallskillhurt = Number(fields[8]) || 0;
  takeTotals(atkBaseNow.equip, fields[9], 0);
  takeTotals(defBaseNow.equip, fields[10], 0);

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

function takeTotals(unit: BattleUnitData | undefined, field: string | undefined, from: number): void {
  if (!unit || field === undefined) return;
  const values = field.split(',').map(Number);
  [unit.totaldmg, unit.totalAddHpNum, unit.totalSufferHurtNum] = [
    values[from] || 0,
    values[from + 1] || 0,
    values[from + 2] || 0,
  ];
}
