import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';

/** Arrow beside a place in a ranking: whether the player or legion has risen or fallen since the day began. */
enum Arrow {
  NONE,
  UP,
  DOWN,
}

/** Number of places in each ranking that are stored when a day begins. */
const PLACES_REMEMBERED = 100;

interface StartOfDay {
  day: number;
  /** By type of ranking: the uids of its players or legions when the day began, the best first. */
  first: Record<string, number[]>;
}
const noPlaces = (): StartOfDay => ({ day: 0, first: {} });

/**
 * Remembers the places once when a new day begins. On a world's first day there are no earlier places to compare with.
 */
export function rememberPlaces(server: GameServer, firstOf: () => Record<string, number[]>): void {
  const day = gameDay(server.now);
  const before = server.world.look('places', noPlaces).day;
  if (before !== day) Object.assign(server.world.slice('places', noPlaces), { day, first: before ? firstOf() : {} });
}

/** Compares the current place in a ranking with the place when the day began. */
export function arrowOf(server: GameServer, type: number, uid: number, rank: number): Arrow {
  const first = server.world.look('places', noPlaces).first[type];
  if (!first?.length) return Arrow.NONE;
  const before = first.indexOf(uid) + 1;
  if (!before) return rank <= PLACES_REMEMBERED ? Arrow.UP : Arrow.NONE;
  return rank < before ? Arrow.UP : rank > before ? Arrow.DOWN : Arrow.NONE;
}
