import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { landsOf, researchOf } from '../home/city';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { portraitOf } from '../player/frames';
import type { GameServer } from '../core/GameServer';
import { handlerOf, on, onAnswered } from '../core/handlers';
import { type Legion, legionOf, needLegion, ofLegion } from './legions';
import { onGreeting } from './legionMessages';
import { countDeed, Deed } from '../tasks/deeds';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { give, ITEM, parseRewards } from '../player/rewards';
import { setting } from '../core/tables';
import { existingPlayer } from '../core/Player';
import { countLevelMission } from './legionLevel';

// Members help each other to finish buildings and research sooner. When a member begins such work, `askForHelp` adds a
// request to the legion's list. Each other member can help once with it, and earns merit.

/** A member's request to help with a building or with research. */
interface Request {
  id: number;
  player: number;
  /** Number of the building's plot; 0 for research. */
  land: number;
  /** Id of the building; 0 for research. */
  build: number;
  /** Id of the research; 0 for a building. */
  tech: number;
  level: number;
  /** When the work ends, in server seconds. */
  until: number;
  helpers: number[];
}

const requestsOf = (server: GameServer, { uid }: Legion) =>
  ofLegion(server, uid, 'help', () => ({ next: 1, all: [] as Request[] }));

const MOST_HELPERS = 10;

/** Requests for unfinished work that more members can still help with. */
export const openRequests = (server: GameServer, legion: Legion): Request[] =>
  requestsOf(server, legion).all.filter(
    ({ until, helpers, player }) => until > server.now && helpers.length < MOST_HELPERS && legion.members[player],
  );

// Asking for help

onAnswered('ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq', ({ server, player }, { manorId: land }) => {
  const legion = legionOf({ server, player });
  const { build, level, end: until } = landsOf(player)[land];
  if (legion && until) askForHelp(server, legion, { player: player.uid, land, build, tech: 0, level, until });
});

onAnswered('ProtoManor_ManorTechUpgradeReq', ({ server, player }, { techId: tech }) => {
  const legion = legionOf({ server, player });
  const { level, end: until } = researchOf(player)[tech];
  if (legion && until) askForHelp(server, legion, { player: player.uid, land: 0, build: 0, tech, level, until });
});

/** Lets the other members help with new work. Requests that are no longer open are removed. */
export function askForHelp(server: GameServer, legion: Legion, work: Omit<Request, 'id' | 'helpers'>): void {
  const requests = requestsOf(server, legion);
  requests.all = [...openRequests(server, legion), { ...work, id: requests.next++, helpers: [] }];
}

// Helping

const MERIT_PER_HELP = 10;

/** Helps with the requests `helpId`. The player earns merit for it, up to a daily limit. */
on('ProtoFaction_FactionHelpReq', ({ helpId }, context) => {
  const { server, player, now } = context;
  const legion = needLegion(context);
  need(helpId.length);
  const requests = requestsToHelp(context, legion).filter(({ id }) => helpId.includes(id));
  for (const request of requests) helpMember(server, legion, request, player.uid);
  if (requests.length) countDeed(context, Deed.HELPED_MEMBER, requests.length);
  const today = dailyCountsOf(player, now);
  const earnedToday = today.legionHelp ?? 0;
  const [{ count: mostMeritToday }] = parseRewards(setting(Setting.HELP_MERIT));
  const merit = Math.min(requests.length * MERIT_PER_HELP, mostMeritToday - earnedToday);
  today.legionHelp = earnedToday + merit;
  if (merit) give(context, `${ITEM}:${GameDataConfig.RESOURCE_ID_JUN_GONG}:${merit}`);
  // The reply repeats all ids, also those of finished requests, because the client still shows these.
  return { exploit: today.legionHelp, helpId };
});

/** Seconds by which each helper shortens the work. */
const HELP_SECONDS = 120;
/** Kind of level mission that counts how often members help each other. */
export const HELP_MISSION = 1020;

/** Shortens the building or research of another member and notifies him. `helper` is the uid of the helping player. */
export function helpMember(server: GameServer, legion: Legion, request: Request, helper: number): void {
  const { player: uid, land, build, tech, level } = request;
  request.helpers.push(helper);
  // The request ends with the work, so both are shortened.
  request.until -= HELP_SECONDS;
  countLevelMission(server, legion, HELP_MISSION);

  const member = existingPlayer(server, uid);
  const isBuilding = !!land;
  const work = isBuilding ? landsOf(member)[land] : researchOf(member)[tech];
  // The next level may have begun meanwhile: that one gets no help.
  const isStillRunning = work?.end && work.level === level;
  if (!isStillRunning) return;
  changePlayer(server, member, (context) => {
    work.end = Math.max(Math.floor(server.now), work.end - HELP_SECONDS);
    // The member receives the new state of his work, as the reply of the request for it.
    const name = isBuilding ? 'ProtoManor_ManorGetOneBuildInfoReq' : 'ProtoManor_ManorGetOneTechInfoReq';
    context.push(name, handlerOf(name)!({ manorId: land, techId: tech } as never, context) as never);
    context.push('ProtoFaction_FactionHelpTipReq', {
      playerName: profileOf(existingPlayer(server, helper)).name,
      buildId: build,
      techId: tech,
      buildLv: level,
      time: HELP_SECONDS,
    });
  });
}

/** Requests of other members with which the player has not helped yet. */
const requestsToHelp = ({ server, player }: Context, legion: Legion) =>
  openRequests(server, legion).filter(
    (request) => request.player !== player.uid && !request.helpers.includes(player.uid),
  );

// The requests for clients

on('ProtoFaction_FactionGetHelpInfoReq', (_request, context) => helpInfo(context, needLegion(context)));

// Sends members the list of requests at login, and again when other members have changed it.
onGreeting(
  (context, legion) => context.push('ProtoFaction_FactionGetHelpInfoReq', helpInfo(context, legion)),
  (context, legion) =>
    requestsToHelp(context, legion)
      .map(({ id }) => id)
      .join(),
);

/** The requests that the player can help with, and the merit that he has earned by helping today. */
function helpInfo(context: Context, legion: Legion) {
  const { server, player, now } = context;
  return {
    exploit: dailyCountsOf(player, now).legionHelp ?? 0,
    infos: requestsToHelp(context, legion).flatMap(({ id, player: uid, build, tech, level }) => {
      const member = server.playerByUid(uid);
      if (!member) return [];
      return {
        helpId: id,
        playerName: profileOf(member).name,
        titleStr: portraitOf(member, now),
        buildId: build,
        techId: tech,
        buildLv: level,
        reduceTime: HELP_SECONDS,
      };
    }),
  };
}
