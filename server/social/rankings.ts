import { UNRANKED } from '../../src/pvp/arenaRules';
import { reputationStage } from '../../src/player/rules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { attributesOf, EXPERIENCE, LEVEL, POWER } from '../player/attributes';
import { climberOf } from '../contests/climber';
import { laddersOf } from '../contests/ladder';
import type { Context } from '../core/Context';
import { OWN_REALM } from '../field/realms';
import { framesOf } from '../player/frames';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { contestRanking } from '../legion/legionContests';
import { legionPlaces, legionRanking } from '../legion/legionRankings';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { arrowOf, rememberPlaces } from '../cities/risers';
import { warHeroOf, warHeroesSince } from '../cities/warHeroes';
import { everySecond } from '../core/seconds';
import { LEVEL_RANKING, POWER_RANKING, rankBy, type Ranked, type Standings } from '../core/Standings';
import { row, table } from '../core/tables';
import { breakingRanksOf } from '../modes/breakingRanks';
import { countClearedCities } from '../campaign/campaign';
import { endlessTrialOf } from '../modes/endlessTrial';
import { rankOfPlayer } from '../profile/military';
import { reputationOf } from '../profile/reputation';
import { strongestOf, teamPower } from '../heroes/heroPower';

// The rankings of players, and what clients show of them. `RANKINGS` has the rule of each ranking. Only the power
// ranking contains every player: the others take names, pictures and levels from it.

/** A player's score, most important value first, and the columns that the ranking shows beside his name. */
interface Entry {
  score: number[];
  columns: (string | number)[];
  /** Id of the hero that the entry is about, if it is not about the player himself. */
  about?: number;
}

const MAX_PLACES = 100;
const LEGION_CONTEST = -203;
const ARENA = 701;
const WAR_HEROES = 8301;

/** Computes a player's entry for each type of ranking. Null if he does not appear in it. */
const RANKINGS: Record<number, (player: Player) => Entry | null> = {
  [POWER_RANKING]: (player) => {
    // Power is computed at login and after every reply. Until then, compute it here.
    const power = attributesOf(player)[POWER] || teamPower(player);
    return { score: [power], columns: [power] };
  },
  [LEVEL_RANKING]: (player) => {
    const { [LEVEL]: level, [EXPERIENCE]: experience } = attributesOf(player);
    return { score: [level, experience], columns: [level] };
  },
  103: (player) => {
    const { level, exp } = reputationOf(player);
    return { score: [reputationStage([...table('REPUTATION').values()], level, exp), exp], columns: [level] };
  },
  104: (player) => {
    const { id, exp } = rankOfPlayer(player);
    return { score: [id, exp], columns: [row('MILITARY', id)?.name ?? ''] };
  },
  301: (player) => {
    const { id, power } = strongestOf(player);
    return id ? heroEntry(id, power) : null;
  },
  302: (player) => {
    const [best] = Object.values(heroesOf(player)).sort((a, b) => b.star - a.star);
    return best && heroEntry(best.id, best.star);
  },
  401: (player) => {
    const cities = countClearedCities(player);
    return cities ? { score: [cities], columns: [cities] } : null;
  },
  /** The score begins with the start of the event, so entries of the latest event come first. */
  [WAR_HEROES]: (player) => {
    const { start, kills } = warHeroOf(player);
    return kills ? { score: [start, kills], columns: [kills] } : null;
  },
  502: (player) => {
    const { high } = endlessTrialOf(player);
    return high ? { score: [high], columns: [high] } : null;
  },
  504: (player) => {
    const { layer, beaten } = breakingRanksOf(player);
    return layer > 1 ? { score: [layer, beaten.length], columns: [layer] } : null;
  },
};

const heroEntry = (id: number, score: number): Entry => ({
  score: [score],
  columns: [row('HERO', id)?.name ?? '', score],
  about: id,
});

export type Place = Init<Messages['ProtoActivity.TemplateRank']>;
type Shown = Pick<Entry, 'columns' | 'about'>;

const paramOf = (name: string, { columns, about }: Shown): Place => ({
  param: [name, ...columns].join(':'),
  addData: about ? String(about) : '',
});

for (const [type, entryOf] of Object.entries(RANKINGS)) {
  rankBy(Number(type), (player, now) => {
    const entry = entryOf(player);
    if (!entry) return null;
    const { score, columns, about } = entry;
    const { name, icon } = profileOf(player);
    if (Number(type) !== POWER_RANKING) return { score, shown: { columns, about } satisfies Shown, name };
    // The power ranking contains every player. Other rankings take name, picture and level from it.
    const person: Place = {
      playerUid: player.uid,
      icon,
      headFrame: String(framesOf(player, now).worn),
      lv: attributesOf(player)[LEVEL],
      serverId: OWN_REALM,
    };
    return { score, shown: { ...person, ...paramOf(name, entry) }, name };
  });
}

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

/**
 * The ranking of the arena. The arena has several stages, each with its own ladder of players: the ranking shows the
 * ladder on which the player is. If he has no place on it yet, he is shown after its end.
 */
function arenaRanking({ server, player }: Context, maxCount: number): Init<Messages['ProtoActivity.TemplateRanks']> {
  const { stage } = climberOf(player);
  const { places: ladder } = laddersOf(server)[stage - 1];
  const firstUids = ladder.slice(0, maxCount);
  // The power ranking contains the names, pictures and levels of all players.
  const powerEntries = server.standings.among(POWER_RANKING, [...firstUids, player.uid]);
  const placeOf = (uid: number, rank: number): Place => ({
    ...(powerEntries.get(uid)?.shown as Place),
    rank,
    // The client reads the stage after the comma.
    addData: `0,${stage}`,
  });
  const ownRank = ladder.indexOf(player.uid) + 1;
  return {
    type: ARENA,
    templateRank: firstUids.map((uid, i) => placeOf(uid, i + 1)),
    own: placeOf(player.uid, ownRank || UNRANKED),
  };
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
