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
export function rememberPlaces(server: GameServer, currentPlaces: () => Record<string, number[]>): void {
  const today = gameDay(server.now);
  const lastDay = server.world.look('places', noPlaces).day;
  if (lastDay === today) return;
  const isFirstDay = !lastDay;
  Object.assign(server.world.slice('places', noPlaces), { day: today, first: isFirstDay ? {} : currentPlaces() });
}

/** Compares the current place of a player or legion in a ranking with its place when the day began. */
export function arrowOf(server: GameServer, type: number, uid: number, rank: number): Arrow {
  const placesBefore = server.world.look('places', noPlaces).first[type];
  if (!placesBefore?.length) return Arrow.NONE;
  const rankBefore = placesBefore.indexOf(uid) + 1;
  const wasBeyondList = !rankBefore;
  if (wasBeyondList) return rank <= PLACES_REMEMBERED ? Arrow.UP : Arrow.NONE;
  if (rank === rankBefore) return Arrow.NONE;
  return rank < rankBefore ? Arrow.UP : Arrow.DOWN;
}
