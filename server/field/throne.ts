import { DAY } from '../../src/core/day';
import { citiesOf } from '../cities/cities';
import type { GameServer } from '../core/GameServer';
import { everyLegion, legionPowers } from '../legion/legions';
import { nextFounders } from '../lords/founders';
import { Contest, contestAt, FINAL_STAGE, throneWar, WAR_MAPS_OPEN_AT } from '../core/warCalendar';
import type { DeepReadonly } from '../core/Slices';

// The war for the throne: the strongest legions fight in two groups, on two evenings. `war` calls `groupLegions` a day
// before the first evening, and `endEvening` after each one. On the second evening the best two of both groups fight
// for the throne.

/** Most legions in a group: each map has this many start areas. */
const MOST_OF_GROUP = 4;
/** Legions of each group that fight for the throne on the second evening. */
const LEGIONS_FOR_THRONE = 2;

interface Legion {
  uid: number;
  /** Power of the legion when the groups were formed. */
  power: number;
  cities: number;
}

interface Throne {
  /** The midnight before the first evening, in server seconds; 0 before the first war. */
  start: number;
  /** A war for the throne has two evenings. Number of the current or next one: 1 or 2. */
  stage: number;
  groups: Legion[][];
  /** Uids of the legions after the second evening, the best first. */
  ranks: number[];
}

const noThroneWar = (): Throne => ({ start: 0, stage: 1, groups: [], ranks: [] });
export const throneOf = (server: GameServer): DeepReadonly<Throne> => server.world.look('throne', noThroneWar);

/**
 * The war for the throne for which `war` forms groups and decides missed evenings, from a day before its first evening
 * on. Returns the midnight before that evening, and undefined if there is no such war.
 */
export function dueThroneWar(server: GameServer): number | undefined {
  const start = isThroneUndecided(server) ? throneOf(server).start : throneWar(server);
  // In a new world the strongest legions are known only after the computer players have founded their legions.
  return server.now < start - DAY || nextFounders(server).length ? undefined : start;
}

/** Whether the last war for the throne is over but has no result, because the server was stopped meanwhile. */
function isThroneUndecided(server: GameServer): boolean {
  const { start, groups, ranks } = throneOf(server);
  const hasNoResult = groups.length > 0 && !ranks.length;
  const evenings = FINAL_STAGE;
  const isOver = server.now >= start + evenings * DAY;
  if (!hasNoResult || !isOver) return false;
  // In a season, servers fought on those evenings instead of legions: there is nothing to decide.
  return contestAt(server.season, start + WAR_MAPS_OPEN_AT) === Contest.LEGIONS;
}

/** Forms two groups of similar strength from the strongest legions, or one group if there are few. */
export function groupLegions(server: GameServer): void {
  const powers = legionPowers(server);
  const strongest = everyLegion(server)
    .sort((a, b) => powers[b.uid] - powers[a.uid] || b.level - a.level)
    .slice(0, 2 * MOST_OF_GROUP)
    .map(({ uid }) => ({ uid, power: Math.floor(powers[uid]), cities: citiesOf(server, uid).length }));
  // With eight legions, those with ranks 1, 4, 5 and 8 are the first group.
  const isInFirst = (_legion: Legion, i: number) => i % 4 === 0 || i % 4 === 3;
  const twoGroups = () => [strongest.filter(isInFirst), strongest.filter((legion, i) => !isInFirst(legion, i))];

  const throne = server.world.slice('throne', noThroneWar);
  // Removes the result of the last war.
  Object.assign(throne, noThroneWar());
  throne.start = throneWar(server);
  if (strongest.length) throne.groups = strongest.length > MOST_OF_GROUP ? twoGroups() : [strongest];
}

/**
 * Ends one of the two evenings of a war for the throne. `places` holds the legions of each group, the best first. After
 * the first evening, the best of both groups form the group that fights for the throne on the second one.
 */
export function endEvening(server: GameServer, places: number[][]): void {
  const throne = server.world.slice('throne', noThroneWar);
  const isSecondEvening = throne.stage === FINAL_STAGE;
  if (isSecondEvening) {
    throne.ranks = places.flat();
    return;
  }
  throne.stage = FINAL_STAGE;
  const legionsByUid = new Map(throne.groups.flat().map((legion) => [legion.uid, legion]));
  const groups = places.map((group) => group.map((uid) => legionsByUid.get(uid)!));
  const winners = groups.flatMap((group) => group.slice(0, LEGIONS_FOR_THRONE));
  const losers = groups.flatMap((group) => group.slice(LEGIONS_FOR_THRONE));
  // A few legions form only one group, which stays together.
  throne.groups = groups.length > 1 ? [winners, losers] : groups;
}
