import { gameDay, lastDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { isLord } from '../core/uids';

const DAYS_AWAY = 30;

/** False for the world's own lords, and for whoever has been away for a month. */
export function stillPlays(server: GameServer, uid: number): boolean {
  const player = isLord(uid) ? null : server.playerByUid(uid);
  return !!player && gameDay(server.now) - lastDay(player, server.now) < DAYS_AWAY;
}
