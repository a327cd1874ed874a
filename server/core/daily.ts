import { gameDay, morningOf } from '../../src/core/day';
import type { Player } from './Player';

export { gameDay };

/** When the next game day begins, in server seconds. */
export const nextDay = (now: number): number => morningOf(gameDay(now) + 1);

/** Counts of what may be done only so often a day. They begin anew when the day turns. */
export function dailyCountsOf(player: Player, now: number): Record<string, number> {
  const day = gameDay(now);
  const own = player.slice('daily', () => ({ day, counts: {} as Record<string, number> }));
  // What happened before may be booked a moment later.
  if (own.day < day) {
    own.day = day;
    own.counts = {};
  }
  return own.counts;
}

/** Counts one more of them, and answers true, unless there have been so many. */
export function countUpTo(counts: Record<string, number>, what: string | number, most: number): boolean {
  const before = counts[what] ?? 0;
  const isLeft = before < most;
  if (isLeft) counts[what] = before + 1;
  return isLeft;
}
