import { payRankPrize } from '../social/rankPrizes';
import { Setting } from '../../src/core/settings';
import { ArenaStatus } from '../../src/pvp/limitArena/limitArenaRules';
import { isRunning, type Run } from '../activities/schedule';
import { rankLogs } from '../activities/activityMessages';
import { mailRewards } from '../social/letters';
import { meetsCondition } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { findComputerPlayer } from '../lords/computerPlayers';
import { isComputerPlayer } from '../core/uids';
import { profileOf } from '../player/profile';
import { everySecond } from '../core/seconds';
import { setting, table } from '../core/tables';
import { CONQUEST, teamsOf } from '../heroes/teams';
import { translate } from '../core/translation';
import { existingPlayer } from '../core/Player';
import { RINGS, type Contest, contestRunOf, contestOf } from './ringContest';
import { contenderOf, freeTeam } from './ringTeams';
import { ranking, sendRanks } from './ringRecords';
import { startWalk, arrive, addPoints } from './ringBattles';

// The contest for the three rings: places on a map that the players' teams take and hold for points.
//
// The course of a contest: an hour before it starts, players set up their teams (`limitArenaRequests`). From the start
// on they send them to the rings. A team that reaches its ring takes it or fights for it (`ringBattles`). Holders get
// points for the time that they stay (`updateContest`). At the end the best players get prizes (`finishContest`).
//
// `Contest.berths` has the team that holds each ring, and `Contest.walkers` the teams on their way.

/** Begins and ends contests, and runs the present one. */
everySecond((server) => {
  const contest = contestOf(server);
  const run = contestRunOf(server);
  const status = statusAt(run, server.now);
  const isNewRun = !!run && status !== ArenaStatus.CLOSED && run.start !== contest.start;
  if (status !== contest.status || isNewRun) {
    if (contest.status === ArenaStatus.RUNNING) finishContest(server);
    if (isNewRun) {
      mailUnclaimedRewards(server, contest);
      resetContest(contest, run);
    }
    contest.status = status;
    server.pushToAll('ProtoActivity_ActArenaStateUpReq', { status });
  }
  if (run && status === ArenaStatus.RUNNING) updateContest(server, contest, run);
});

/** Seconds before the start from which players can set up their teams. */
const PREPARATION_SECONDS = 3600;

function statusAt(run: Run | undefined, now: number): ArenaStatus {
  if (!run) return ArenaStatus.CLOSED;
  if (isRunning(run, now)) return ArenaStatus.RUNNING;
  return run.start - now < PREPARATION_SECONDS ? ArenaStatus.PREPARING : ArenaStatus.CLOSED;
}

/** Deletes the results of the last contest, so that players can set up their teams for a new one. */
function resetContest(contest: Contest, run: Run): void {
  contest.start = run.start;
  contest.plan = run.plan.id;
  contest.points = {};
  contest.since = {};
  contest.victories = {};
  contest.overWeaker = {};
  contest.berths = {};
  contest.logs = {};
  contest.walkers = [];
}

const SECONDS_BETWEEN_POINTS = 10;
const SECONDS_BETWEEN_COMPUTER_ATTACKS = 20;

/** Runs each second of a contest: teams arrive, holders get points, and computer players set out. */
function updateContest(server: GameServer, contest: Contest, { plan }: Run): void {
  const { now } = server;
  const { berths } = contest;
  const arrived = contest.walkers.filter(({ end }) => end <= now);
  contest.walkers = contest.walkers.filter(({ end }) => end > now);
  for (const walker of arrived) arrive(server, walker);

  const arePointsDue = now - contest.countedAt >= SECONDS_BETWEEN_POINTS;
  if (arePointsDue) {
    contest.countedAt = now;
    // Some rings bring more points than others.
    const pointsPerSecond = setting(Setting.LIMIT_ARENA_RATES).split(',').map(Number);
    for (const [i, ring] of RINGS.entries()) {
      const holder = berths[ring];
      const hasHeldLongEnough = holder && now - holder.since >= SECONDS_BETWEEN_POINTS;
      if (hasHeldLongEnough) addPoints(server, holder.uid, SECONDS_BETWEEN_POINTS * pointsPerSecond[i]);
    }
    sendRanks(server);
  }

  const isComputerAttackDue = server.computerPlayers > 0 && now - contest.lordAt >= SECONDS_BETWEEN_COMPUTER_ATTACKS;
  if (!isComputerAttackDue) return;
  contest.lordAt = now;
  const computerPlayer = findComputerPlayer(server, Math.random, (player) => meetsCondition(player, plan.level1));
  const target = RINGS[Math.floor(Math.random() * RINGS.length)];
  const isFree = computerPlayer && !RINGS.some((ring) => berths[ring]?.uid === computerPlayer.uid);
  if (isFree)
    startWalk(server, { uid: computerPlayer.uid, team: 1, heroes: teamsOf(computerPlayer)[CONQUEST], target });
}

// Rewards

const RANK_REWARDS = 51;

/** Frees all teams, saves the winners, who are shown until the next contest, and pays the prizes. */
function finishContest(server: GameServer): void {
  const contest = contestOf(server);
  for (const team of [...Object.values(contest.berths), ...contest.walkers]) if (team) freeTeam(server, team);
  contest.berths = {};
  contest.walkers = [];

  const places = ranking(server);
  // The winners as clients read them: "uid,name,portrait,points,place;…".
  const winners = places.slice(0, RINGS.length).map(([uid, points], i) => {
    const { name, icon } = profileOf(existingPlayer(server, uid));
    return [uid, name, icon, points, i + 1].join();
  });
  rankLogs(server)[contest.plan] = winners.join(';');
  places.forEach(([uid], i) => payRankPrize(server, uid, RANK_REWARDS, translate('Three Rings'), i + 1));
}

/** `type` of the rewards for points in `DYNASTY_AWARD`. */
export const POINT_REWARDS = 4;

/**
 * Mails the rewards that players have not claimed for their points. They had time until the next contest, which begins
 * now.
 */
function mailUnclaimedRewards(server: GameServer, { points }: Contest): void {
  for (const [uid, playerPoints] of Object.entries(points)) {
    const player = isComputerPlayer(Number(uid)) ? null : server.playerByUid(Number(uid));
    if (!player) continue;
    const { claimed } = contenderOf(player, server);
    const unclaimed = [...table('DYNASTY_AWARD').values()].filter(
      ({ id, type, integral: neededPoints }) =>
        type === POINT_REWARDS && neededPoints <= playerPoints && !claimed.includes(id),
    );
    mailRewards({ server, player }, { [translate('The Three Rings')]: unclaimed.map(({ rewards }) => rewards) });
  }
}
