import type { ActivityInfo } from './ActivityInfo';
import type { ActivityRow } from './activityRows';
import { type DayGrid, gridOf, openDays } from './dayGrids';

interface Days {
  /** For each day: whether its shop still offers something. */
  hasOffers: boolean[];
  /** For each day: whether the player has opened its shop since the login. */
  wasOpened: boolean[];
  /** The offers of each day. */
  grid: DayGrid | null;
}

// Both windows have a shop for each day. Its tab has a red dot while the shop has an offer and was not opened.

/** Days of the three-day target, an activity for new players. */
export const sevenDays: Days = { hasOffers: [], wasOpened: [], grid: null };
/** Days of the activity before a season. */
export const crossDays: Days = { hasOffers: [], wasOpened: [], grid: null };

/** Sorts the rows of the three-day target by day, and keeps them for `isShowTreeRed`. */
export function getDoubleAry(rows: readonly ActivityRow[]): DayGrid {
  return (sevenDays.grid = gridOf(rows));
}

/** Sorts the rows of the activity before a season by day, and keeps them for `isShowCrossRed`. */
function getCrossDoubleAry(rows: readonly ActivityRow[]): DayGrid {
  return (crossDays.grid = gridOf(rows));
}

/** Updates which days of the activity before a season still offer something in their shop. */
export function isShowCrossRed(rows: readonly ActivityRow[], activity: ActivityInfo): void {
  refill(crossDays.hasOffers, openDays(rows, crossDays.grid ?? getCrossDoubleAry(rows), activity));
}

/** Updates which days of the three-day target still offer something in their shop. */
export function isShowTreeRed(rows: readonly ActivityRow[], activity: ActivityInfo): void {
  refill(sevenDays.hasOffers, openDays(rows, sevenDays.grid ?? getDoubleAry(rows), activity));
}

export function clearDays(): void {
  for (const days of [sevenDays, crossDays]) {
    days.hasOffers.length = days.wasOpened.length = 0;
    days.grid = null;
  }
}

function refill(days: boolean[], flags: readonly boolean[]): void {
  days.splice(0, days.length, ...flags);
}
