import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { clamp } from '../../engine/clamp';
import { report } from '../../engine/report';
import { CharData } from '../../player/CharData';
import type { ArmyClassData, ArmyRow } from './ArmyClassData';
import { CAPS, refinementPrice } from './troopRules';
import { getColorByGrade } from './troopTexts';

// Refinement gives a troop type new random values and skills, for items. The player can lock values and skills that
// must not change: each lock raises the price. A value has a grade, from D to SS, by its share of the highest possible
// value.

/** Refined values have grades from 0 (D) to 5 (SS). */
const GRADES = 6;
const HIGHEST_GRADE = GRADES - 1;
/** Value of `ArmyClassData.islock`. */
const OWNED = 1;

/** Star from which refinement is unlocked. */
export const REFINEMENT_STAR = 3;

/** Whether attack, defence, health, hit and critical have reached their highest values. */
export function fullValues({ patk, pdef, pmaxhp, mhit, mcrit, armyData }: ArmyClassData): boolean[] {
  return [patk, pdef, pmaxhp, mhit, mcrit].map((value, i) => value === Number(armyData[CAPS[i]]));
}

/** Whether the refinement tab has a red dot: the player has plenty of items, and a value can still rise. */
export function isCanUpRfresh(troop: ArmyClassData): boolean {
  if (!isOpen(FunctionManageIdx.HOME_CAMP_REFREMENT) || troop.star < REFINEMENT_STAR) return false;
  if (!troop.skills) {
    report(`${troop.id} from lack data erro`);
    return false;
  }
  const isOwned = troop.islock === OWNED;
  const canValueRise = fullValues(troop).includes(false);
  const isLevelReached = CharData.lv > GameDataConfig.ARMY_REFRESH_MIN_LEVEL;
  const isWorthRefining = isOwned && canValueRise && isLevelReached;
  if (!isWorthRefining) return false;
  const items = CharData.getResValue(GameDataConfig.ARMY_XILIAN_ITEM);
  const hasPlenty = items > GameDataConfig.ARMY_REFRESH_RED;
  const canPay = items >= refinementPrice(lockCountOf(troop));
  return hasPlenty && canPay;
}

/** Number of values and skills that the player has locked, so that a refinement does not change them. */
function lockCountOf(troop: ArmyClassData): number {
  // "1,0,…" with 1 for a locked entry.
  const locksOf = (key: string) => (GameLocalStorage.getItem(key + troop.id) ?? '').split(',');
  return [...locksOf('army'), ...locksOf('armyskill')].filter((lock) => Number(lock)).length;
}

export function rememberXL(_troop: ArmyClassData, ...locks: boolean[]): string {
  return setlockSkill(locks.flat());
}

/** Text under which locks are stored on the device: "1,0,…" with 1 for a locked entry. */
export function setlockSkill(locks: readonly boolean[]): string {
  return locks.map(Number).join(',');
}

/** Reads locks from a stored text that was split at ",". Also changes `list`. */
export function aryToBool(list: unknown[]): boolean[] {
  list.forEach((entry, i) => (list[i] = !!Number(entry)));
  return list as boolean[];
}

export function refinementRows(): readonly RowOf<typeof TemplateReader.ARMYREFRESH>[] {
  return TemplateReader.getTemplateArray(TemplateReader.ARMYREFRESH);
}

export function getRefreshExp(level: number): number {
  return refinementRows()[level - 1]?.exp ?? 0;
}

/**
 * Highest value that refinement can give an attribute (an index in `CAPS`), and the range of a grade at this refinement
 * level. The range is given as shares of the highest value.
 */
export function getRef(
  row: Partial<ArmyRow>,
  level: number,
  grade: number,
  attribute: number,
): [highest: number, from: number, to: number] {
  return [highestValueOf(row, attribute), ...gradeRange(level, grade)];
}

/** Highest value that refinement can give an attribute (an index in `CAPS`). */
function highestValueOf(row: Partial<ArmyRow>, attribute: number): number {
  return Number(row[CAPS[attribute] ?? 'patk']);
}

/** Where a grade begins and ends at a refinement level, as shares of the highest value. */
function gradeRange(level: number, grade: number): [from: number, to: number] {
  const rows = refinementRows();
  const levelRow = rows[clamp(level, 1, rows.length) - 1];
  const grades = readGrades(levelRow?.value1 ?? '');
  const from = grades[grade]?.from;
  // Each grade ends where the next one begins. Only the highest has an end of its own.
  const to = grade === HIGHEST_GRADE ? grades[grade]?.end : grades[grade + 1]?.from;
  return [from ?? 0, to ?? 0];
}

/** Reads the grades of a refinement level: "1:D:0,2:C:1666,…,6:SS:8333:10000" with number, name, start and end. */
function readGrades(text: string): { from?: number; end?: number }[] {
  return text.split(',').map((entry) => {
    const [, , from, end] = entry.split(':').map(Number);
    return { from, end };
  });
}

export function getQulity(value: number, row: Partial<ArmyRow>, attribute: number, asGrade: true): number;
export function getQulity(
  value: number,
  row: Partial<ArmyRow>,
  attribute: number,
  asGrade?: false,
): [name: string, colour: number];

/**
 * Grade of a refined value, by its share of the highest value that the troop type can reach. Returns the name and
 * colour of the grade, or its number with `asGrade`. `attribute` is an index in `CAPS`.
 */
export function getQulity(
  value: number,
  row: Partial<ArmyRow>,
  attribute: number,
  asGrade = false,
): number | [string, number] {
  const grade = gradeOf(value, highestValueOf(row, attribute));
  return asGrade ? grade : getColorByGrade(grade)!;
}

/** Divides the values up to the highest one into six grades of the same size. */
function gradeOf(value: number, highestValue: number): number {
  const share = value / (highestValue || 1);
  return clamp(Math.floor(share * GRADES), 0, HIGHEST_GRADE);
}
