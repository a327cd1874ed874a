import { DAY, DAY_TURN, WEEK } from '../../src/core/day';
import { gameDay } from './daily';
import type { GameServer } from './GameServer';

/** Game days count from a Thursday. */
const weekday = (day: number) => (day + 3) % 7;

/** The first morning of the week, a Monday's. */
export function weekStart(now: number): number {
  const day = gameDay(now);
  return (day - weekday(day)) * DAY + DAY_TURN;
}

/** Contests have a season each week, counted from the first one of the world. */
export const seasonNumber = ({ now, openedAt }: Pick<GameServer, 'now' | 'openedAt'>): number =>
  Math.round((weekStart(now) - weekStart(openedAt)) / WEEK) + 1;

/** What the world keeps for a week. `settle` sees once what the last one has left, and what has begun. */
export function ofWeek<T extends object>(
  server: GameServer,
  name: string,
  make: () => T,
  settle: (server: GameServer, last: T, next: T) => void,
): T {
  const week = weekStart(server.now);
  const own = server.world.slice(name, () => ({ week, data: make() }));
  if (own.week !== week) {
    const last = own.data;
    Object.assign(own, { week, data: make() });
    settle(server, last, own.data);
  }
  return own.data;
}
