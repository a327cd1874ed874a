import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { Context } from '../core/Context';
import { OWN_REALM } from '../field/realms';
import { on } from '../core/handlers';
import { contestRanking } from '../legion/legionContests';
import { legionPlaces, legionRanking } from '../legion/legionRankings';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { arrowOf, rememberPlaces } from '../cities/risers';
import { warHeroesSince } from '../cities/warHeroes';
import { everySecond } from '../core/seconds';
import { POWER_RANKING, type Ranked, type Standings } from '../core/Standings';
import { WAR_HEROES, RANKINGS, type Place, type Shown, paramOf } from './rankingRules';
import { ARENA, arenaRanking } from './arenaRanking';
import { row } from '../core/tables';

// The rankings of players for clients, with pictures, ranks and arrows. `rankingRules` has the rule of each ranking.

const MAX_PLACES = 100;
const LEGION_CONTEST = -203;

/**
 * The entries of a ranking as the client shows them, with the players' pictures and levels. Only the entries of the
 * power ranking contain these, so those of other rankings take them from there.
 */
function placesOf(standings: Standings, entries: readonly Ranked[]): Place[] {
  // Older versions stored complete places in all rankings.
  const isComplete = (shown: unknown): shown is Place => Object.hasOwn(shown as object, 'param');
  const incompleteUids = entries.flatMap(({ uid, shown }) => (isComplete(shown) ? [] : uid));
  const powerEntries = standings.among(POWER_RANKING, incompleteUids);
  return entries.map(({ uid, name, shown }) =>
    isComplete(shown) ? shown : { ...(powerEntries.get(uid)?.shown as Place), ...paramOf(name, shown as Shown) },
  );
}

everySecond((server) =>
  rememberPlaces(server, () => ({
    ...Object.fromEntries(
      Object.keys(RANKINGS).map((type) => [type, server.standings.top(Number(type), MAX_PLACES).map(({ uid }) => uid)]),
    ),
    ...legionPlaces(server),
  })),
);

/** The present first places of a ranking. */
export const firstPlaces = ({ standings }: GameServer, type: number, count: number): Place[] =>
  placesOf(standings, standings.top(type, count)).map((place, at) => ({ ...place, rank: at + 1 }));

/** A player's place in the power ranking. */
export function powerRank({ server }: Context, player: Player): number {
  return server.standings.of(POWER_RANKING, player.uid)?.rank ?? 0;
}

/**
 * The ranking that a player has opened: its first places, or the players whose names contain `searchText`. Also
 * contains his own place.
 */
export function rankingPage(
  { server, player }: Context,
  type: number,
  maxCount = MAX_PLACES,
  searchText = '',
): Init<Messages['ProtoActivity.TemplateRanks']> {
  const { standings } = server;
  const count = Math.min(maxCount, MAX_PLACES);
  const rankOf = ({ uid }: Ranked) => standings.of(type, uid)!.rank;
  const rankInFullList = (_entry: Ranked, index: number) => index + 1;
  const listed = searchText
    ? rankedPlaces(server, type, standings.named(type, searchText, count), rankOf)
    : rankedPlaces(server, type, standings.top(type, count), rankInFullList);
  const ownEntry = standings.of(type, player.uid);
  const [own] = rankedPlaces(server, type, ownEntry ? [ownEntry] : [], rankOf);
  return { type, templateRank: listed, own };
}

/** Entries of a ranking as the client shows them, with their ranks. */
function rankedPlaces(
  server: GameServer,
  type: number,
  entries: Ranked[],
  rankOf: (entry: Ranked, index: number) => number,
): Place[] {
  // The ranking of war heroes still contains players of earlier events. Their score begins with the start of the event.
  const eventStart = type === WAR_HEROES ? warHeroesSince(server) : undefined;
  const current = type === WAR_HEROES ? entries.filter(({ score: [start] }) => start === eventStart) : entries;
  return placesOf(server.standings, current).map((place, index) => {
    const entry = current[index];
    const rank = rankOf(entry, index);
    // `ch` says whether the player has risen or fallen since the day began.
    return { ...place, rank, ch: arrowOf(server, type, entry.uid, rank) };
  });
}

on('ProtoActivity_ActivityGetRankReq', ({ rankType, count, serverId }, context) => {
  const most = Math.min(count || MAX_PLACES, MAX_PLACES);
  if (rankType === ARENA) return { rankType, rank: arenaRanking(context, most) };
  const legions =
    rankType === LEGION_CONTEST ? contestRanking(context, rankType, most) : legionRanking(context, rankType, most);
  if (legions) return { rankType, rank: legions };
  const here = Object.hasOwn(RANKINGS, rankType) && (!serverId || serverId === OWN_REALM);
  return { rankType, rank: here ? rankingPage(context, rankType, count || MAX_PLACES) : { type: rankType >>> 0 } };
});

on('ProtoActivity_ActivitySearchRankReq', ({ name }, context) => ({
  rank: rankingPage(context, POWER_RANKING, MAX_PLACES, name),
}));

// Numbers of players

/** Ranking of players by the number of campaign cities in which they have won all stages. */
const CLEARED_CITIES_RANKING = 401;

/** Number of players who have won all stages of each of these cities. */
on('ProtoInstance_InstanceGetCrossNumReq', ({ cityIds }, { server }) => {
  const cities = [...new Set(cityIds)].filter((id) => row('CITY', id));
  return { nums: Object.fromEntries(cities.map((id) => [id, server.standings.count(CLEARED_CITIES_RANKING, id)])) };
});
