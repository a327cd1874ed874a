import { CATEGORIES, LAST_POINTS, POINTS } from '../../src/pvp/season/seasonRules';
import type { GameServer } from '../core/GameServer';
import type { Season } from '../core/season';
import { table } from '../core/tables';
import { REALMS } from '../field/realms';
import { dayOf, pointsFor, pointsOf } from './rivalry';
import { workOnDay } from './serverWork';
import { rankingOfAllServers, type Place, contributors } from './serverRankings';

/** The report's numbers, by section and key. Values can only be numbers, so the keys describe the players. */
type Report = Record<string, Record<string, number>>;

/** How many of this server's best contributors the daily report and the result of the season list. */
export const BEST_SHOWN = 10;
const SECONDS_BETWEEN_REPORTS = 60;

/** The latest daily report, and when it was made. */
const reports = new WeakMap<GameServer, { time: number; records: Report }>();

const keyOfPlayer = ({ uid, name, icon }: Place): string => `${uid}_${name}_${icon}`;

/**
 * The daily report of a season: today's points of each server, the leader of each player ranking, and the players who
 * have earned the most points for this server. A new report is made at most once a minute.
 */
export function dailyReport(server: GameServer, season: Season): Report {
  const report = reports.get(server);
  const isOfToday = report && dayOf(season, report.time) === dayOf(season, server.now);
  const isRecent = report && Math.abs(server.now - report.time) < SECONDS_BETWEEN_REPORTS;
  if (isOfToday && isRecent) return report.records;

  const pointsOfServers = REALMS.map((realm) => [`s${realm}_ldrank`, pointsToday(server, season, realm)]);
  const bestContributors = contributors(server, season)
    .slice(0, BEST_SHOWN)
    .map((contributor) => [keyOfPlayer(contributor), contributor.value]);

  const leaders: Record<string, number> = {};
  for (const { ranktype: ranking, mark: isOfLegions, enable: isShown } of table('CROSSS_RANK').values()) {
    if (isOfLegions || !isShown) continue;
    const [leader] = rankingOfAllServers(server, season, ranking);
    if (leader) leaders[`${keyOfPlayer(leader)}_${ranking}`] = ranking;
  }

  const records = {
    ...Object.fromEntries(pointsOfServers),
    dayrank: leaders,
    contrirank: Object.fromEntries(bestContributors),
  };
  reports.set(server, { time: server.now, records });
  return records;
}

/** Points of a server today, in total and for each kind of work, and its total of yesterday. */
function pointsToday(server: GameServer, season: Season, realm: number) {
  const today = dayOf(season, server.now);
  const work = workOnDay(server, season, realm, today);
  const pointsYesterday = today ? pointsOf(workOnDay(server, season, realm, today - 1)) : 0;
  const points = pointsFor(work);
  const pointsByCategory = Object.fromEntries(CATEGORIES.map(({ key }, i) => [key, points[i]]));
  return { sid: realm, [POINTS]: pointsOf(work), [LAST_POINTS]: pointsYesterday, ...pointsByCategory };
}
