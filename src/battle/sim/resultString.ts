import type { BattleData } from './BattleData';
import { BattleConfig } from './BattleConfig';
import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import type { BattleUnitData } from './BattleUnitData';
import { BattleState } from './states';

// The end of a battle, and its result as a text. `battleEnd` sets the stars, and `getResultValidStr` writes the text, which
// the server checks. `decodeResultStr` in `readResult.ts` reads such a text.
//
// The text begins with "stars|seconds|attackers|defenders|…". Each side has six places, separated by ";", and each place has
// 14 values for a hero and his soldiers.

const PLACES = 6;
/**
 * The result text has 14 values for each place of the formation. `state` is where the uid, hit points and morale begin,
 * `totals` where the damage, healing and suffered damage begin.
 */
export const HERO_COLUMNS = { state: 0, totals: 6, maxhp: 12 };
export const SOLDIER_COLUMNS = { state: 3, totals: 9, maxhp: 13 };
const { UNIT_TYPE_HERO } = BattleConfig;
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
