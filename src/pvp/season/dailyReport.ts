import { TemplateReader } from '../../core/TemplateReader';
import { CrossServerLogic } from './CrossServerLogic';
import type { ValuesByPeriod, Values } from './FourWarWgbyLogic';
import { LAST_POINTS, POINTS } from './seasonRules';

// The daily report of a season (contest of four servers): the servers by their points, the first player of each
// ranking, and the players who have earned the most points for this server. `report` is what the server sends with the
// progress of all servers: `{ s12_ldrank: { 37: 500, last37: 420 }, dayrank: { 1001_Anna_5_3: 3 }, contrirank: {
// 1001_Anna_5: 80 } }`.

/** A server's points of today by category, its points of yesterday, and its place of yesterday. */
export interface ServerDay extends Values {
  sid: number;
}

export interface Leader {
  ranktype: number;
  playerUid: number;
  name: string;
  icon: string;
}

export interface Contributor {
  playerUid: number;
  name: string;
  icon: string;
  val: number;
}

/** Kind of the values that name the leaders of the rankings. Each new daily report has them. */
export const REPORT_LEADERS = 'dayrank';

/** The four servers by their points of today, with their places of yesterday. */
export function serversByPoints(report: ValuesByPeriod): ServerDay[] {
  const serverIds = Object.keys(CrossServerLogic.inst.mapServerInfo)
    .map(Number)
    .sort((a, b) => a - b);
  // The report has the points of server 12 under "s12_ldrank". A server without points is missing there.
  const servers = serverIds.map((sid): ServerDay => ({
    [POINTS]: 0,
    [LAST_POINTS]: 0,
    ...report[`s${sid}_ldrank`],
    sid,
  }));

  // The places of yesterday. Servers without points had none.
  servers.sort((a, b) => b[LAST_POINTS] - a[LAST_POINTS]);
  for (const [i, server] of servers.entries()) if (server[LAST_POINTS] > 0) server.lastRank = i + 1;
  return servers.sort((a, b) => b[POINTS] - a[POINTS]);
}

/** The first player of each ranking of players; an empty entry for a ranking without players. */
export function leadersOf(report: ValuesByPeriod): Leader[] {
  // A leader is "uid_name_icon_ranking", with the ranking as value.
  const leaders = Object.entries(report[REPORT_LEADERS] ?? {});
  const leaderOfRanking = new Map(
    leaders.map(([leader, ranking]) => [ranking, readPerson(leader, { fieldsBehindName: 2 })]),
  );
  const nobody = { playerUid: 0, name: '', icon: '' };
  return TemplateReader.getTemplateArray(TemplateReader.CROSSS_RANK)
    .filter(({ mark: isOfLegions, enable }) => !isOfLegions && enable === 1)
    .sort((a, b) => a.ranktype - b.ranktype)
    .map(({ ranktype }) => ({ ranktype, ...(leaderOfRanking.get(ranktype) ?? nobody) }));
}

/** The players who have earned the most points for this server. The report has them as "uid_name_icon". */
export const contributorsOf = (report: ValuesByPeriod): Contributor[] =>
  Object.entries(report.contrirank ?? {})
    .map(([player, points]) => ({ ...readPerson(player, { fieldsBehindName: 1 }), val: points }))
    .sort((a, b) => b.val - a.val);

/**
 * Reads a key like "uid_name_icon…". The name may contain "_" too, so `fieldsBehindName` says how many fields there are
 * from the icon to the end.
 */
function readPerson(
  key: string,
  { fieldsBehindName }: { fieldsBehindName: number },
): { playerUid: number; name: string; icon: string } {
  const fields = key.split('_');
  const nameEnd = fields.length - fieldsBehindName;
  return { playerUid: Number(fields[0]), name: fields.slice(1, nameEnd).join('_'), icon: fields[nameEnd] };
}
