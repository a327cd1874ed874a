import { PLACE_ROWS } from '../../src/activity/rowRules';
import { ACTIVITY_BATTLEFIELD_COLLECTION_TAB as Page } from '../../src/core/ACTIVITY_BATTLEFIELD_COLLECTION_TAB';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Text } from '../../src/core/texts';
import { onActivityEnd } from '../activities/endings';
import { rowsOf, type Run, runningActivities } from '../activities/schedule';
import { CLAIMABLE, type RunProgress, runProgressOf, type Kind, onActivity } from '../activities/state';
import { countSince } from '../activities/steps';
import { sendUnclaimed, unclaimedRewards } from '../activities/unclaimed';
import type { Context } from '../core/Context';
import { Deed, onDeed } from '../tasks/deeds';
import type { GameServer } from '../core/GameServer';
import { addScore, legionsByScore, runningContests, scoreOf } from './legionContests';
import { leaderOf, type Legion, legionOf, membershipOf } from './legions';
import { addHabit } from '../lords/lords';
import { owedToLeavers, playersOf } from './legionShares';
import { sendPrize } from '../social/rankPrizes';
import { need } from '../core/Refusal';
import type { Row } from '../core/tables';
import { rewardStatus } from '../tasks/rewardStatus';

// Contests between legions, which are activities of some days. Certain deeds of the members bring points. When the
// points reach a goal, each member can claim its reward. At the end, `payLegions` mails prizes by the rank of the
// legion.
//
// Some contests are one event of a series. Players can read their results until the last event of the series is over.

const { ACTIVITY_LEGION_RANK, ACTIVITY_BATTLEFIELD_RANK } = PanelManageIdx;

// Points of members for their legion

/**
 * The points of all players of the server together, for goals that they share. The points of a legion are its score.
 */
const pointsOfAllPlayers = ({ world }: GameServer, { activityId }: Run) =>
  world.slice(`points of ${activityId}`, () => ({ points: 0 }));

/** Adds points for a deed to all contests that count it. Players without a legion help to reach the shared goals. */
function addPointsFor(server: GameServer, legion: Legion | null, deed: Deed, points: number): void {
  for (const run of runningContests(server, deed)) {
    if (run.define.panelid === ACTIVITY_LEGION_RANK) pointsOfAllPlayers(server, run).points += points;
    if (legion) addScore(server, legion.uid, run, points);
  }
}

/**
 * Deeds that bring points to a legion in contests, and how many of each a computer player does at most in half a day.
 */
const COUNTED_DEEDS: [deed: Deed, most: number][] = [
  [Deed.EARNED_POINTS, 12],
  [Deed.BATTLE_WON, 4],
];
for (const [deed] of COUNTED_DEEDS)
  onDeed(deed, (context, times) => addPointsFor(context.server, legionOf(context), deed, times));

const HALF_DAY = 12 * 3600;
addHabit(HALF_DAY, (computerPlayer, { server, random }) => {
  const legion = legionOf({ server, player: computerPlayer });
  if (legion) for (const [deed, most] of COUNTED_DEEDS) addPointsFor(server, legion, deed, Math.round(random() * most));
});

// Goals with rewards

type Goal = Row<'LegionRankRewards_1'>;
/** `type` of goals. Rows with other types are prizes of the ranking. */
const SHARED = 2;
const PERSONAL = 3;
const goals = (run: Run) =>
  [...rowsOf(run, 'LegionRankRewards_1').values()].filter(({ type }) => type === SHARED || type === PERSONAL);

/** Returns the points that have been collected for a goal. This is what differs between the contests. */
type PointsForGoal = (context: Context, run: Run, progress: RunProgress, goal: Goal) => number;

/** The rules of a contest between legions. Players claim a reward for each goal that has been reached. */
function contestRules(pointsFor: PointsForGoal): Kind {
  const progressOf = (context: Context, run: Run, progress: RunProgress, goal: Goal) => {
    const points = pointsFor(context, run, progress, goal);
    // Battlefield events can have them in the column `ranking`.
    const neededPoints = goal.target || goal.ranking;
    const isClaimed = !!progress.taken[goal.id];
    const status = rewardStatus(isClaimed, points >= neededPoints);
    return { proc: String(points), totalproc: String(neededPoints), status };
  };
  return {
    /** The goals with their progress. */
    show: (context, run, progress) => ({
      rows: Object.fromEntries(goals(run).map((goal) => [goal.id, progressOf(context, run, progress, goal)])),
    }),
    /** The ranking of the legions. */
    result: ({ server }, run) => ({
      factionScore: legionsByScore(server, run).map(({ legion, score, ts }) => ({ factionId: legion.uid, score, ts })),
    }),
    /** Claims the reward for a goal. */
    claim(context, run, progress, id) {
      const goal = goals(run).find((one) => one.id === id);
      need(goal && progressOf(context, run, progress, goal).status === CLAIMABLE, Text.NOT_REACHED);
      progress.taken[id] = 1;
      return { row: id, reward: goal.rewards };
    },
  };
}

// In this contest, some goals need the points of all players together, the others those of the player himself.
onActivity(
  ACTIVITY_LEGION_RANK,
  contestRules((context, run, progress, { type }) =>
    type === SHARED
      ? pointsOfAllPlayers(context.server, run).points
      : countSince(context, run, progress, Deed.EARNED_POINTS),
  ),
);

/** In all other contests, the goals need the points of the player's legion. */
const rulesForOwnLegion = contestRules(({ server, player }, run) => {
  const { legion } = membershipOf(player);
  return legion ? scoreOf(server, legion, run).score : 0;
});
/** The last two are the pages for contests that belong to a series. */
const PANELS_OF_OWN_LEGION: number[] = [ACTIVITY_BATTLEFIELD_RANK, Page.LEGION_RANK, Page.BATTLEFIELD_RANK];
for (const panel of PANELS_OF_OWN_LEGION) onActivity(panel, rulesForOwnLegion);

/** Activities whose rewards a player can no longer claim after he has left his legion. */
const PANELS_OF_MEMBERS = [...PANELS_OF_OWN_LEGION, PanelManageIdx.ACTIVITY_CITY_GLORY];

owedToLeavers((context) => {
  // First send the rewards of contests that have ended. They depend on the score of the player's legion, so they would
  // be lost after he has left.
  sendUnclaimed(context);
  const announcedOrRunning = runningActivities(context, ({ panelid }) => PANELS_OF_MEMBERS.includes(panelid));
  const running = announcedOrRunning.filter((run) => context.now >= run.start);
  return Object.fromEntries(
    running.map((run) => [run.plan.name, unclaimedRewards(context, run, runProgressOf(context.player, run))]),
  );
});

// Prizes at the end of a contest

/** Pays the players of each legion by its rank. The leader gets more. */
export function payLegions(server: GameServer, run: Run): void {
  legionsByScore(server, run).forEach(({ legion }, i) => {
    const rank = i + 1;
    const prizes = rowsOf(run, 'LegionRankRewards_1').get(String(PLACE_ROWS + rank));
    if (!prizes) return;
    for (const uid of playersOf(legion)) {
      const isLeader = uid === leaderOf(legion);
      sendPrize(server, uid, run.plan.name, rank, isLeader ? prizes.rewards_leader : prizes.rewards);
    }
  });
}

// The end of contests that belong to a series is in `legionContestResults`.
onActivityEnd(ACTIVITY_LEGION_RANK, payLegions);
onActivityEnd(ACTIVITY_BATTLEFIELD_RANK, payLegions);
