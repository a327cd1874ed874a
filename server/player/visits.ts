import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { isComputerPlayer } from '../core/uids';

interface Visits {
  /** The last game day on which the player was online; 0 until he first is. */
  lastDay: number;
  /** Days online since the player returned after a long absence; 0 if he was never away. */
  days: number;
  /** Money that the player had paid before his absence, except payments that an earlier rebate has counted. */
  paid: number;
  repaid?: number;
  taken: number[];
  /** When the player last claimed a reward for his return. */
  takenAt?: number;
}

const none = (): Visits => ({ lastDay: 0, days: 0, paid: 0, taken: [] });

export const visitsOf = (player: Player): Visits => player.slice('visits', none);

/** Whether the player was away for at least so many days. */
export const wasAway = ({ lastDay }: Readonly<Pick<Visits, 'lastDay'>>, days: number, now: number): boolean =>
  lastDay > 0 && gameDay(now) - lastDay >= days;

const DAYS_UNTIL_INACTIVE = 30;

/** Whether the player was online within the last month. False for computer players. */
export function stillPlays(server: GameServer, uid: number): boolean {
  const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
  return !!player && !wasAway(player.look('visits', none), DAYS_UNTIL_INACTIVE, server.now);
}
