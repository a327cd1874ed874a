import { type Init } from '../../src/proto/codec';
import type { Reply, RequestName } from '../../src/proto/Proto';
import type { GameServer } from '../core/GameServer';
import { onPlayerOffline } from '../core/handlers';
import type { Player } from '../core/Player';
import { TREASURE } from './land';

// Which players have a field map open. They receive everything that happens there.

/** The field map that each player has open. */
const watched = new WeakMap<Player, number>();

export const watchField = (player: Player, map: number): void => void watched.set(player, map);
export const unwatchField = (player: Player): void => void watched.delete(player);
onPlayerOffline(({ player }) => unwatchField(player));
export const watchedMap = (player: Player): number => watched.get(player) ?? TREASURE;
export const isWatching = (player: Player | null, map: number): boolean => !!player && watched.get(player) === map;

/** Sends a message to all players who have one of the maps open. */
export function sendToWatchers<N extends RequestName>(
  server: GameServer,
  maps: readonly number[],
  name: N,
  body: Init<Reply<N>>,
): void {
  const watching = [...server.everyone].filter(({ player }) => maps.some((map) => isWatching(player, map)));
  if (watching.length) server.pushTo(watching, name, body);
}
