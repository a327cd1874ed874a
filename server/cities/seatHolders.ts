import { Setting } from '../../src/core/settings';
import { legionBuffOf, postsOf } from '../../src/worldmap/seatRules';
import type { GameServer } from '../core/GameServer';
import { membershipOf } from '../legion/legions';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { row, setting } from '../core/tables';
import { sendOfficer, sendPost } from './seatRecords';
import { secondsInOffice, settlePay } from './seatPay';
import { officeOf, emptySeat, keyOf, placeOf, holderOf, seatAt } from './seats';

// How players take and leave posts (offices in cities), and the bonuses of the heroes that defend them.

/**
 * Gives a post to a player, who leaves his former one. `teams`: his teams that defend it, in the form of `Seat.teams`.
 */
export function takeSeat(server: GameServer, postKey: string, holder: Player, teams: string[], now: number): void {
  leaveSeat(server, holder, now);
  removeHolder(server, postKey, now);
  const bonusSeconds = row('HBUFF', setting(Setting.OFFICE_BUFF))?.time ?? 0;
  Object.assign(seatAt(server, postKey), {
    uid: holder.uid,
    since: now,
    paidFrom: now,
    teams,
    strongUntil: now + bonusSeconds,
  });
  officeOf(holder).seat = postKey;
  // Also sets the pay per minute for the new holder.
  settlePay(server, postKey, now);
  sendPost(server, postKey);
}

/** Removes a player from his post, if he has one. */
export function leaveSeat(server: GameServer, holder: Player, now: number): void {
  const { seat: postKey } = officeOf(holder);
  if (!postKey) return;
  removeHolder(server, postKey, now);
  sendPost(server, postKey);
}

/** Removes the holder, after crediting his pay: the city's guards defend the post again. */
function removeHolder(server: GameServer, postKey: string, now: number): void {
  const seat = seatAt(server, postKey);
  const holder = holderOf(server, seat);
  if (holder) {
    settlePay(server, postKey, now);
    const office = officeOf(holder);
    office.seat = '';
    office.served += secondsInOffice(server, postKey, now);
  }
  Object.assign(seat, emptySeat());
  if (holder && !isComputerPlayer(holder.uid)) changePlayer(server, holder, sendOfficer);
}

/** Attribute bonuses for the heroes that defend the post. */
export const defenceOf = (server: GameServer, postKey: string, now: number): string =>
  [newHolderBonus(server, postKey, now), legionBonus(server, postKey)].filter(Boolean).join(',');

/** The bonus that a player has for some time after he has taken a post. */
function newHolderBonus(server: GameServer, postKey: string, now: number): string | undefined {
  const isNewHolder = seatAt(server, postKey).strongUntil > now;
  return isNewHolder ? row('HBUFF', setting(Setting.OFFICE_BUFF))?.prop : undefined;
}

/** The bonus for officers of one legion in the same city, which depends on their number. */
function legionBonus(server: GameServer, postKey: string): string | undefined {
  const [city] = placeOf(postKey);
  const legion = legionOfHolder(server, postKey);
  const legions = postsOf(row('CITY', city)).map((_, index) => legionOfHolder(server, keyOf(city, index)));
  const officersOfLegion = legions.filter((other) => other === legion).length;
  return legion ? row('HBUFF', legionBuffOf(officersOfLegion))?.prop : undefined;
}

/** Uid of the legion to which the holder of a post belongs; 0 if he has none, or if guards defend the post. */
function legionOfHolder(server: GameServer, postKey: string): number {
  const holder = holderOf(server, seatAt(server, postKey));
  return holder ? membershipOf(holder).legion : 0;
}
