import { splitList } from '../core/splitList';
import { type RowOf, TemplateReader } from '../core/TemplateReader';

// Rules for the level that all artifacts share.

const MOST_LEVELS_AT_ONCE = 5;

export const levelRow = (lv: number): RowOf<'TempleLevel'> | undefined =>
  TemplateReader.getTemplateById(TemplateReader.TEMPLE_LEVEL, lv);

export const getMaxLevel = (): number => TemplateReader.getTemplateArray(TemplateReader.TEMPLE_LEVEL).length;

const rowOrLast = (lv: number) => levelRow(Math.min(lv, getMaxLevel()));

export const attributesAt = (lv: number): string[] => splitList(rowOrLast(lv)?.prop);

export const costOfNext = (lv: number): string => splitList(rowOrLast(lv + 1)?.cost)[0] ?? '';

/**
 * Number of levels that the button for several levels offers, and their total price in items. `count` is how many of
 * these items the player owns.
 */
export function levelsAtOnce(count: number, lv: number): { steps: number; price: number } {
  const mostSteps = Math.min(MOST_LEVELS_AT_ONCE, getMaxLevel() - lv);
  let price = 0;
  for (let step = 1; step <= mostSteps; step++) {
    const next = Number(levelRow(lv + step)?.cost.split(':')[2]) || 0;
    if (step >= 3 && price <= count && count < price + next) return { steps: step - 1, price };
    price += next;
  }
  return { steps: mostSteps, price };
}
