import { morningOf, WEEK, weekdayOf } from '../../src/core/day';
import { gameDay } from './daily';
import type { GameServer } from './GameServer';
import { onPeriodEnd } from './periods';

/** The first morning of the week, a Monday's. */
export function weekStart(now: number): number {
  const day = gameDay(now);
  return morningOf(day + 1 - weekdayOf(day));
}

/** Contests have a season each week, counted from the first one of the world. */
export const seasonNumber = ({ now, openedAt }: Pick<GameServer, 'now' | 'openedAt'>): number =>
  Math.round((weekStart(now) - weekStart(openedAt)) / WEEK) + 1;

/** When the next week begins. */
export const nextWeek = ({ now }: { now: number }): number => weekStart(now) + WEEK;

/** What the world keeps for a week. At its end `settle` sees what it has left, and what begins. */
export function ofWeek<T extends object>(
  name: string,
  make: () => T,
  settle: (server: GameServer, last: T, next: T) => void = () => {},
): (server: GameServer) => T {
  const kept = ({ world }: GameServer) => world.slice(name, () => ({ data: make() }));
  onPeriodEnd(name, nextWeek, (server) => {
    const own = kept(server);
    const last = own.data;
    own.data = make();
    settle(server, last, own.data);
  });
  return (server) => kept(server).data;
}
