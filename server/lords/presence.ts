import { DAY, HOUR, MINUTE } from '../../src/core/day';
import type { GameServer } from '../core/GameServer';

const LIVES = 'lords';
/** A new world has a day behind it, so that nobody comes first to empty rankings. */
const first = ({ now }: GameServer) => ({ count: 0, minute: Math.floor((now - DAY) / MINUTE) });

/** How many lords have come so far, and which minute they have lived last. */
export const lifeOf = (server: GameServer) => server.world.slice(LIVES, () => first(server));

/**
 * Whether all lords have come and caught up with the time. Whoever measures something by them and keeps it, such as how much a boss
 * can bear, waits for that: a new world begins without them, and after a rest they are for a while what they were before it.
 */
export function computerPlayersReady(server: GameServer): boolean {
  const { count, minute } = server.world.look(LIVES, () => first(server));
  return !server.lords || (count >= server.lords && minute * MINUTE > server.now - HOUR);
}

/** What an opponent of all can bear until it is measured: more than anybody does to him in that time. */
export const UNMEASURED = 1e12;
