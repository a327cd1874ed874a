import type { ActivityInfo } from '../../activity/ActivityInfo';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { DRAW_REWARD } from './wheelRules';

export type WheelRow = RowOf<'Recruit'>;

export const MAX_NUMBER = 16;
/** Number of rewards for draws that are visible at the same time. */
const VISIBLE_STEPS = 5;
/** Widths of the five sections of the progress bar, in percent. Each section ends at a reward. */
const SECTION_WIDTHS = [14, 20, 20, 20, 26];

/** Table rows of the 16 prizes in their order on the wheel. The first one is the main prize. */
export const prizes = (): WheelRow[] =>
  Array.from({ length: MAX_NUMBER }, (_, i) =>
    rows().find(({ sort, type }) => type !== DRAW_REWARD && sort === i + 1)!,
  );

/** Table rows of the rewards for reaching a number of draws. */
export const steps = (): WheelRow[] => rows().filter(({ type }) => type === DRAW_REWARD);

const rows = () => TemplateReader.getTemplateArray('Recruit');

/** Rewards "type:id:count" of a row. Empty until the server has sent the featured hero or troop type. */
export function rewardsOf(activity: ActivityInfo | null, { rewards }: WheelRow): string {
  const text = activity?.filled(rewards) ?? '';
  const isFilled = !!text.split(':')[1];
  return isFilled ? text : '';
}

/**
 * The player gets rewards for reaching certain numbers of draws, and five of them are visible. Returns the index of the
 * first visible one: the five with the first unclaimed reward, or the last five if all are claimed.
 */
export function firstStep(count: number, isTaken: (index: number) => boolean): number {
  const firstUnclaimed = Array.from({ length: count }, (_, i) => i).findIndex((i) => !isTaken(i));
  const lastStart = Math.max(0, count - VISIBLE_STEPS);
  if (firstUnclaimed < 0) return lastStart;
  const startOfGroup = Math.floor(firstUnclaimed / VISIBLE_STEPS) * VISIBLE_STEPS;
  return Math.min(startOfGroup, lastStart);
}

/**
 * Value of the progress bar above the visible rewards, in percent. `targets` are the numbers of draws for all rewards,
 * and `first` is the index of the first visible one.
 */
export function stepProgress(targets: readonly number[], first: number, draws: number): number {
  let sectionStart = first ? targets[first - 1] : 0;
  let filledWidth = 0;
  for (const [i, width] of SECTION_WIDTHS.entries()) {
    const sectionEnd = targets[first + i];
    if (sectionEnd === undefined) break;
    if (draws < sectionEnd)
      return filledWidth + (width * Math.max(draws - sectionStart, 0)) / (sectionEnd - sectionStart);
    filledWidth += width;
    sectionStart = sectionEnd;
  }
  return filledWidth;
}
