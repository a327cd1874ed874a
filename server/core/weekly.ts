import { startOfGameDay, WEEK, weekdayOf } from '../../src/core/day';
import { gameDay } from './daily';
import type { GameServer } from './GameServer';
import { onPeriodEnd } from './periods';

/** When the game day of this week's Monday begins, in server seconds. */
export function weekStart(now: number): number {
  const day = gameDay(now);
  return startOfGameDay(day + 1 - weekdayOf(day));
}

/** Number of the current week, which is one season of the weekly contests. The first week of the world has number 1. */
export const seasonNumber = ({ now, openedAt }: Pick<GameServer, 'now' | 'openedAt'>): number =>
  Math.round((weekStart(now) - weekStart(openedAt)) / WEEK) + 1;

/** When the next week begins, in server seconds. */
export const nextWeek = ({ now }: { now: number }): number => weekStart(now) + WEEK;

/**
 * Stores state of the world for a week, and returns the function that reads it. When the week ends, `settle` gets its
 * state and that of the new week.
 */
export function ofWeek<T extends object>(
  name: string,
  make: () => T,
  settle: (server: GameServer, last: T, next: T) => void = () => {},
): (server: GameServer) => T {
  const stateOf = ({ world }: GameServer) => world.slice(name, () => ({ data: make() }));
  onPeriodEnd(name, nextWeek, (server) => {
    const state = stateOf(server);
    const lastWeek = state.data;
    state.data = make();
    settle(server, lastWeek, state.data);
  });
  return (server) => stateOf(server).data;
}
