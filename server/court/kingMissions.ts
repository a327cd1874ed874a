import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import { inPhase, KingMissionAsk } from '../../src/events/kingMissionRules';
import type { Init } from '../../src/proto/codec';
import type { Reply } from '../../src/proto/Proto';
import type { Context } from '../core/Context';
import { type Deed, onDeed } from '../tasks/deeds';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { isComputerPlayer } from '../core/uids';
import { profileOf } from '../player/profile';
import { payRankPrize } from '../social/rankPrizes';
import { onPeriodEnd } from '../core/periods';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { row, table } from '../core/tables';
import { existingPlayer } from '../core/Player';
import { seasonOf, ownMissionsOf, isRunning, plans } from './missionSeasons';
import {
  changeContributions,
  progressOfAll,
  ranking,
  PLACES_SHOWN,
  contributionsOf,
  finalProgressOfSeasons,
} from './missionRanking';
import { isReached, ownProgress } from './kingMissionsOfPlayer';

// The king's missions. In each season (see `missionSeasons`) all players work towards shared goals, such as a number of
// battles won. Every player also has missions of his own (`kingMissionsOfPlayer`), and a place in a ranking
// (`missionRanking`). The plan of a season says what counts.
//
// `countDeed` counts what players do. They claim the reward of each reached goal. At the end of a season, the best
// players get prizes. `ownProgress` mails the rewards that a player has not claimed.

// What players do

/**
 * Called when a player has done something, such as winning a battle, that the king's missions may count. It brings
 * progress in the player's own missions and, if the season is about this deed, in the goals that all players share.
 */
function countDeed(context: Context, deed: Deed, times: number): void {
  const { server, player, now } = context;
  const season = seasonOf(server);
  const takesPart = !isComputerPlayer(player.uid) && isOpen(player, FunctionManageIdx.KING_MISSION);
  if (!takesPart || !isRunning(season, now)) return;
  const { counts } = ownProgress(context);
  for (const mission of ownMissionsOf(season))
    if (mission.deed === deed) counts[mission.id] = (counts[mission.id] ?? 0) + times;
  const countsForAll = season.plan.deed === deed;
  if (!countsForAll) return;
  const contribution = (changeContributions(server).points[player.uid] ??= { value: 0, time: 0 });
  contribution.value += times;
  contribution.time = Math.floor(now);
}

for (const deed of new Set([...plans(), ...table('KING_MISSION').values()].map((one) => one.deed as Deed)))
  if (deed) onDeed(deed, (context, times) => countDeed(context, deed, times));

// Requests

type News = Init<Reply<'ProtoMission_KingMissionComReq'>>;

on('ProtoMission_KingMissionComReq', ({ type, id }, context) => {
  if (type === KingMissionAsk.RANKING) return rankingFor(context);
  return type === KingMissionAsk.CLAIM ? claimReward(context, id) : stateFor(context);
});

/** Gives the reward of a mission whose goal is reached: a shared one, or one of the player's own. */
function claimReward(context: Context, id: number): News {
  const { server, player, now } = context;
  const season = seasonOf(server);
  const mission = row('KING_MISSION', id);
  const progress = ownProgress(context);
  need(mission && isRunning(season, now) && isOpen(player, FunctionManageIdx.KING_MISSION), Text.IS_OVER);
  need(!progress.taken[id] && isReached(season, progress, mission, progressOfAll(server, season)), Text.NOT_REACHED);
  progress.taken[id] = mission.Rewards;
  give(context, mission.Rewards);
  return { type: KingMissionAsk.CLAIM, rwdStr: JSON.stringify({ [id]: mission.Rewards }) };
}

/** Progress of all players, and the rewards that the player has claimed. */
function stateFor(context: Context): News {
  const { server } = context;
  const season = seasonOf(server);
  return {
    type: KingMissionAsk.STATE,
    season: season.plan.id,
    serPro: progressOfAll(server, season),
    rwdStr: JSON.stringify(ownProgress(context).taken),
  };
}

/** The first places of the ranking in the king's missions, and the player's own place: 0 if he has no result yet. */
function rankingFor({ server, player }: Context): News {
  const places = ranking(server, seasonOf(server));
  const ownIndex = places.findIndex(({ uid }) => uid === player.uid);
  const firstPlaces = places
    .slice(0, PLACES_SHOWN)
    .map(({ uid, value }) => ({ name: profileOf(existingPlayer(server, uid)).name, val: value }));
  return {
    type: KingMissionAsk.RANKING,
    rank: ownIndex + 1,
    rankVal: places[ownIndex]?.value ?? 0,
    rankStr: JSON.stringify(firstPlaces),
  };
}

// Start and end of a season

const SECONDS_BETWEEN_UPDATES = 60;

/** Notifies all players when a new season begins and, once a minute, of their shared progress. */
everySecond((server) => {
  const season = seasonOf(server);
  if (contributionsOf(server).start !== season.start) {
    changeContributions(server).start = season.start;
    server.pushToAll('ProtoMission_KingMissionComReq', { type: KingMissionAsk.NEW_PLAN, season: season.plan.id });
  }
  if (isRunning(season, server.now) && Math.floor(server.now) % SECONDS_BETWEEN_UPDATES === 0)
    server.pushToAll('ProtoMission_KingMissionComReq', {
      type: KingMissionAsk.PROGRESS,
      serPro: progressOfAll(server, season),
    });
});

/** At the end of a season: saves the final progress, and pays the best players. */
onPeriodEnd(
  'kingMissions',
  (server) => seasonOf(server).end,
  (server) => {
    const season = seasonOf(server);
    const { plan, phase, start } = season;
    // The plan lists the kind of ranking prizes for each of its phases.
    const rankingKind = inPhase(plan.ranktype, phase);
    finalProgressOfSeasons(server)[start] = { plan: plan.id, phase, progress: progressOfAll(server, season) };
    ranking(server, season)
      .slice(0, PLACES_SHOWN)
      .forEach(({ uid }, i) => payRankPrize(server, uid, rankingKind, plan.name, i + 1));
    changeContributions(server).points = {};
  },
);
