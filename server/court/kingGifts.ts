import { favoursToday, fullGiftMessage, giftMessage, sendGraceToOthers } from './graceMessages';
import { KingGift } from '../../src/court/giftRules';
import { cleanName } from '../../src/core/cleanName';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { KING } from '../../src/court/powerRules';
import { OfficeAction } from '../../src/worldmap/seatRules';
import type { Context } from '../core/Context';
import { courtOf, graceOf, legionName, addLogLine, postOf } from './court';
import { dailyCountsOf, gameDay } from '../core/daily';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { existingPlayer, type Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { nextRank, officeOf } from '../cities/seats';
import { numberSetting, row } from '../core/tables';
import { promote } from '../cities/promotion';
import { publishLogLine } from './courtNews';

// Players pay their respect to the king and write to him, and he promotes some of them (a favour). The `Grace` record
// of a player counts his respects and favours, and has his latest message to the king. `graceMessages` has what clients
// receive.

on('ProtoCityPos_CityPosKingGiftReq', ({ type, pms }, context) => {
  const { server, player } = context;
  const king = courtOf(server).posts[KING]?.uid;
  if (type === KingGift.ALL) return fullGiftMessage(server, player);
  need(king && isOpen(player, FunctionManageIdx.PALACE_VISIT));
  if (type === KingGift.RESPECT) {
    payRespect(context, king);
    return giftMessage(server, type, [player.uid]);
  }
  if (type === KingGift.MESSAGE) {
    writeToKing(context, pms);
    return giftMessage(server, type, [player.uid]);
  }
  need(type === KingGift.FAVOUR && king === player.uid);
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
  changePlayer(server, existingPlayer(server, king), (kingContext) =>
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

/** Whether the player holds a post at the court or in a city. */
const hasPost = (server: GameServer, player: Player) => postOf(server, player.uid) > 0 || !!officeOf(player).seat;

on('ProtoMinister_MinisterGetWorshipReq', (_request, context) => worshipRecord(context));

const worshipRecord = ({ server, player, now }: Context) => ({
  flag: !!dailyCountsOf(player, now).respect,
  times: courtOf(server).respects,
  jobDesc: courtOf(server).log,
  respType: 0,
});
