/*
 * Runs the rankings of a server's opening activities and pays their prizes. Personal rankings take
 * their order from server.standings and are paid tab by tab as each settles, checked every second
 * and again when the run ends. The legion activities grow from deeds: earned points go into one
 * total for the server, won battles into a score for each legion. Points open goals that players
 * claim themselves, while places by battles are paid at the end of the run.
 */
import { RankPhase, rankPhase } from '../../src/activity/rankings/openRankTimes';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { onEnd } from '../activities/endings';
import { isRunning, rowsOf, type Run, runs } from '../activities/schedule';
import { CLAIMABLE, onActivity, OPEN, TAKEN } from '../activities/state';
import { since } from '../activities/steps';
import { Deed, onDeed } from '../deeds';
import type { GameServer } from '../GameServer';
import { everyLegion, type Legion, leaderOf, legionOf, ofLegion } from '../legions';
import { isLord } from '../lords/lords';
import { payPlace, sendPrize } from '../rankPrizes';
import { need } from '../Refusal';
import { everySecond } from '../seconds';

// Rankings of a young server, and those of its legions

const PLACES = 20;
/**
 * Base of a prize's row key: ranking type 101 and place 3 give 2000000 + 101000 + 3 = 2101003.
 */
const PRIZES = 2_000_000;
const NO_TAB = 1;
const { ACTIVITY_RANK, ACTIVITY_LEGION_RANK, ACTIVITY_BATTLEFIELD_RANK, ACTIVITY_CITY_WAR_RANK } = PanelManageIdx;

const ofPanel = (server: GameServer, panel: number) =>
  runs({ server, now: server.now }).filter(({ define }) => define.panelid === panel);

/** Says once that something is due. */
function isFirst({ world, now }: GameServer, what: string): boolean {
  const paid = world.slice('openingRanks', () => ({}) as Record<string, number>);
  if (paid[what]) return false;
  paid[what] = now;
  return true;
}

/** Each ranking pays its first places when it settles. */
function payTabs(server: GameServer, run: Run): void {
  for (const tab of rowsOf(run, 'OpenRank_1').values()) {
    if (tab.num === NO_TAB || rankPhase(tab, run.start, server.now) !== RankPhase.SETTLED) continue;
    // isFirst also marks the tab as paid, so it has to come after the phase check; the tick and
    // the end hook both get here.
    if (!isFirst(server, `${run.activityId}:${tab.ranktype}`)) continue;
    server.standings.top(tab.ranktype, PLACES).forEach(({ uid }, at) => {
      const prize = rowsOf(run, 'OpenRankGift_1', 1).get(String(PRIZES + 1000 * tab.ranktype + at + 1));
      const winner = prize && !isLord(uid) && server.playerByUid(uid);
      if (winner) sendPrize(server, winner, tab.name, at + 1, prize.rewards);
    });
  }
}

// Legions: members' points open boxes for all, battles count for their legion

const [BOX, PERSONAL] = [2, 3];
/**
 * Base of the row key for a legion's place: the first place is row 1101.
 */
const PLACE_ROWS = 1100;

interface Score {
  /**
   * Activity the score belongs to.
   */
  run: number;
  score: number;
  /** When it was reached. */
  ts: number;
}

/** A new run begins with nothing. */
function scoreOf(server: GameServer, legion: number, { activityId }: Run): Score {
  const own = ofLegion<Score>(server, legion, 'battlefield', () => ({ run: 0, score: 0, ts: 0 }));
  // The stored score is reset in place on the first look during another run, and callers change
  // the returned object directly.
  if (own.run !== activityId) Object.assign(own, { run: activityId, score: 0, ts: 0 });
  return own;
}

/**
 * Legions without a score have no place; of two with 5, the one that reached it first stands
 * higher.
 */
const inOrder = (server: GameServer, run: Run): { legion: Legion; score: number; ts: number }[] =>
  everyLegion(server)
    .map((legion) => ({ legion, ...scoreOf(server, legion.uid, run) }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score || a.ts - b.ts);

/**
 * One counter for each run, shared by everyone on the server.
 */
const pointsOfAll = ({ world }: GameServer, { activityId }: Run) =>
  world.slice(`points of ${activityId}`, () => ({ points: 0 }));

onDeed(Deed.EARNED_POINTS, ({ server, now }, points) => {
  for (const run of ofPanel(server, ACTIVITY_LEGION_RANK))
    if (isRunning(run, now)) pointsOfAll(server, run).points += points;
});

onDeed(Deed.BATTLE_WON, (context, battles) => {
  const { server, now } = context;
  const legion = legionOf(context);
  if (!legion) return;
  for (const run of ofPanel(server, ACTIVITY_BATTLEFIELD_RANK)) {
    if (!isRunning(run, now)) continue;
    const own = scoreOf(server, legion.uid, run);
    // ts moves with each gain, so it tells when the present score was reached.
    Object.assign(own, { score: own.score + battles, ts: now });
  }
});

const goals = (run: Run) =>
  [...rowsOf(run, 'LegionRankRewards_1').values()].filter(({ type }) => type === BOX || type === PERSONAL);

onActivity(ACTIVITY_LEGION_RANK, {
  show(context, run, deeds) {
    const own = since(context, run, deeds, Deed.EARNED_POINTS);
    const all = pointsOfAll(context.server, run).points;
    const rows = goals(run).map(({ id, type, target }) => {
      // With 500 points in all and 40 of one's own, a box at 300 can be claimed while a personal
      // goal at 50 stays open.
      const count = type === BOX ? all : own;
      const status = deeds.taken[id] ? TAKEN : count >= target ? CLAIMABLE : OPEN;
      return [id, { proc: String(count), totalproc: String(target), status }];
    });
    return { rows: Object.fromEntries(rows) };
  },
  claim(context, run, deeds, id) {
    // show is the single judge: an unknown id has no row and a taken one has another status, so
    // both are refused.
    need(this.show(context, run, deeds).rows?.[id]?.status === CLAIMABLE, Text.NOT_REACHED);
    deeds.taken[id] = 1;
    return { row: id, reward: goals(run).find((row) => row.id === id)!.rewards };
  },
});

onActivity(ACTIVITY_BATTLEFIELD_RANK, {
  show: () => ({}),
  result: ({ server }, run) => ({
    factionScore: inOrder(server, run).map(({ legion, score, ts }) => ({
      factionId: legion.uid,
      score,
      ts: Math.floor(ts),
    })),
  }),
});

/** Every member of a legion that stands on a place, and its leader more. */
function payLegions(server: GameServer, run: Run): void {
  inOrder(server, run).forEach(({ legion }, at) => {
    // Without a row for the place, the member list below is empty and nobody is paid.
    const row = rowsOf(run, 'LegionRankRewards_1').get(String(PLACE_ROWS + at + 1));
    for (const member of row ? Object.keys(legion.members).map(Number) : []) {
      const player = !isLord(member) && server.playerByUid(member);
      // The leader's rewards replace the common ones rather than adding to them.
      const rewards = member === leaderOf(legion) ? row!.rewards_leader : row!.rewards;
      if (player) sendPrize(server, player, run.plan.name, at + 1, rewards);
    }
  });
}

everySecond((server) => {
  for (const run of ofPanel(server, ACTIVITY_RANK)) payTabs(server, run);
});
// The server may have rested when they settled.
onEnd(ACTIVITY_RANK, payTabs);
// payLegions keeps no note of what it paid, so it belongs at the end of a run and not in the tick.
onEnd(ACTIVITY_BATTLEFIELD_RANK, payLegions);
onEnd(ACTIVITY_CITY_WAR_RANK, (server, run) => {
  const [ranking] = splitList(run.define.param).map(Number);
  server.standings.top(ranking, PLACES).forEach(({ uid }, at) => payPlace(server, uid, ranking, run.plan.name, at + 1));
});
