import { cleanName } from '../../src/core/cleanName';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { KING } from '../../src/court/powerRules';
import { OfficeAction } from '../../src/worldmap/seatRules';
import { attributesOf, POWER } from '../player/attributes';
import type { Context } from '../core/Context';
import { courtOf, type Grace, graceOf, legionName, readCourt, addLogLine, postOf } from './court';
import { dailyCountsOf, gameDay } from '../core/daily';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { LOWEST_RANK, nextRank, officeOf, seatsOf } from '../cities/seats';
import { numberSetting, row } from '../core/tables';
import { promote } from '../cities/promotion';
import { connectionsExcept, publishLogLine } from './courtNews';

// Players pay their respect to the king and write to him, and he promotes some of them (a favour). The `Grace` record
// of a player counts his respects and favours, and has his latest message to the king.

// Respects, messages and favours

enum GiftAction {
  ASK,
  RESPECT,
  FAVOUR,
  MESSAGE,
  CHANGE,
}

on('ProtoCityPos_CityPosKingGiftReq', ({ type, pms }, context) => {
  const { server, player } = context;
  const king = courtOf(server).posts[KING]?.uid;
  if (type === GiftAction.ASK) return fullGiftMessage(server, player);
  need(king && isOpen(player, FunctionManageIdx.PALACE_VISIT));
  if (type === GiftAction.RESPECT) {
    payRespect(context, king);
    return giftMessage(server, type, [player.uid]);
  }
  if (type === GiftAction.MESSAGE) {
    writeToKing(context, pms);
    return giftMessage(server, type, [player.uid]);
  }
  need(type === GiftAction.FAVOUR && king === player.uid);
  grantFavour(context, Number(pms));
  return giftMessage(server, type, [Number(pms)]);
});

/**
 * A player pays his respect to the king, which he can do once a day. `king` is the uid of the king, who is notified.
 */
function payRespect(context: Context, king: number): void {
  const { server, player, now } = context;
  const today = dailyCountsOf(player, now);
  need(king !== player.uid && !today.respect);
  today.respect = 1;
  courtOf(server).respects++;
  graceOf(server, player.uid).respects++;
  context.pushAfter('ProtoMinister_MinisterGetWorshipReq', worshipRecord(context));
  changePlayer(server, server.playerByUid(king)!, (kingContext) =>
    kingContext.push('ProtoCityPos_CityPosKingGiftReq', fullGiftMessage(server, kingContext.player)),
  );
}

const LONGEST_MESSAGE = 20;

/** Sends a player's short message to the king. Only players with a post may write to him, once a day. */
function writeToKing(context: Context, message: string): void {
  const { server, player, now } = context;
  // What the player has sent to the king and received from him, with his latest message.
  const dealings = graceOf(server, player.uid);
  const { begTime: lastMessageMs } = dealings;
  const hasWrittenToday = gameDay(lastMessageMs / 1000) === gameDay(now);
  need(hasPost(server, player) && !hasWrittenToday);
  const text = [...cleanName(message)].slice(0, LONGEST_MESSAGE).join('');
  Object.assign(dealings, { begTime: Math.floor(now * 1000), text });
  // The king and all other players receive the message at once.
  sendGraceToOthers(context, player.uid);
}

const FAVOURED_TEXT = 1106098;

/**
 * The king promotes a player who holds a post to the next rank. The king can do this a few times a day, but only once a
 * day for the same player, who can receive only a limited number of favours.
 */
function grantFavour(context: Context, uid: number): void {
  const { server } = context;
  const favoured = server.playerByUid(uid);
  need(favoured && postOf(server, uid) !== KING && hasPost(server, favoured));
  countFavour(context, favoured);
  changePlayer(server, favoured, (favouredContext) => {
    promote(favouredContext);
    favouredContext.push('ProtoCityPos_CityPosCommonReq', {
      type: OfficeAction.RISE,
      index: officeOf(favoured).rank,
    });
  });
  const rank = String(row('CITYOFFICERLEVEL', officeOf(favoured).rank)?.name);
  publishLogLine(
    server,
    addLogLine(server, FAVOURED_TEXT, profileOf(favoured).name, legionName(server, favoured), rank),
  );
  // All other players see that this one has received a favour.
  sendGraceToOthers(context, uid);
}

/**
 * Counts a favour, by which the king promotes a player, for both of them. Refuses it if one of their limits is reached,
 * or if the player already has the highest rank.
 */
function countFavour({ server, now }: Context, favoured: Player): void {
  const today = gameDay(now);
  const received = graceOf(server, favoured.uid);
  const canBePromoted = !!nextRank(officeOf(favoured).rank);
  const hadNoneToday = received.day < today;
  need(canBePromoted && hadNoneToday && received.favours < numberSetting(Setting.MOST_FAVOURS));
  const grantedToday = favoursToday(server);
  need(grantedToday < numberSetting(Setting.FAVOURS_A_DAY));
  courtOf(server).favours = { day: today, count: grantedToday + 1 };
  Object.assign(received, { day: today, favours: received.favours + 1 });
}

function favoursToday(server: GameServer): number {
  const { favours } = readCourt(server);
  return favours && favours.day >= gameDay(server.now) ? favours.count : 0;
}

/** Whether the player holds a post at the court or in a city. */
const hasPost = (server: GameServer, player: Player) => postOf(server, player.uid) > 0 || !!officeOf(player).seat;

// Messages about them

function sendGraceToOthers({ server, player }: Context, uid: number): void {
  const message = giftMessage(server, GiftAction.CHANGE, [uid]);
  server.pushTo(connectionsExcept(server, player), 'ProtoCityPos_CityPosKingGiftReq', message);
}

const fullGiftMessage = (server: GameServer, reader: Player) =>
  giftMessage(server, GiftAction.ASK, uidsKnownTo(reader, server));

/** A message with the number of all respects and of today's favours, and the `Grace` records of the given players. */
const giftMessage = (server: GameServer, type: GiftAction, uids: readonly number[]) => ({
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

on('ProtoMinister_MinisterGetWorshipReq', (_request, context) => worshipRecord(context));

const worshipRecord = ({ server, player, now }: Context) => ({
  flag: !!dailyCountsOf(player, now).respect,
  times: courtOf(server).respects,
  jobDesc: courtOf(server).log,
  respType: 0,
});
