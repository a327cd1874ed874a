import { gameDay, startOfGameDay } from '../../core/day';

/** Periods after which the progress of challenge tasks starts again. Shared with the game server. */

export enum Period {
  DAY,
  WEEK,
  SEASON,
}

/** Days of each period. A contest season lasts a week. */
const DAYS_PER_PERIOD: Record<Period, number> = { [Period.DAY]: 1, [Period.WEEK]: 7, [Period.SEASON]: 7 };
/** Game days are counted from a Thursday (1 January 1970), weeks begin on Mondays. */
const FIRST_MONDAY = 4;

/** Number of the period that contains the time `now`. Periods are counted from 1970. */
export function periodAt(period: Period, now: number): number {
  return Math.floor((gameDay(now) - (period === Period.DAY ? 0 : FIRST_MONDAY)) / DAYS_PER_PERIOD[period]);
}

/** End of the current period in server seconds. */
export function periodEnd(period: Period, now: number): number {
  return startOfGameDay(
    (periodAt(period, now) + 1) * DAYS_PER_PERIOD[period] + (period === Period.DAY ? 0 : FIRST_MONDAY),
  );
}

/** Reads a goal such as "win:3". */
export function goalOf(param: unknown): { counter: string; goal: number } {
  const [counter, goal] = String(param).split(':');
  return { counter, goal: Number(goal) };
}
