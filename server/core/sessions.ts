import { createHash } from 'node:crypto';
import type { Player } from './Player';

/**
 * Name of the player's saved record with a digest of his session token. With that token the client can reconnect
 * without a password check, even after a restart.
 */
const SESSION = 'session';
const none = () => ({ digest: '' });
const digestOf = (token: string) => createHash('sha256').update(token).digest('hex');

export function keepSession(player: Player, token: string): void {
  player.slice(SESSION, none).digest = digestOf(token);
}

export const isHisSession = (player: Player, token: string): boolean =>
  player.has(SESSION) && player.look(SESSION, none).digest === digestOf(token);
