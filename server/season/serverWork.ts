import { OWN_REALM, REALMS } from '../field/realms';
import { DAY } from '../../src/core/day';
import { seeded } from '../../src/core/seeded';
import { clamp } from '../../src/engine/clamp';
import { CATEGORIES } from '../../src/pvp/season/seasonRules';
import type { GameServer } from '../core/GameServer';
import { type Season } from '../core/season';
import { RIVALS } from '../core/rivals';
import { readRivalry, countsEnd } from './rivalry';

// How much the players of each server have worked in the season, such as hunted. The other servers are simulated: the
// work of their computer players grows evenly through the day.

/** How often the computer players of an average server do each kind of work in a day. */
const WORK_PER_DAY = [40, 900, 700, 500, 600, 300, 800, 120];

/** A random number from 0 to 1, which is always the same for the same `seeds`. */
export const seededRandom = (...seeds: number[]): number => {
  const random = seeded(seeds.reduce((sum, seed) => (sum * 8191 + seed) % 2_147_483_647, 7));
  random();
  return random();
};

/**
 * How often the players of a server did each kind of work, such as hunting, on one day of the season, up to `now`. The
 * work of computer players grows evenly through the day.
 */
export function workOnDay(server: GameServer, season: Season, realm: number, day: number, now = server.now): number[] {
  const workOfPlayers = realm === OWN_REALM ? readRivalry(server, season).days[day] : undefined;
  // From 0 to 1. Day 0 is the first one of the season.
  const passedDays = (Math.min(now, countsEnd(season)) - season.start) / DAY;
  const shareOfDayPassed = clamp(passedDays - day, 0, 1);
  const workOfComputerPlayers = (usualWork: number, kind: number) => {
    // From 75 to 125 percent of the usual work.
    const variation = 0.75 + seededRandom(season.issue, realm, day, kind) / 2;
    return Math.floor(usualWork * RIVALS[realm].strength * variation * shareOfDayPassed);
  };
  return WORK_PER_DAY.map((usualWork, kind) => workOfComputerPlayers(usualWork, kind) + (workOfPlayers?.[kind] ?? 0));
}

const sumByCategory = (lists: readonly number[][]): number[] =>
  CATEGORIES.map((_category, i) => lists.reduce((sum, counts) => sum + counts[i], 0));

/** Work of a server on the days from `from` up to, but not including, `to`. */
export const workOnDays = (
  server: GameServer,
  season: Season,
  realm: number,
  [from, to]: readonly [number, number],
  now = server.now,
): number[] =>
  sumByCategory(
    Array.from({ length: Math.max(0, to - from) }, (_, i) => workOnDay(server, season, realm, from + i, now)),
  );

/** Work of a server since the season began. */
export const workOfServer = (server: GameServer, season: Season, realm: number, now = server.now): number[] =>
  workOnDays(server, season, realm, [0, Math.ceil((Math.min(now, countsEnd(season)) - season.start) / DAY)], now);

export const workOfAllServers = (server: GameServer, season: Season, now = server.now): number[] =>
  sumByCategory(REALMS.map((realm) => workOfServer(server, season, realm, now)));
