import { citiesOf } from '../cities/cities';
import type { Context } from '../core/Context';
import { OWN_REALM } from '../field/realms';
import { takersIn } from '../field/plots';
import type { GameServer } from '../core/GameServer';
import { existingPlayer } from '../core/Player';
import { everyLegion, type Legion, leaderOf, legionPowers, membershipOf } from './legions';
import { profileOf } from '../player/profile';
import { arrowOf } from '../cities/risers';
import { warHeroesSince } from '../cities/warHeroes';

// Rankings of legions by power, land, cities and kills.

/** `type` of each ranking. */
const BY_POWER = 201;
const BY_LAND = 202;
const BY_CITIES = 203;
const BY_KILLS = 8302;
const KILLS_OF_PLAYERS = 8301;

/**
 * The value by which each ranking sorts legions. Legions with equal values are sorted by power, and those with 0 are
 * left out.
 */
const MEASURES: Record<number, (server: GameServer) => (legion: Legion) => number> = {
  // Equal for all legions, so their power decides.
  [BY_POWER]: () => () => 1,
  [BY_LAND]: (server) => {
    const takers = takersIn(server, OWN_REALM);
    return ({ members }) => takers.filter((uid) => members[uid]).length / takers.length;
  },
  [BY_CITIES]: (server) => (legion) => citiesOf(server, legion.uid).length,
  [BY_KILLS]: (server) => killsOf(server, warHeroesSince(server)),
};

/** Returns the kills of a legion's members in the event that began at `eventStart`. */
const killsOf =
  ({ standings }: GameServer, eventStart?: number) =>
  ({ members }: Legion) =>
    [...standings.among(KILLS_OF_PLAYERS, Object.keys(members).map(Number)).values()].reduce(
      (sum, { score: [start, kills] }) => sum + (start === eventStart ? kills : 0),
      0,
    );

/** Legions that have kills in the city wars of an event, in the order of the ranking. */
export function legionsByKills(server: GameServer, eventStart: number): Legion[] {
  return legionsInOrder(server, BY_KILLS, killsOf(server, eventStart)).map(({ legion }) => legion);
}

/** The legions of a ranking with their values, the best first. */
function legionsInOrder(server: GameServer, type: number, measure = MEASURES[type](server)) {
  const powers = legionPowers(server);
  return everyLegion(server)
    .map((legion) => ({ legion, value: measure(legion), power: powers[legion.uid] }))
    .filter(({ value }) => value > 0)
    .sort((a, b) => b.value - a.value || b.power - a.power);
}

/** Uids of the legions in each ranking, the best first. */
export const legionPlaces = (server: GameServer): Record<string, number[]> =>
  Object.fromEntries(
    Object.keys(MEASURES).map((type) => [type, legionsInOrder(server, Number(type)).map(({ legion }) => legion.uid)]),
  );

/** A ranking of legions for clients, with its first `count` places; null for other types of rankings. */
export function legionRanking({ server, player }: Context, type: number, count: number) {
  if (!Object.hasOwn(MEASURES, type)) return null;
  const ranking = legionsInOrder(server, type).map(({ legion, value, power }, i) => {
    const rank = i + 1;
    const leader = existingPlayer(server, leaderOf(legion));
    const { name: leaderName, icon } = profileOf(leader);
    return {
      rank,
      playerUid: leader.uid,
      icon,
      param: [legion.name, ...columnsOf(type, leaderName, value, power)].join(':'),
      addData: String(legion.uid),
      // Whether the legion has risen or fallen.
      ch: arrowOf(server, type, legion.uid, rank),
    };
  });
  const own = ranking.find(({ addData }) => addData === String(membershipOf(player).legion));
  return { type, templateRank: ranking.slice(0, count), own };
}

/** What a ranking shows beside a legion's name. `value` is what it counts: land, cities or kills. */
function columnsOf(type: number, leaderName: string, value: number, power: number): (string | number)[] {
  switch (type) {
    case BY_LAND:
      return [leaderName, value];
    case BY_CITIES:
      return [value, power];
    case BY_KILLS:
      return [value];
    default:
      return [leaderName, power];
  }
}
