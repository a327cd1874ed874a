import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import { MINUTE } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { KING } from '../../src/court/powerRules';
import { addSharedSource, onBonus, onLordUnit } from '../player/bonuses';
import { courtOf, legionName, readCourt, addLogLine, postOf, postRecord, titleOf } from './court';
import { crownKing } from './coronation';
import { lastThroneRound } from '../field/warState';
import { isUnseen } from '../core/freshChange';
import type { GameServer } from '../core/GameServer';
import { on, onRequest, onLogin } from '../core/handlers';
import { legionByUid } from '../legion/legions';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { everySecond } from '../core/seconds';
import { numberSetting, row } from '../core/tables';
import { sendLegionInfoToAll } from '../legion/legionList';
import { translate } from '../core/translation';
import { allPostsRecord, connectionsExcept, publishLogLine, notifyFormerHolder, personOf, nameOf } from './courtNews';
import './kingGifts';

// The king and the posts at his court. Every minute, and after a war for the throne, `updateKing` crowns a new king if
// the ruling legion or its leader has changed. The king and other holders of posts appoint players, who get bonuses.
// `courtPowers` has the powers of the posts, and `kingGifts` what passes between the king and his people.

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

// Appointments to posts

const APPOINTED_TEXT = 601749;
const HELD_BY_OTHERS_TEXT = 601745;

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

const ROYAL_DECREE = 7000011;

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
