import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';

/** What the arrow beside a place shows. */
enum Arrow {
  NONE,
  UP,
  DOWN,
}

/** How far down places are remembered. */
const MOST = 100;

interface Morning {
  day: number;
  /** Who came first when the day turned, by ranking. */
  first: Record<string, number[]>;
}
const none = (): Morning => ({ day: 0, first: {} });

/** As soon as a day turns; `firstOf` tells who stands where. A young world has no yesterday. */
export function rememberPlaces(server: GameServer, firstOf: () => Record<string, number[]>): void {
  const day = gameDay(server.now);
  const before = server.world.look('places', none).day;
  if (before !== day) Object.assign(server.world.slice('places', none), { day, first: before ? firstOf() : {} });
}

/** Whether somebody stands higher or lower than when the day turned. */
export function arrowOf(server: GameServer, type: number, uid: number, rank: number): Arrow {
  const first = server.world.look('places', none).first[type];
  if (!first?.length) return Arrow.NONE;
  const before = first.indexOf(uid) + 1;
  if (!before) return rank <= MOST ? Arrow.UP : Arrow.NONE;
  return rank < before ? Arrow.UP : rank > before ? Arrow.DOWN : Arrow.NONE;
}
