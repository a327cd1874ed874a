import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { firstPower } from '../../src/court/powerRules';
import { addSharedSource, onBonus } from '../player/bonuses';
import type { Context } from '../core/Context';
import { courtOf, readCourt } from './court';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { leaderOf, legionByUid } from '../legion/legions';
import type { Player } from '../core/Player';
import { renewWhenChanged } from '../core/renewals';
import { need } from '../core/Refusal';
import { pay } from '../player/rewards';
import { POWER_RANKING } from '../core/Standings';
import { row } from '../core/tables';
import { sendHeroProps } from '../heroes/heroUpdates';
import { rankingPage } from '../social/rankings';
import { onStrengths } from '../player/strengths';
import { serverOfPlayer } from './courtRequests';
import { postIds } from './courtNews';

// Powers of the posts at the court. Each player raises a power of his own for every post; the powers of the posts'
// holders strengthen all players, as soon as the leader of the king's legion has put them in force.

const CANDIDATES = 30;

const powerRows = (player: Player) => player.slice('courtPowers', () => ({ rows: {} as Record<string, number> })).rows;
const levelOf = (player: Player | null, post: number) => (player && powerRows(player)[post]) || firstPower(post);

/**
 * The power levels of all posts: the player's own ones, and those of the posts' holders. `raisedPost` is the post whose
 * power the player has just raised.
 */
function powerReply({ server, player }: Context, raisedPost = 0) {
  const court = courtOf(server);
  const holdersLevels = postIds().flatMap((post): [number, number][] => {
    const holderUid = court.posts[post]?.uid;
    return holderUid ? [[post, levelOf(server.playerByUid(holderUid), post)]] : [];
  });
  return {
    ministerPowers: Object.fromEntries(postIds().map((post) => [post, levelOf(player, post)])),
    // Levels with which the holders strengthen all players (`ministers`), and those with which they strengthen only
    // themselves (`others`). Both are the same.
    ministers: Object.fromEntries(holdersLevels),
    others: Object.fromEntries(holdersLevels),
    item: raisedPost,
    isActivate: Number(court.isActive),
  };
}

/**
 * A text that changes whenever the reply with the powers changes: whether the powers are in force, and the power level
 * of each post's holder.
 */
function powersInForce({ server }: Context): string {
  const { isActive, posts: held } = readCourt(server);
  const levels = Object.entries(held).map(([id, { uid }]) => uid && levelOf(server.playerByUid(uid), Number(id)));
  return [isActive, ...levels].join();
}

renewWhenChanged('ProtoMinister_MinisterPowerUpgradeReq', powersInForce);
on('ProtoMinister_MinisterPowerUpgradeReq', ({ item }, context) => {
  if (!item) return powerReply(context);
  const next = row('MINISTERPOWER', levelOf(context.player, item) + 1);
  need(next && next.item === item && courtOf(context.server).isActive);
  need(isOpen(context.player, FunctionManageIdx.PALACE_MINISTER_INFORATION));
  pay(context, next.cost);
  powerRows(context.player)[item] = next.id;
  sendHeroProps(context, Object.values(heroesOf(context.player)));
  return powerReply(context, item);
});

/** Any player can be appointed to a post. The list includes the level of each player's power for that post. */
function candidates(context: Context, post: number, named = '') {
  const rank = rankingPage(context, POWER_RANKING, CANDIDATES, named);
  for (const place of rank.templateRank ?? [])
    place.addData = String(levelOf(context.server.playerByUid(Number(place.playerUid)), post));
  return { rank };
}

on('ProtoActivity_ActivityMinisterRankReq', ({ id }, context) => candidates(context, id));
on('ProtoActivity_ActivitySearchMinisterRankReq', ({ id, name }, context) => candidates(context, id, name));

/** The leader of the king's legion puts the powers in force for all players. */
on('ProtoMinister_MinisterPowerActivateReq', (_request, { server, player }) => {
  const court = courtOf(server);
  const legion = legionByUid(server, court.legion);
  need(legion && leaderOf(legion) === player.uid && !court.isActive);
  court.isActive = true;
  return { isActivate: 1 };
});

/**
 * Attribute bonuses that the powers give to a player: for his own levels, for those of the holders of the posts, and an
 * additional one for the post that he holds.
 */
function powerProps(server: GameServer, player: Player): string[] {
  if (!courtOf(server).isActive) return [];
  return postIds().flatMap((id) => {
    const uid = courtOf(server).posts[id]?.uid;
    const holder = uid ? row('MINISTERPOWER', levelOf(server.playerByUid(uid), id)) : undefined;
    const ownPower = row('MINISTERPOWER', levelOf(player, id));
    return [ownPower?.prop1, holder?.prop2, uid === player.uid && holder?.prop3].filter(Boolean).map(String);
  });
}

onBonus(
  'heroes',
  addSharedSource((player) => {
    const server = serverOfPlayer.get(player)?.server;
    return server ? powerProps(server, player).join(',') : '';
  }),
);

onStrengths((player, server) => ({
  ministerPower: {
    minister: Object.fromEntries(postIds().map((id) => [id, levelOf(player, id)])),
    prop: powerProps(server, player),
  },
}));
