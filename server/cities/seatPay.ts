import { MINUTE } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { incomeLines, postsOf } from '../../src/worldmap/seatRules';
import { cityById } from './cities';
import { onCity } from './cityOwners';
import type { GameServer } from '../core/GameServer';
import { membershipOf } from '../legion/legions';
import { onMembers } from '../legion/membership';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { multiplyRewards, mergeRewards } from '../player/rewards';
import { row, setting } from '../core/tables';
import { sendOfficer, changedPostMessage } from './seatRecords';
import { officeOf, seatsOf, keyOf, placeOf, holderOf, seatAt, postAt } from './seats';

// Pay for holding a post (an office in a city). The rate changes with the holder's rank and legion and with the city's
// owner, so `renewPay` first credits what was earned at the old rate.

/**
 * Credits the pay that the holder has earned so far: he can collect it (`aside`) when he wants. From then on, the
 * current rate applies.
 */
export function settlePay(server: GameServer, postKey: string, now: number): void {
  const seat = seatAt(server, postKey);
  const holder = holderOf(server, seat);
  if (!holder) return;
  const minutes = unpaidMinutes(server, postKey, now);
  const { pay: payPerMinute } = seat;
  const office = officeOf(holder);
  if (minutes) office.aside = mergeRewards([office.aside, multiplyRewards(payPerMinute, minutes)]);
  seat.paidFrom += minutes * MINUTE;
  seat.pay = payOf(server, postKey, holder);
}

/** If the holder's pay per minute has changed, credits what he has earned so far and applies the new rate. */
export function renewPay(server: GameServer, postKey: string, now = server.now): void {
  const seat = seatAt(server, postKey);
  const holder = holderOf(server, seat);
  if (!holder || seat.pay === payOf(server, postKey, holder)) return;
  settlePay(server, postKey, now);
  changePlayer(server, holder, (context) => {
    context.push('ProtoCityPos_CityPosCommonReq', changedPostMessage(server, postKey));
    sendOfficer(context);
  });
}

/** The holder's pay per minute now: for the post, his rank, a favoured city, and a city of his own legion. */
function payOf(server: GameServer, postKey: string, holder: Player): string {
  const [city] = placeOf(postKey);
  const { legion } = membershipOf(holder);
  const isOwnLegionsCity = legion > 0 && cityById(server, city)?.owner === legion;
  const parts = incomeLines({
    money: postAt(postKey)?.money,
    rank: row('CITYOFFICERLEVEL', officeOf(holder).rank)?.money,
    favour: row('CITYOFFICER', seatsOf(server).favours[city] ?? 0)?.money,
    legion: isOwnLegionsCity ? setting(Setting.LEGION_PAY) : '',
  });
  return mergeRewards(parts.map(({ reward }) => reward));
}

/** Whole minutes in office for which the holder has not been paid yet. */
function unpaidMinutes(server: GameServer, postKey: string, now: number): number {
  const { since, paidFrom } = seatAt(server, postKey);
  // `now` would be wrong here, because the term may have ended earlier.
  const earnedUntil = since + secondsInOffice(server, postKey, now);
  return Math.max(0, Math.floor((earnedUntil - paidFrom) / MINUTE));
}

/** Seconds in office until `now`, but no longer than the term, which may have ended while the server was stopped. */
export const secondsInOffice = (server: GameServer, postKey: string, now: number): number =>
  Math.min(Math.max(0, now - seatAt(server, postKey).since), postAt(postKey)!.time);

/** Seconds that the player has spent in office, in all posts. */
export function secondsServedBy(server: GameServer, player: Player): number {
  const { seat: postKey, served: inFormerPosts } = officeOf(player);
  return inFormerPosts + (postKey ? secondsInOffice(server, postKey, server.now) : 0);
}

// When a city changes hands, credits at once what its officers have earned under the old owner. Otherwise clients would
// show that pay as if the new owner had paid it.
onCity({
  changedHands(server, { id }) {
    postsOf(row('CITY', id)).forEach((_, index) => renewPay(server, keyOf(id, index)));
  },
});

onMembers({
  changed(server, player) {
    const { seat } = officeOf(player);
    if (seat) renewPay(server, seat);
  },
});
