import { gameDay, morningOf } from '../../core/day';

/** When the counters of challenge tasks begin anew; the game server keeps these rules too. */

export enum Period {
  DAY,
  WEEK,
  SEASON,
}

/** A season of the contests is a week. */
const DAYS: Record<Period, number> = { [Period.DAY]: 1, [Period.WEEK]: 7, [Period.SEASON]: 7 };
/** Time began on a Thursday, weeks begin on Mondays. */
const FIRST_MONDAY = 4;

/** Number of the period that runs. */
export function periodAt(period: Period, now: number): number {
  return Math.floor((gameDay(now) - (period === Period.DAY ? 0 : FIRST_MONDAY)) / DAYS[period]);
}

/** When it ends, in server seconds. */
export function periodEnd(period: Period, now: number): number {
  return morningOf((periodAt(period, now) + 1) * DAYS[period] + (period === Period.DAY ? 0 : FIRST_MONDAY));
}

/** "win:3" */
export function goalOf(param: unknown): { counter: string; goal: number } {
  const [counter, goal] = String(param).split(':');
  return { counter, goal: Number(goal) };
}
