import { clamp } from '../../engine/clamp';
import type { ArmyRow } from './ArmyClassData';
import { refinementRows } from './troopRefinement';
import { CAPS } from './troopRules';
import { getColorByGrade } from './troopTexts';

// Each value that refinement gives a troop type has a grade, from D to SS, by its share of the highest possible value.

/** Refined values have grades from 0 (D) to 5 (SS). */
const GRADES = 6;
const HIGHEST_GRADE = GRADES - 1;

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
