import { KingGift } from '../../src/court/giftRules';
import { officeOf, seatsOf } from '../cities/seats';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { gameDay } from '../core/daily';
import { POWER, attributesOf } from '../player/attributes';
import { profileOf } from '../player/profile';
import { type Grace, courtOf, graceOf, readCourt } from './court';
import { connectionsExcept } from './courtNews';
import { LOWEST_RANK } from '../../src/worldmap/seatRules';

// What clients receive of the respects that players pay to the king, their messages to him and his favours. `kingGifts`
// has the requests. The `Grace` record of a player has what he has done for the king and received from him.

/** How many players the king has promoted today. */
export function favoursToday(server: GameServer): number {
  const { favours } = readCourt(server);
  return favours && favours.day >= gameDay(server.now) ? favours.count : 0;
}

/** Sends the changed record of a player to all clients except that of the player who has made the request. */
export function sendGraceToOthers({ server, player }: Context, uid: number): void {
  const message = giftMessage(server, KingGift.CHANGE, [uid]);
  server.pushTo(connectionsExcept(server, player), 'ProtoCityPos_CityPosKingGiftReq', message);
}

/** The message with all records that a player sees. */
export const fullGiftMessage = (server: GameServer, reader: Player) =>
  giftMessage(server, KingGift.ALL, uidsKnownTo(reader, server));

/** A message with the number of all respects and of today's favours, and the `Grace` records of the given players. */
export const giftMessage = (server: GameServer, type: KingGift, uids: readonly number[]) => ({
  type,
  respectTimes: courtOf(server).respects,
  graceTimes: favoursToday(server),
  infos: JSON.stringify(Object.fromEntries(uids.map((uid) => [uid, graceRecord(server, uid, graceOf(server, uid))]))),
});

/**
 * What a player has done for the king and received from him, as the client shows it: respects (`rt`), favours
 * (`allGt`), whether he has received a favour today (`gt`), and his message to the king.
 */
function graceRecord(server: GameServer, uid: number, grace: Grace) {
  const player = server.playerByUid(uid);
  return {
    playerUid: uid,
    name: player ? profileOf(player).name : '',
    posLv: player ? officeOf(player).rank : LOWEST_RANK,
    power: player ? attributesOf(player)[POWER] : 0,
    rt: grace.respects,
    gt: Number(grace.day >= gameDay(server.now)),
    allGt: grace.favours,
    begTime: grace.begTime,
    text: grace.text,
  };
}

/**
 * Uids of the players whose records the client receives: the player himself, and all who hold a post, have written to
 * the king or have received a favour. Players who have only paid their respect are left out, because there can be very
 * many.
 */
function uidsKnownTo({ uid: own }: Player, server: GameServer): number[] {
  const { posts: held, graces } = readCourt(server);
  const servants = new Set([...Object.values(held), ...Object.values(seatsOf(server).all)].map(({ uid }) => uid));
  return Object.keys(graces)
    .map(Number)
    .filter((uid) => uid === own || graces[uid].begTime || graces[uid].favours || servants.has(uid));
}
