import { gameDay, startOfGameDay } from '../../src/core/day';
import type { Player } from './Player';

export { gameDay };

/** When the next game day begins, in server seconds. */
export const nextDay = (now: number): number => startOfGameDay(gameDay(now) + 1);

/** The player's counters for things that are limited each day. They start at 0 when a new day begins. */
export function dailyCountsOf(player: Player, now: number): Record<string, number> {
  const today = gameDay(now);
  const daily = player.slice('daily', () => ({ day: today, counts: {} as Record<string, number> }));
  // Not `!==`: something that happened on the last day may be counted shortly after the new day has begun, which must
  // not bring the last day back.
  if (daily.day < today) {
    daily.day = today;
    daily.counts = {};
  }
  return daily.counts;
}

/** Adds one to a counter and returns true, unless the counter has reached `most`. */
export function countUpTo(counts: Record<string, number>, what: string | number, most: number): boolean {
  const before = counts[what] ?? 0;
  const isLeft = before < most;
  if (isLeft) counts[what] = before + 1;
  return isLeft;
}
