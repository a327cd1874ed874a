import { RankPhase, rankPhase, settlesAt } from '../../src/activity/rankings/openRankTimes';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { splitList } from '../../src/core/splitList';
import { onActivityEnd } from './endings';
import { onActivity } from './state';
import { rowsOf, type Run, runningActivities } from './schedule';
import type { GameServer } from '../core/GameServer';
import { legionsByKills } from '../legion/legionRankings';
import { payLegions } from '../legion/legionShares';
import { firstPlaces } from '../social/rankings';
import type { Place } from '../social/rankingRules';
import { payRankPrizes, sendPrize } from '../social/rankPrizes';
import { onPeriodEnd } from '../core/periods';
import { stillPlays } from '../player/visits';
import { everySecond } from '../core/seconds';

// Rankings of a new server, and rankings of its city wars

const PLACES_SHOWN = 20;
/** Value of the column `num` for tabs that show no ranking. */
const WITHOUT_RANKING = 1;
const { ACTIVITY_RANK, ACTIVITY_CITY_WAR_RANK } = PanelManageIdx;

const runsOfPanel = (server: GameServer, panel: number) =>
  runningActivities({ server, now: server.now }, ({ panelid }) => panelid === panel);

/** Returns true only for the first call with `what`, so that nothing is paid twice. */
function markAsPaid({ world, now }: GameServer, what: string): boolean {
  const paid = world.slice('openingRanks', () => ({}) as Record<string, number>);
  if (paid[what]) return false;
  paid[what] = now;
  return true;
}

/** Final places whose prizes have been paid, by run and ranking. */
const finalPlaces = ({ world }: GameServer) => world.slice('finalPlaces', () => ({}) as Record<string, Place[]>);

/** Row of the prize for a place in a ranking. */
const prizeRow = (rankType: number, place: number) => String(2_000_000 + 1000 * rankType + place);

/** Saves the final places of each ranking that has settled, and mails the prizes for them. Does so only once. */
function payRankings(server: GameServer, run: Run, now = server.now): void {
  for (const ranking of rowsOf(run, 'OpenRank_1').values()) {
    const { ranktype: rankType, name } = ranking;
    const isSettled = ranking.num !== WITHOUT_RANKING && rankPhase(ranking, run, now) === RankPhase.SETTLED;
    const rankingKey = `${run.activityId}:${rankType}`;
    // `markAsPaid` returns false if the prizes were paid before.
    if (!isSettled || !markAsPaid(server, rankingKey)) continue;
    finalPlaces(server)[rankingKey] = firstPlaces(server, rankType, PLACES_SHOWN);
    // The prizes are in the activity's second table.
    const prizes = rowsOf(run, 'OpenRankGift_1', 1);
    server.standings.top(rankType, prizes.size).forEach(({ uid }, i) => {
      const place = i + 1;
      const prize = prizes.get(prizeRow(rankType, place));
      if (prize && stillPlays(server, uid)) sendPrize(server, uid, name, place, prize.rewards);
    });
  }
}

onActivity(ACTIVITY_RANK, {
  show: () => ({}),
  /** Settled rankings show the places that were paid, not the present ones. */
  result({ server, player }, run) {
    payRankings(server, run);
    const settled = [...rowsOf(run, 'OpenRank_1').values()].flatMap(({ ranktype: type }) => {
      const templateRank = finalPlaces(server)[`${run.activityId}:${type}`];
      const own = templateRank?.find(({ playerUid }) => playerUid === player.uid);
      return templateRank ? [[type, { type, templateRank, own }] as const] : [];
    });
    return { templateRankMap: Object.fromEntries(settled) };
  },
});

// Settles each ranking at its own time. After a stop of the server this runs before the computer players act for the
// missed time, which changes their scores.
onPeriodEnd(
  'openingRanks',
  (server) => {
    const times = runsOfPanel(server, ACTIVITY_RANK).flatMap((run) =>
      [...rowsOf(run, 'OpenRank_1').values()].map((tab) => settlesAt(tab, run)),
    );
    return Math.min(...times.filter((time) => time > server.now));
  },
  (server) => {
    for (const run of runsOfPanel(server, ACTIVITY_RANK)) payRankings(server, run, Math.ceil(server.now));
  },
);
// Also checks every second: a new world already counts as some days old, and `onPeriodEnd` does not run for rankings
// that were settled before the world was created.
everySecond((server) => {
  for (const run of runsOfPanel(server, ACTIVITY_RANK)) payRankings(server, run);
});
// Pays rankings that settled while the server was stopped.
onActivityEnd(ACTIVITY_RANK, (server, run) => {
  payRankings(server, run);
  const places = finalPlaces(server);
  for (const key of Object.keys(places)) if (key.startsWith(`${run.activityId}:`)) delete places[key];
});
onActivityEnd(ACTIVITY_CITY_WAR_RANK, (server, run) => {
  // The ranking of players has the same number as its prizes.
  const [playerPrizes, legionPrizes] = splitList(run.define.param).map(Number);
  const { name } = run.plan;
  payRankPrizes(server, {
    ranking: playerPrizes,
    awards: playerPrizes,
    name,
    counts: ([start]) => start === run.start,
  });
  const rankedLegions = legionsByKills(server, run.start).map(({ uid }) => uid);
  payLegions(server, rankedLegions, legionPrizes, name);
});
