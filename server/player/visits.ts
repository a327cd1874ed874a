import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { isComputerPlayer } from '../core/uids';

interface Visits {
  /** When he was there; 0 until he first comes. */
  lastDay: number;
  /** Since the player has come back; 0 when he was never away. */
  days: number;
  /** What he had paid before he left, without what an earlier rebate has counted. */
  paid: number;
  repaid?: number;
  taken: number[];
  /** When he last took something. */
  takenAt?: number;
}

const none = (): Visits => ({ lastDay: 0, days: 0, paid: 0, taken: [] });

export const visitsOf = (player: Player): Visits => player.slice('visits', none);

/** Whether he has been away for so many days. */
export const wasAway = ({ lastDay }: Readonly<Pick<Visits, 'lastDay'>>, days: number, now: number): boolean =>
  lastDay > 0 && gameDay(now) - lastDay >= days;

const A_MONTH = 30;

/** False for the world's own lords, and for whoever has been away for a month. */
export function stillPlays(server: GameServer, uid: number): boolean {
  const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
  return !!player && !wasAway(player.look('visits', none), A_MONTH, server.now);
}
