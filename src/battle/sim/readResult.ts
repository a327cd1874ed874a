import type { BattleData } from './BattleData';
import { BattleConfig } from './BattleConfig';
import type { BattleUnitData } from './BattleUnitData';
import { HERO_COLUMNS, SOLDIER_COLUMNS } from './resultString';

// Reads the result of a battle from a text of `getResultValidStr`. `decodeResultStr` sets a battle to this result, to
// show a battle that has been computed before. `decodeUnitResultStr` only returns the results of a side's units.

/** The text of a mount begins with its id and its morale. Then follow its damage, healing and suffered damage. */
const FIRST_TOTAL_OF_MOUNT = 2;
/** Value of `heroUid` for a unit without a uid. */
const NO_UID = '0';
const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER } = BattleConfig;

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
