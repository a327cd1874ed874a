import { splitList } from '../core/splitList';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { clamp } from '../engine/clamp';

// Rules for the level that all artifacts share.

const FEWEST_LEVELS_AT_ONCE = 2;
export const MOST_LEVELS_AT_ONCE = 5;

export const levelRow = (lv: number): RowOf<'TempleLevel'> | undefined =>
  TemplateReader.getTemplateById(TemplateReader.TEMPLE_LEVEL, lv);

export const getMaxLevel = (): number => TemplateReader.getTemplateArray(TemplateReader.TEMPLE_LEVEL).length;

const rowOrLast = (lv: number) => levelRow(Math.min(lv, getMaxLevel()));

export const attributesAt = (lv: number): string[] => splitList(rowOrLast(lv)?.prop);

export const costOfNext = (lv: number): string => splitList(rowOrLast(lv + 1)?.cost)[0] ?? '';

/**
 * Number of levels that the button for several levels offers, and their total price in items. `count` is how many of
 * these items the player owns. The button offers as many levels as he can pay for, from 2 to 5. If he cannot even pay
 * for 2, it shows the price of 5.
 */
export function levelsAtOnce(count: number, lv: number): { levels: number; price: number } {
  const mostSteps = clamp(getMaxLevel() - lv, 0, MOST_LEVELS_AT_ONCE);
  // `totals[2]` is the price of two levels together.
  const totals = [0];
  for (let step = 1; step <= mostSteps; step++) totals.push(totals[step - 1] + priceOfLevel(lv + step));
  const payableSteps = totals.findLastIndex((total) => total <= count);
  const levels = payableSteps < FEWEST_LEVELS_AT_ONCE ? mostSteps : payableSteps;
  return { levels, price: totals[levels] };
}

/** Number of items that the level costs. Its `cost` is "type:id:count". */
const priceOfLevel = (lv: number): number => Number(levelRow(lv)?.cost.split(':')[2]) || 0;

/** Data of the level `lv`: with `mode` 1 its attributes, with 2 the price of the next level, otherwise its row. */
export function getArtifactLv(lv: number, mode: 1 | 2): string[];

export function getArtifactLv(lv: number): RowOf<'TempleLevel'> | undefined;

export function getArtifactLv(lv: number, mode?: 1 | 2) {
  if (mode === 1) return attributesAt(lv);
  return mode === 2 ? [costOfNext(lv)] : levelRow(lv);
}

/** What the button for several levels offers: the number of levels, or with a `mode` other than 0 their price. */
export function getLv(count: number, lv: number, mode = 0): number {
  const { levels, price } = levelsAtOnce(count, lv);
  return mode ? price : levels;
}
