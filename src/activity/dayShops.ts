import type { ActivityInfo } from './ActivityInfo';
import type { ActivityRow } from './activityRows';
import { type DayGrid, gridOf, openDays } from './dayGrids';

interface Days {
  /** For each day: whether its shop still offers something. */
  tips: boolean[];
  /** For each day: whether the player has opened its shop. */
  seen: boolean[];
  grid: DayGrid | null;
}

export const sevenDays: Days = { tips: [], seen: [], grid: null };
export const crossDays: Days = { tips: [], seen: [], grid: null };

export function getDoubleAry(rows: readonly ActivityRow[]): DayGrid {
  return (sevenDays.grid = gridOf(rows));
}

export function getCrossDoubleAry(rows: readonly ActivityRow[]): DayGrid {
  return (crossDays.grid = gridOf(rows));
}

export function isShowCrossRed(rows: readonly ActivityRow[], activity: ActivityInfo): void {
  refill(crossDays.tips, openDays(rows, crossDays.grid ?? getCrossDoubleAry(rows), activity));
}

export function isShowTreeRed(rows: readonly ActivityRow[], activity: ActivityInfo): void {
  refill(sevenDays.tips, openDays(rows, sevenDays.grid ?? getDoubleAry(rows), activity));
}

export function clearDays(): void {
  for (const days of [sevenDays, crossDays]) {
    days.tips.length = days.seen.length = 0;
    days.grid = null;
  }
}

function refill(days: boolean[], flags: readonly boolean[]): void {
  days.splice(0, days.length, ...flags);
}
