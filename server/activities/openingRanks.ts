import { RankPhase, rankPhase, settlesAt } from '../../src/activity/rankings/openRankTimes';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { splitList } from '../../src/core/splitList';
import { onActivityEnd } from './endings';
import { onActivity } from './state';
import { rowsOf, type Run, runningActivities } from './schedule';
import type { GameServer } from '../core/GameServer';
import { legionsByKills } from '../legion/legionRankings';
import { payLegions } from '../legion/legionShares';
import { firstPlaces, type Place } from '../social/rankings';
import { payRankPrizes, sendPrize } from '../social/rankPrizes';
import { onPeriodEnd } from '../core/periods';
import { stillPlays } from '../player/visits';
import { everySecond } from '../core/seconds';

// Rankings of a young server, and those of its city wars

const PLACES_SHOWN = 20;
const PRIZES = 2_000_000;
const NO_TAB = 1;
const { ACTIVITY_RANK, ACTIVITY_CITY_WAR_RANK } = PanelManageIdx;

const ofPanel = (server: GameServer, panel: number) =>
  runningActivities({ server, now: server.now }, ({ panelid }) => panelid === panel);

/** Says once that something is due. */
function isFirst({ world, now }: GameServer, what: string): boolean {
  const paid = world.slice('openingRanks', () => ({}) as Record<string, number>);
  if (paid[what]) return false;
  paid[what] = now;
  return true;
}

/** The places that were paid, by run and ranking. */
const finalPlaces = ({ world }: GameServer) => world.slice('finalPlaces', () => ({}) as Record<string, Place[]>);

/** Each ranking pays its first places when it settles. */
function payTabs(server: GameServer, run: Run, now = server.now): void {
  for (const tab of rowsOf(run, 'OpenRank_1').values()) {
    if (tab.num === NO_TAB || rankPhase(tab, run, now) !== RankPhase.SETTLED) continue;
    const key = `${run.activityId}:${tab.ranktype}`;
    if (!isFirst(server, key)) continue;
    finalPlaces(server)[key] = firstPlaces(server, tab.ranktype, PLACES_SHOWN);
    const prizes = rowsOf(run, 'OpenRankGift_1', 1);
    server.standings.top(tab.ranktype, prizes.size).forEach(({ uid }, at) => {
      const prize = prizes.get(String(PRIZES + 1000 * tab.ranktype + at + 1));
      if (prize && stillPlays(server, uid)) sendPrize(server, uid, tab.name, at + 1, prize.rewards);
    });
  }
}

onActivity(ACTIVITY_RANK, {
  show: () => ({}),
  /** What has settled stays as it was paid. */
  result({ server, player }, run) {
    payTabs(server, run);
    const settled = [...rowsOf(run, 'OpenRank_1').values()].flatMap(({ ranktype: type }) => {
      const templateRank = finalPlaces(server)[`${run.activityId}:${type}`];
      const own = templateRank?.find(({ playerUid }) => playerUid === player.uid);
      return templateRank ? [[type, { type, templateRank, own }] as const] : [];
    });
    return { templateRankMap: Object.fromEntries(settled) };
  },
});

// Before the lords of the land live what they have missed while the server rested.
onPeriodEnd(
  'openingRanks',
  (server) => {
    const times = ofPanel(server, ACTIVITY_RANK).flatMap((run) =>
      [...rowsOf(run, 'OpenRank_1').values()].map((tab) => settlesAt(tab, run)),
    );
    return Math.min(...times.filter((time) => time > server.now));
  },
  (server) => {
    for (const run of ofPanel(server, ACTIVITY_RANK)) payTabs(server, run, Math.ceil(server.now));
  },
);
// A new world is some days old already: no turn comes for what has settled before it began.
everySecond((server) => {
  for (const run of ofPanel(server, ACTIVITY_RANK)) payTabs(server, run);
});
// The server may have rested when they settled.
onActivityEnd(ACTIVITY_RANK, (server, run) => {
  payTabs(server, run);
  const places = finalPlaces(server);
  for (const key of Object.keys(places)) if (key.startsWith(`${run.activityId}:`)) delete places[key];
});
onActivityEnd(ACTIVITY_CITY_WAR_RANK, (server, run) => {
  const [lords, legions] = splitList(run.define.param).map(Number);
  const { name } = run.plan;
  payRankPrizes(server, { ranking: lords, awards: lords, name, counts: ([start]) => start === run.start });
  payLegions(
    server,
    legionsByKills(server, run.start).map(({ uid }) => uid),
    legions,
    name,
  );
});
