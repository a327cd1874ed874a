import {
  groupOf,
  isComplete,
  progressPeriod,
  claimPeriod,
  progressOf,
  SCOPES,
  SEASON,
} from '../../src/pvp/season/seasonRules';
import { on } from '../core/handlers';
import { groupsOf } from '../troops/groups';
import type { Player } from '../core/Player';
import type { Owed } from '../core/records';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { type Part, partOf, setUnclaimedRewards } from './rivalry';
import { isSeasonOn } from '../core/season';
import { type Row, row, table } from '../core/tables';
import { translate } from '../core/translation';
import { ownRecords, type Shared, sharedRecords } from './seasonProgress';
import { seasonResults } from './seasonResults';

// Missions and achievements of a season. A player claims their rewards; those that he has not claimed are paid later.

on('ProtoFourWar_FourWarWgbyReq', ({ type, id }, context) => {
  const { server, player } = context;
  const { season } = server;
  need(season && isSeasonOn(server) && isGoal(type));
  const claimed = claim({ player, part: partOf(context), shared: sharedRecords(server, season) }, type, id);
  need(claimed);
  give(context, claimed.rewards);
  return { dts: [{ k: SCOPES[0], history: { [claimPeriod(claimed.reset)]: { his: { [claimed.key]: 1 } } } }] };
});

setUnclaimedRewards(({ server, player }, part): Owed => {
  const shared = seasonResults(server).shared?.[part.issue];
  if (!shared) return {};
  const groups = new Set([...table('CROSSS_MISSION').values()].map(({ missionid }) => groupOf(missionid)));
  const goals = [
    ...[...groups].map((id) => ['mis', id] as const),
    ...[...table('CROSSS_ACHIEVE').values()]
      .filter(({ reset }) => isOfSeason(reset))
      .map(({ id }) => ['ach', id] as const),
  ];
  return {
    [translate('Goals of the season')]: goals.flatMap(
      ([type, id]) => claim({ player, part, shared }, type, id)?.rewards ?? [],
    ),
  };
});

/** Marks a goal as claimed and returns its reward; null if the goal is not reached or was claimed before. */
function claim(done: GoalProgress, type: keyof typeof GOALS, id: number) {
  const goal = GOALS[type](done, id);
  const key = `${type}_${id}`;
  if (!goal || claims(done.part, goal.reset)[key]) return null;
  claims(done.part, goal.reset)[key] = 1;
  return { key, ...goal };
}

const isOfSeason = (reset: string | number): boolean => claimPeriod(reset) === SEASON;

const claims = ({ taken }: Part, reset: string | number): Record<string, number> =>
  isOfSeason(reset) ? taken.season : taken.forever;

const GOALS = { mis: missionReward, ach: achievementReward };

const isGoal = (type: string): type is keyof typeof GOALS => Object.hasOwn(GOALS, type);

/** Returns the reward of a group of missions if all of them are complete, else null. A group is paid only once. */
function missionReward(done: GoalProgress, group: number): Pick<Row<'CROSSS_MISSION'>, 'rewards' | 'reset'> | null {
  const missions = [...table('CROSSS_MISSION').values()].filter(({ missionid }) => groupOf(missionid) === group);
  // Missions without a type are the shared goals of all servers, which are paid by `paySharedGoals`.
  const isDone = missions.every(
    (mission) => mission.missiontype && isReached(done, { ...mission, type: mission.missiontype }),
  );
  return missions.length && isDone ? missions[0] : null;
}

/** Returns the reward of an achievement if it is reached and the one before it has been claimed, else null. */
function achievementReward(done: GoalProgress, id: number) {
  const achievement = row('CROSSS_ACHIEVE', id);
  if (!achievement || achievement.type <= 0 || !isReached(done, { ...achievement, target: achievement.param }))
    return null;
  const previous = row('CROSSS_ACHIEVE', achievement.preid);
  const isNext = !previous || claims(done.part, previous.reset)[`ach_${previous.id}`];
  return isNext ? achievement : null;
}

// Whether a goal is reached

interface Goal {
  type: number;
  target: string | number;
  scope: number;
  time: string | number;
  reset: string | number;
}

/** A player's progress and that of the servers, which together decide whether a goal is reached. */
interface GoalProgress {
  player: Player;
  part: Part;
  shared: Shared;
}

/**
 * Whether a goal is reached. Its `scope` says whose progress counts: 1 the player's, 2 his server's, 3 all servers'.
 */
function isReached({ player, part, shared }: GoalProgress, { type, target, scope, time, reset }: Goal): boolean {
  const records = [ownRecords(player, part), shared.server, shared.all][scope - 1];
  const values = records?.[progressPeriod(time, reset)] ?? {};
  const groupCount = Object.keys(groupsOf(player).all).length;
  return isComplete(progressOf(type, target, (key) => values[key] ?? 0, groupCount));
}
