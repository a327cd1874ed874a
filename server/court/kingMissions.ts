import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import { inPhase } from '../../src/events/kingMissionRules';
import type { Init } from '../../src/proto/codec';
import type { Reply } from '../../src/proto/Proto';
import type { Context } from '../core/Context';
import { type Deed, onDeed } from '../tasks/deeds';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { afterEachAnswer, on, onLogin } from '../core/handlers';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { payRankPrize } from '../social/rankPrizes';
import { onPeriodEnd } from '../core/periods';
import { ofPeriod } from '../core/records';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { type Row, row, table } from '../core/tables';
import { seasonOf, goalsOf, ownMissionsOf, isRunning, plans, type Season } from './missionSeasons';
import { sharedProgress, progressOf, ranking, PLACES_SHOWN, readSharedProgress } from './missionRanking';

// The king's missions. In each season (see `missionSeasons`) all players work towards shared goals, such as a number of
// battles won. Every player also has missions of his own, and a place in a ranking (`missionRanking`). The plan of a
// season says what counts; `phase` is higher when all plans have had their turn and begin again.
//
// `countDeed` counts what players do. They claim the reward of each reached goal. At the end of a season, the best
// players get prizes, and all others the rewards that they have not claimed.

// Progress of a player

/** A player's own missions in a season. */
interface OwnProgress {
  start: number;
  /** Number of deeds that count, by mission id. */
  counts: Record<string, number>;
  /** Rewards that were claimed, by mission id. */
  taken: Record<string, string>;
}

/** The player's progress in this season. When the next one begins, he gets the unclaimed rewards of the last by mail. */
const ownProgress = ofPeriod<OwnProgress>(
  'kingMissions',
  'start',
  ({ server }) => seasonOf(server).start,
  () => ({ counts: {}, taken: {} }),
  ({ server, player }, own) => {
    const past = finalProgress(server)[own.start];
    const plan = past && row('KING_MISSION_PLAN', past.plan);
    if (!plan || !isOpen(player, FunctionManageIdx.KING_MISSION)) return {};
    const season = { plan, phase: past.phase };
    const unclaimed = [...goalsOf(season), ...ownMissionsOf(season)].filter(
      (mission) => !own.taken[mission.id] && isReached(season, own, mission, past.progress),
    );
    return { [plan.name]: unclaimed.map(({ Rewards }) => Rewards) };
  },
);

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
  const points = (sharedProgress(server).points[player.uid] ??= { value: 0, time: 0 });
  points.value += times;
  points.time = Math.floor(now);
}

for (const deed of new Set([...plans(), ...table('KING_MISSION').values()].map((one) => one.deed as Deed)))
  if (deed) onDeed(deed, (context, times) => countDeed(context, deed, times));

/**
 * Whether a mission's goal is reached. The player's own missions need his own deeds; the others need the `progress` of
 * all players together. Missions of other seasons are never reached. The plan's `ptype` is the type of the player's own
 * missions, and `stype` that of the shared goals.
 */
function isReached(
  { plan, phase }: Pick<Season, 'plan' | 'phase'>,
  own: OwnProgress,
  { id, type, mparam }: Row<'KING_MISSION'>,
  progress: number,
): boolean {
  if (type === inPhase(plan.ptype, phase)) return (own.counts[id] ?? 0) >= mparam;
  return type === inPhase(plan.stype, phase) && progress >= mparam;
}

// Requests

/** `type` of the request, and of what clients receive. */
enum MissionRequest {
  STATE,
  RANKING,
  PROGRESS,
  CLAIM,
  NEW_PLAN,
}

type News = Init<Reply<'ProtoMission_KingMissionComReq'>>;

on('ProtoMission_KingMissionComReq', ({ type, id }, context) => {
  if (type === MissionRequest.RANKING) return rankingFor(context);
  if (type !== MissionRequest.CLAIM) return stateFor(context);
  const { server, player, now } = context;
  const season = seasonOf(server);
  const mission = row('KING_MISSION', id);
  const progress = ownProgress(context);
  need(mission && isRunning(season, now) && isOpen(player, FunctionManageIdx.KING_MISSION), Text.IS_OVER);
  need(!progress.taken[id] && isReached(season, progress, mission, progressOf(server, season)), Text.NOT_REACHED);
  progress.taken[id] = mission.Rewards;
  give(context, mission.Rewards);
  return { type: MissionRequest.CLAIM, rwdStr: JSON.stringify({ [id]: mission.Rewards }) };
});

/** Progress of all players, and the rewards that the player has claimed. */
const stateFor = (context: Context, type = MissionRequest.STATE): News => {
  const { server } = context;
  const season = seasonOf(server);
  return {
    type,
    season: season.plan.id,
    serPro: progressOf(server, season),
    rwdStr: JSON.stringify(ownProgress(context).taken),
  };
};

/** The first places of the ranking in the king's missions, and the player's own place: 0 if he has no result yet. */
function rankingFor({ server, player }: Context): News {
  const places = ranking(server, seasonOf(server));
  const ownIndex = places.findIndex(({ uid }) => uid === player.uid);
  const firstPlaces = places
    .slice(0, PLACES_SHOWN)
    .map(({ uid, value }) => ({ name: profileOf(server.playerByUid(uid)!).name, val: value }));
  return {
    type: MissionRequest.RANKING,
    rank: ownIndex + 1,
    rankVal: places[ownIndex]?.value ?? 0,
    rankStr: JSON.stringify(firstPlaces),
  };
}

// Changes in a player's own missions

/** State of these missions that each client received last. */
const lastSentMissions = new WeakMap<Player, string>();

onLogin((context) => {
  lastSentMissions.delete(context.player);
  sendOwnMissions(context);
});

afterEachAnswer(sendOwnMissions);

/** Sends the player the progress of his own missions for the king, if it has changed since the last time. */
function sendOwnMissions(context: Context): void {
  const { server, player } = context;
  const season = seasonOf(server);
  const missions = ownMissionsOf(season);
  if (!missions.length || !isOpen(player, FunctionManageIdx.KING_MISSION)) return;
  const { counts } = ownProgress(context);
  // Each mission has its state (`s`: whether it is complete), its progress (`p`) and its goal (`t`).
  const miss = Object.fromEntries(
    missions.map(({ id, mparam: goal }) => {
      const progress = Math.min(counts[id] ?? 0, goal);
      return [id, { proc: [{ unit: { s: Number(progress >= goal), p: progress, t: goal } }] }];
    }),
  );
  const newState = JSON.stringify(miss);
  if (lastSentMissions.get(player) === newState) return;
  lastSentMissions.set(player, newState);
  context.pushAfter('ProtoPlayer_PlayerAccumulateReq', { funcMiss: { KingMission: { miss } } });
}

// Start and end of a season

const SECONDS_BETWEEN_UPDATES = 60;

/** Notifies all players when a new season begins and, once a minute, of their shared progress. */
everySecond((server) => {
  const season = seasonOf(server);
  if (readSharedProgress(server).start !== season.start) {
    sharedProgress(server).start = season.start;
    server.pushToAll('ProtoMission_KingMissionComReq', { type: MissionRequest.NEW_PLAN, season: season.plan.id });
  }
  if (isRunning(season, server.now) && Math.floor(server.now) % SECONDS_BETWEEN_UPDATES === 0)
    server.pushToAll('ProtoMission_KingMissionComReq', {
      type: MissionRequest.PROGRESS,
      serPro: progressOf(server, season),
    });
});

/** Final progress of all players together in past seasons, by the start of the season. */
const finalProgress = ({ world }: GameServer) =>
  world.slice('kingMissionsClosed', () => ({}) as Record<number, { plan: number; phase: number; progress: number }>);

/** At the end of a season: saves the final progress, and pays the best players. */
onPeriodEnd(
  'kingMissions',
  (server) => seasonOf(server).end,
  (server) => {
    const season = seasonOf(server);
    const { plan, phase, start } = season;
    finalProgress(server)[start] = { plan: plan.id, phase, progress: progressOf(server, season) };
    ranking(server, season)
      .slice(0, PLACES_SHOWN)
      .forEach(({ uid }, i) => payRankPrize(server, uid, inPhase(plan.ranktype, phase), plan.name, i + 1));
    sharedProgress(server).points = {};
  },
);
