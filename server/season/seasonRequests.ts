import { OWN_REALM } from '../field/realms';
import { SERVER_RANKING } from '../../src/pvp/season/seasonRules';
import { BEST_SHOWN } from './dailyReport';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { membershipOf } from '../legion/legions';
import { need } from '../core/Refusal';
import { Work } from './rivalry';
import { workOfAllServers } from './serverWork';
import { rankingOfAllServers, type Place, contributors } from './serverRankings';
import { nextSeason, isSeasonOn, type Season, lastResultSeen } from '../core/season';
import { flagOf, RIVALS } from '../core/rivals';
import { table } from '../core/tables';
import { seasonResults } from './seasonResults';
import { serverTotals } from './seasonEnds';

// What players see of the rankings of a season, of its result, and of past and next seasons

const placeRecord = ({ uid, name, icon, value, realm }: Place, index: number) => ({
  rank: index + 1,
  playerUid: uid,
  name,
  icon,
  value,
  serverId: realm,
});

/** The first places of a ranking, and the place of the player, his legion or his server. */
on('ProtoCrossRank_CrossRankInfoReq', ({ rankType, count }, { server, player }) => {
  const { season } = server;
  need(season && isSeasonOn(server));
  const isOfServers = rankType === SERVER_RANKING.type;
  const places = isOfServers
    ? serverPlaces(server, season)
    : rankingOfAllServers(server, season, rankType).map(placeRecord);
  const isOfLegions = [...table('CROSSS_RANK').values()].some(({ ranktype, mark }) => ranktype === rankType && mark);
  const playerOrLegion = isOfLegions ? membershipOf(player).legion : player.uid;
  const ownUid = isOfServers ? OWN_REALM : playerOrLegion;
  return {
    rankType,
    rank: {
      templateRank: places.slice(0, count),
      own: places.find(({ playerUid }) => playerUid === ownUid),
    },
  };
});

const serverPlaces = (server: GameServer, season: Season) =>
  serverTotals(server, season, server.now).map(({ realm, value }, i) => ({
    rank: i + 1,
    playerUid: realm,
    value,
    serverId: realm,
    icon: flagOf(realm),
    name: RIVALS[realm].name,
  }));

/** Kinds of work that the season's result lists for all four servers, by the id of their entry. */
const EVENTS = { 502: Work.CITY_WAR, 503: Work.BATTLE, 504: Work.HUNT, 505: Work.TREASURE, 507: Work.RECRUITMENT };

/**
 * The result of a season: the servers by their points, the best players of this server, and what all servers have done.
 */
on('ProtoCrossRank_CrossServerResultReq', (_request, { server, now }) => {
  const { season } = server;
  need(season && now >= season.end);
  const done = workOfAllServers(server, season, season.end);
  return {
    issue: season.issue,
    fourRank: serverPlaces(server, season),
    gloryList: contributors(server, season).slice(0, BEST_SHOWN).map(placeRecord),
    memorabilia: Object.entries(EVENTS).map(([kind, work]) => ({ playerUid: Number(kind), value: done[work] })),
  };
});

on('ProtoCrossRank_UpdateResultStateReq', (_request, { server, player }) => {
  if (server.season) lastResultSeen(player).seen = server.season.issue;
});

// Next and past seasons

const PICTURES = 'season:trophy';

on('ProtoFourWar_FourWarPreInfoReq', (_request, { server }) => {
  const { issue, start } = nextSeason(server);
  return { info: `${issue}|${start}|${PICTURES}` };
});

/** Result of a past season. `season` is 0 for the latest one. */
on('ProtoFourWar_FourWarHistoryInfoReq', ({ season }, { server }) => {
  const { all: results } = seasonResults(server);
  const latest = Math.max(0, ...Object.keys(results).map(Number));
  const wanted = season || latest;
  const { place = 0, best = [] } = results[wanted] ?? {};
  // Commas separate the fields of an entry.
  const entries = best.map(({ type, realm, name, value }) => [type, realm, name.replaceAll(',', ' '), value].join());
  return { season: wanted, total: latest, rank: place, info: `${wanted}||${entries.join('|')}` };
});
