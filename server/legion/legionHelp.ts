import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { landsOf, researchOf } from '../home/city';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { portraitOf } from '../player/frames';
import type { GameServer } from '../core/GameServer';
import { handlerOf, on, onAnswered } from '../core/handlers';
import { type Legion, legionOf, needLegion, ofLegion, onGreeting } from './legions';
import { countDeed, Deed } from '../tasks/deeds';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { give, ITEM, parseRewards } from '../player/rewards';
import { setting } from '../core/tables';
import { countLevelMission } from './legionLevel';

const MERIT_PER_HELP = 10;
/** Seconds by which each helper shortens the work. */
const HELP_SECONDS = 120;
const MOST_HELPERS = 10;
/** Kind of level mission that counts how often members help each other. */
export const HELP_MISSION = 1020;

interface Request {
  id: number;
  player: number;
  /** Number of the building's plot; 0 for research. */
  land: number;
  build: number;
  tech: number;
  level: number;
  until: number;
  helpers: number[];
}

const requestsOf = (server: GameServer, { uid }: Legion) =>
  ofLegion(server, uid, 'help', () => ({ next: 1, all: [] as Request[] }));

/** Requests for unfinished work that more members can still help with. */
export const openRequests = (server: GameServer, legion: Legion): Request[] =>
  requestsOf(server, legion).all.filter(
    ({ until, helpers, player }) => until > server.now && helpers.length < MOST_HELPERS && legion.members[player],
  );

const requestsToHelp = ({ server, player }: Context, legion: Legion) =>
  openRequests(server, legion).filter((one) => one.player !== player.uid && !one.helpers.includes(player.uid));

function helpInfo(context: Context, legion: Legion) {
  const { server, player, now } = context;
  return {
    exploit: dailyCountsOf(player, now).legionHelp ?? 0,
    infos: requestsToHelp(context, legion).flatMap(({ id, player: uid, build, tech, level }) => {
      const other = server.playerByUid(uid);
      if (!other) return [];
      const { name } = profileOf(other);
      return {
        helpId: id,
        playerName: name,
        titleStr: portraitOf(other, now),
        buildId: build,
        techId: tech,
        buildLv: level,
        reduceTime: HELP_SECONDS,
      };
    }),
  };
}

on('ProtoFaction_FactionGetHelpInfoReq', (_request, context) => helpInfo(context, needLegion(context)));
// Sends members the list of requests at login, and again when other members have changed it.
onGreeting(
  (context, legion) => context.push('ProtoFaction_FactionGetHelpInfoReq', helpInfo(context, legion)),
  (context, legion) =>
    requestsToHelp(context, legion)
      .map(({ id }) => id)
      .join(),
);

export function askForHelp(server: GameServer, legion: Legion, work: Omit<Request, 'id' | 'helpers'>): void {
  const requests = requestsOf(server, legion);
  requests.all = [...openRequests(server, legion), { ...work, id: requests.next++, helpers: [] }];
}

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

/** Shortens another member's work and notifies him. */
export function helpMember(server: GameServer, legion: Legion, request: Request, helper: number): void {
  const { player: uid, land, build, tech, level } = request;
  request.helpers.push(helper);
  request.until -= HELP_SECONDS;
  countLevelMission(server, legion, HELP_MISSION);
  const other = server.playerByUid(uid)!;
  const work = land ? landsOf(other)[land] : researchOf(other)[tech];
  // The work may be finished and the next level begun: that level gets no help.
  if (!work?.end || work.level !== level) return;
  changePlayer(server, other, (context) => {
    work.end = Math.max(Math.floor(server.now), work.end - HELP_SECONDS);
    const name = land ? 'ProtoManor_ManorGetOneBuildInfoReq' : 'ProtoManor_ManorGetOneTechInfoReq';
    context.push(name, handlerOf(name)!({ manorId: land, techId: tech } as never, context) as never);
    context.push('ProtoFaction_FactionHelpTipReq', {
      playerName: profileOf(server.playerByUid(helper)!).name,
      buildId: build,
      techId: tech,
      buildLv: level,
      time: HELP_SECONDS,
    });
  });
}

on('ProtoFaction_FactionHelpReq', ({ helpId }, context) => {
  const { server, player, now } = context;
  const legion = needLegion(context);
  need(helpId.length);
  const helped = requestsToHelp(context, legion).filter(({ id }) => helpId.includes(id));
  for (const request of helped) helpMember(server, legion, request, player.uid);
  if (helped.length) countDeed(context, Deed.HELPED_MEMBER, helped.length);
  const today = dailyCountsOf(player, now);
  const [{ count: most }] = parseRewards(setting(Setting.HELP_MERIT));
  const merit = Math.min(helped.length * MERIT_PER_HELP, most - (today.legionHelp ?? 0));
  today.legionHelp = (today.legionHelp ?? 0) + merit;
  if (merit) give(context, `${ITEM}:${GameDataConfig.RESOURCE_ID_JUN_GONG}:${merit}`);
  // The reply repeats all ids, also those of finished requests, because the client still shows these.
  return { exploit: today.legionHelp, helpId };
});
