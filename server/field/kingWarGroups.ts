import { GAME_DAY_START, midnight } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import type { Context } from '../core/Context';
import { KING_WAR } from './land';
import './warriors';
import { throneOf } from './throne';
import { contestants, nextThroneWar } from './warSchedule';
import { contestOf, lastThroneRound, mapIndex, warOf } from './warState';
import { OWN_REALM, REALMS } from './realms';
import { rulerOf } from './rulers';
import { isSeasonOn } from '../core/season';
import { RIVALS } from '../core/rivals';
import { Contest, FINAL_STAGE } from '../core/warCalendar';
import type { GameServer } from '../core/GameServer';
import { on, onLogin } from '../core/handlers';
import { need } from '../core/Refusal';
import { renewWhenChanged } from '../core/renewals';
import { everySecond } from '../core/seconds';

// Who fights in the king war, for clients: legions in two groups, or servers in a season. Clients request the groups,
// and receive them again when they have changed (`renewWhenChanged`).
//
// Messages have the same fields for both: `factionUid` is the uid of a legion or the id of a server.

// Fighters on the server's own maps: legions, or the servers of a season

/** The groups of the king war: legions, or servers in a season. The war of four servers has a request of its own. */
function groupsOnOwnMaps(server: GameServer) {
  const servers = serversOf(server, Contest.SERVERS);
  const groupOfServers = servers.length ? [{ groupInfo: servers }] : [];
  const groups = isSeasonOn(server) ? groupOfServers : legionsOf(server);
  return { factions: Object.fromEntries(groups.map((group, i) => [i + 1, group])) };
}

on('ProtoFactionKing_FactionKingGetFactionsInfoReq', (_request, { server }) => groupsOnOwnMaps(server));

renewWhenChanged('ProtoFactionKing_FactionKingGetFactionsInfoReq', textOf(groupsOnOwnMaps));

/** The legions that fight for the throne, by group. */
function legionsOf(server: GameServer) {
  const { groups, stage, ranks } = throneOf(server);
  return groups.map((group, i) => ({
    groupInfo: group.map(({ uid, power, cities }, place) => ({
      factionUid: uid,
      baseRank: place + 1,
      basePower: power,
      baseCity: cities,
      groupId: i + 1,
      stage,
      serverId: OWN_REALM,
      // 0 until the war for the throne is decided.
      lastRank: ranks.indexOf(uid) + 1,
    })),
  }));
}

// The war of four servers

/** The servers in the war of four servers. Clients receive them from the morning of the war's day on. */
function groupOfFour(server: GameServer) {
  const groupInfo = serversOf(server, Contest.FOUR_SERVERS);
  const morning = midnight(server.now) + GAME_DAY_START;
  return groupInfo.length && server.now >= morning
    ? { factions: { [ONLY_GROUP]: { groupInfo } }, activityStartTime: morning * 1000 }
    : {};
}

on('ProtoCrossFactionKing_CrossFactionKingGetFactionsInfoReq', (_request, { server }) => groupOfFour(server));

renewWhenChanged('ProtoCrossFactionKing_CrossFactionKingGetFactionsInfoReq', textOf(groupOfFour));

/** The server that has a start area, and its ruler. */
on('ProtoCrossFactionKing_CrossFactionKingGetStartAreaDetailInfoReq', ({ areaId }, { server }) => {
  const side = warOf(server).sides.find(({ area }) => area === areaId);
  need(side && contestOf(server) !== Contest.LEGIONS, Text.NO_TARGET);
  // In a war between servers, `legion` is the id of the server.
  const { legion: serverId } = side;
  return {
    factionKingAreaIndex: mapIndex(server, KING_WAR),
    areaId,
    serverId,
    factionName: RIVALS[serverId].name,
    ...rulerOf(server, serverId),
    factionUid: serverId,
  };
});

// Servers in a war

/** Number of the group in which all servers of a war fight. Only legions are divided into two groups. */
const ONLY_GROUP = 1;

/** The servers in the war that clients show. Empty if that is a war of another kind. */
function serversOf(server: GameServer, wanted: Contest.SERVERS | Contest.FOUR_SERVERS) {
  const { contest, servers } = shownWar(server);
  if (contest !== wanted) return [];
  const isOfFour = wanted === Contest.FOUR_SERVERS;
  // Clients compute the day of the war from its stage. The war of four servers is fought on the first day.
  const stage = isOfFour ? 1 : FINAL_STAGE;
  return servers.map(({ serverId, area, lastRank }, i) => ({
    factionUid: serverId,
    baseRank: i + 1,
    groupId: ONLY_GROUP,
    stage,
    // Clients sort the servers by their power.
    basePower: Math.floor(USUAL_POWER * (RIVALS[serverId]?.strength ?? 1)),
    serverId,
    ...(isOfFour && { areaId: area }),
    lastRank,
  }));
}

/** Power of a server with the usual strength. */
const USUAL_POWER = 1000;

/** Seconds for which clients show the result of a war between servers. */
const SECONDS_OF_RESULT = 10_800;
/** Id of the first server's start area in the war of four servers. Those of the other servers follow. */
const FIRST_AREA_OF_FOUR = 1201;
/** `lastRank` of a server while the war is not decided. */
const UNDECIDED = 0;

/**
 * The war between servers that clients show: the last one for three hours, or until the next war opens; otherwise the
 * current or next one.
 */
function shownWar(server: GameServer) {
  const { rounds, start } = warOf(server);
  const lastWar = rounds.at(-1);
  const isResultShown = !!lastWar?.start && server.now - lastWar.start < SECONDS_OF_RESULT && lastWar.start >= start;
  if (isResultShown) {
    const servers = lastWar.ranks.map((serverId, i) => {
      const area = FIRST_AREA_OF_FOUR + REALMS.indexOf(serverId);
      return { serverId, area, lastRank: i + 1 };
    });
    return { contest: lastWar.contest, servers };
  }
  const { contest, sides } = contestants(server);
  const servers = sides.map(({ legion: serverId, area }) => ({ serverId, area, lastRank: UNDECIDED }));
  return { contest, servers };
}

// Result of the last war for the throne

/**
 * Result of the last war for the throne. Clients do not request it: the server sends it at the login and after each
 * war.
 */
function history(server: GameServer) {
  const ranks = lastThroneRound(server)?.ranks ?? [];
  return {
    nextTime: nextThroneWar(server),
    groupInfo: ranks.map((legion, i) => ({ factionUid: legion, lastRank: i + 1 })),
  };
}

const sendHistory = (context: Context) =>
  context.pushAfter('ProtoFactionKing_FactionKingHistoryInfoReq', history(context.server));

onLogin(sendHistory);

renewWhenChanged(sendHistory, textOf(history));

// Finding out what has changed

/** Replies that are the same for all players. So it is enough to compare them once a second for all together. */
const SHARED_REPLIES = [groupsOnOwnMaps, groupOfFour, history];
type SharedReply = (typeof SHARED_REPLIES)[number];

/** The current text of each reply, as JSON. */
const sharedTexts = new WeakMap<GameServer, Map<SharedReply, string>>();

everySecond((server) => {
  sharedTexts.set(server, new Map(SHARED_REPLIES.map((reply) => [reply, JSON.stringify(reply(server))])));
});

/** Returns the function with which `renewWhenChanged` finds out whether this reply has changed. */
function textOf(reply: SharedReply) {
  return ({ server }: Context) => sharedTexts.get(server)?.get(reply);
}
