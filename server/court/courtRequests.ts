import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import { cleanName } from '../../src/core/cleanName';
import { MINUTE } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { KING } from '../../src/court/powerRules';
import { OfficeAction } from '../../src/worldmap/seatRules';
import { attributesOf, POWER } from '../player/attributes';
import { addSharedSource, onBonus, onLordUnit } from '../player/bonuses';
import type { Context } from '../core/Context';
import { courtOf, type Grace, graceOf, legionName, readCourt, addLogLine, postOf, postRecord, titleOf } from './court';
import { crownKing } from './coronation';
import { dailyCountsOf, gameDay } from '../core/daily';
import { lastThroneRound } from '../field/warState';
import { isOpen } from '../player/functions';
import { isUnseen } from '../core/freshChange';
import type { GameServer } from '../core/GameServer';
import { on, onRequest, onLogin } from '../core/handlers';
import { legionByUid } from '../legion/legions';
import { isComputerPlayer } from '../core/uids';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { LOWEST_RANK, nextRank, officeOf, seatsOf } from '../cities/seats';
import { everySecond } from '../core/seconds';
import { numberSetting, row, table } from '../core/tables';
import { sendLegionInfoToAll } from '../legion/legionList';
import { promote } from '../cities/seatRequests';
import { translate } from '../core/translation';

// The king and the posts at his court. Every minute, and after a war for the throne, `updateKing` crowns a new king if
// the ruling legion or its leader has changed. The king and other holders of posts appoint players, who get bonuses.
// Players can pay their respect to the king and write to him, and he promotes some of them. `courtPowers` has the
// powers of the posts.

const APPOINTED_TEXT = 601749;
const FAVOURED_TEXT = 1106098;
const HELD_BY_OTHERS_TEXT = 601745;
const LONGEST_MESSAGE = 20;
const ROYAL_DECREE = 7000011;

export const postIds = () => [...table('MINISTER').values()].map(({ id }) => id);
const allPostsRecord = (server: GameServer) => ({
  ministers: Object.fromEntries(postIds().map((id) => [id, postRecord(server, id)])),
});

const connectionsExcept = (server: GameServer, player: Player) =>
  [...server.everyone].filter((line) => line.player && line.player !== player);

/** Sends a new line of the log to all players. */
function publishLogLine(server: GameServer, line: string): void {
  server.pushToAll('ProtoMinister_MinisterGetWorshipReq', { respType: 1, jobDesc: [line] });
}

function notifyFormerHolder(server: GameServer, uid: number, post: number, why: string): void {
  if (isComputerPlayer(uid)) return;
  sendMail(server, server.playerByUid(uid)!, {
    kind: MailKind.SYSTEM,
    title: translate('Your post at the court'),
    text: translate('You are no longer {s1}, my lord. {s2}', titleOf(post), why),
    sender: translate('The Court'),
  });
}

/**
 * Crowns a new king if the ruling legion or its leader has changed. Notifies all players, and those who lose their
 * posts at the court.
 */
function updateKing(server: GameServer, winner?: number): void {
  const holdersBefore = Object.entries(readCourt(server).posts).map(([post, { uid }]) => [Number(post), uid] as const);
  if (!crownKing(server, winner)) return;
  const king = nameOf(server, courtOf(server).posts[KING].uid);
  for (const [post, uid] of holdersBefore) {
    const hasLostPost = uid && !postOf(server, uid);
    if (hasLostPost) notifyFormerHolder(server, uid, post, translate('{s1} rules now.', king));
  }
  sendLegionInfoToAll(server);
  server.pushToAll('ProtoMinister_MinisterGetInfoReq', allPostsRecord(server));
  publishLogLine(server, courtOf(server).log.at(-1)!);
}

everySecond((server) => {
  const winner = lastThroneRound(server)?.ranks[0];
  const isDecided = !!winner && winner !== readCourt(server).legion;
  if (Math.floor(server.now) % MINUTE && !isDecided) return;
  updateKing(server, winner);
  const { isActive, posts: held } = readCourt(server);
  // A computer player who is king puts the powers in force at once, so that players need not wait for him.
  if (!isActive && isComputerPlayer(held[KING]?.uid ?? 0)) courtOf(server).isActive = true;
});

on('ProtoMinister_MinisterGetInfoReq', (_request, { server }) => allPostsRecord(server));

on('ProtoMinister_MinisterGetHistoryReq', (_request, { server }) => ({
  his: courtOf(server).kings.map(({ uid, legion, time }) => ({
    playerUid: uid,
    name: nameOf(server, uid),
    facName: legionByUid(server, legion)?.tag ?? '',
    facId: legion,
    icon: String(personOf(server, uid)?.icon ?? 1001),
    time: Math.floor(time),
  })),
}));

const personOf = (server: GameServer, uid: number) => {
  const player = server.playerByUid(uid);
  return player && profileOf(player);
};
const nameOf = (server: GameServer, uid: number) => personOf(server, uid)?.name ?? '';

// Appointments to posts

on('ProtoMinister_MinisterSetReq', ({ id, playerUid }, context) => {
  const { server, player, now } = context;
  const courtPosts = courtOf(server).posts;
  const uid = Number(playerUid);
  const target = uid ? server.playerByUid(uid) : null;
  const power = splitList(row('MINISTER', postOf(server, player.uid))?.power).map(Number);
  const post = (courtPosts[id] ??= { uid: 0, at: 0 });

  need(id !== KING && power.includes(id) && (uid ? target && uid !== courtPosts[KING].uid : post.uid));
  need(!isUnseen(post, context), Text.POST_CHANGED);
  need(!uid || now >= post.at + numberSetting(Setting.POST_LOCKED), Text.POST_CHANGED);
  const before = uid && postOf(server, uid);
  need(!before || power.includes(before), HELD_BY_OTHERS_TEXT);
  need(!before || !isUnseen(courtPosts[before], context), Text.POST_CHANGED);

  const change = { at: now, by: player.uid };
  if (before) Object.assign(courtPosts[before], { uid: 0, ...change });
  if (post.uid) notifyFormerHolder(server, post.uid, id, translate('{s1} has decided so.', profileOf(player).name));
  Object.assign(post, { uid, ...change });
  const changed = new Set([id, ...(before ? [before] : [])]);

  server.pushTo(connectionsExcept(server, player), 'ProtoMinister_MinisterGetInfoReq', allPostsRecord(server));
  if (target)
    publishLogLine(
      server,
      addLogLine(server, APPOINTED_TEXT, legionName(server, target), profileOf(target).name, titleOf(id), id),
    );
  return { ministerInfo: [...changed].map((one) => postRecord(server, one)) };
});

/** The portrait frame that belongs to the player's post. It names the bonuses of the post. */
const frameOfPost = (player: Player) =>
  row('HEAD_FRAME', row('ITEM', row('MINISTER', postHeldBy(player))?.item ?? 0)?.data ?? 0);

onBonus(
  'heroes',
  addSharedSource((player) => frameOfPost(player)?.prop ?? ''),
);
onBonus('city', (player) => frameOfPost(player)?.props ?? '');

/** In battle, the royal decree supports the king's own teams. */
onLordUnit(BattleConfig.UNIT_TYPE_KING, (player) =>
  postHeldBy(player) === KING ? { idStr: String(KING), skills: { [ROYAL_DECREE]: 1 } } : null,
);

/** The server on which each player is logged in. Rules for bonuses receive only the player, but need the court too. */
export const serverOfPlayer = new WeakMap<Player, { server: GameServer }>();
const postHeldBy = (player: Player) => {
  const login = serverOfPlayer.get(player);
  return login ? postOf(login.server, player.uid) : 0;
};
// Set before the login computes the player's power, since that includes the bonuses of the court.
onRequest('ProtoPlayer_PlayerLoginReq', ({ player, server }) => void serverOfPlayer.set(player, { server }));
onLogin((context) => {
  const { server } = context;
  if (!courtOf(server).legion) updateKing(server);
  context.pushAfter('ProtoMinister_MinisterGetInfoReq', allPostsRecord(server));
});

// Players' respects and messages to the king, and his favours

const worshipRecord = ({ server, player, now }: Context) => ({
  flag: !!dailyCountsOf(player, now).respect,
  times: courtOf(server).respects,
  jobDesc: courtOf(server).log,
  respType: 0,
});

on('ProtoMinister_MinisterGetWorshipReq', (_request, context) => worshipRecord(context));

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

const graceRecords = (server: GameServer, uids: readonly number[]) =>
  JSON.stringify(Object.fromEntries(uids.map((uid) => [uid, graceRecord(server, uid, graceOf(server, uid))])));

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

/** Whether the player holds a post at the court or in a city. */
const hasPost = (server: GameServer, player: Player) => postOf(server, player.uid) > 0 || !!officeOf(player).seat;

function favoursToday(server: GameServer): number {
  const { favours } = readCourt(server);
  return favours && favours.day >= gameDay(server.now) ? favours.count : 0;
}

enum GiftAction {
  ASK,
  RESPECT,
  FAVOUR,
  MESSAGE,
  CHANGE,
}

/** A message with the number of all respects and of today's favours, and the `Grace` records of the given players. */
const giftMessage = (server: GameServer, type: GiftAction, uids: readonly number[]) => ({
  type,
  respectTimes: courtOf(server).respects,
  graceTimes: favoursToday(server),
  infos: graceRecords(server, uids),
});

function sendGraceToOthers({ server, player }: Context, uid: number): void {
  const message = giftMessage(server, GiftAction.CHANGE, [uid]);
  server.pushTo(connectionsExcept(server, player), 'ProtoCityPos_CityPosKingGiftReq', message);
}

const fullGiftMessage = (server: GameServer, reader: Player) =>
  giftMessage(server, GiftAction.ASK, uidsKnownTo(reader, server));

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

/** Sends a player's short message to the king. Only players with a post may write to him, once a day. */
function writeToKing(context: Context, message: string): void {
  const { server, player, now } = context;
  // What the player has sent to the king and received from him, with his latest message.
  const dealings = graceOf(server, player.uid);
  const { begTime: lastWrittenAt } = dealings;
  const hasWrittenToday = gameDay(lastWrittenAt / 1000) === gameDay(now);
  need(hasPost(server, player) && !hasWrittenToday);
  const text = [...cleanName(message)].slice(0, LONGEST_MESSAGE).join('');
  Object.assign(dealings, { begTime: Math.floor(now * 1000), text });
  sendGraceToOthers(context, player.uid);
}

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
