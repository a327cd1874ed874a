import { OWN_REALM, REALMS } from '../field/realms';
import { DAY } from '../../src/core/day';
import { seeded } from '../../src/core/seeded';
import { clamp } from '../../src/engine/clamp';
import { CATEGORIES, COUNTS_END_BEFORE } from '../../src/pvp/seasonRules';
import { type Deed, onDeed } from '../tasks/deeds';
import type { GameServer } from '../core/GameServer';
import { nothingOwed, ofPeriod, type Owed, type PlayerNow } from '../core/records';
import { RIVALS, isSeasonOn, type Season } from '../core/season';
import type { DeepReadonly } from '../core/Slices';
import { isComputerPlayer } from '../core/uids';

// The rivalry of the four servers of a season: players earn points for their server by work, such as battles and hunts
// (`countSeasonWork`). The other three servers are simulated: their work is computed from the strength of the server
// and the time that has passed. `serverRankings` ranks the players and legions.

/** Kinds of work that earn points for a server, in the order of `CATEGORIES`. */
export enum Work {
  CITY_WAR,
  BATTLE,
  HUNT,
  GATHERING,
  ARENA,
  RECRUITMENT,
  TASK,
  TREASURE,
}

/** How often the computer players of an average server do each kind of work in a day. */
const WORK_PER_DAY = [40, 900, 700, 500, 600, 300, 800, 120];
/** Points for each kind of work. */
const POINTS_FOR_WORK = [25, 1, 2, 2, 2, 3, 2, 8];

interface Rivalry {
  issue: number;
  /** Work of this server's players, by day of the season and kind of work. */
  days: Record<number, number[]>;
  /** Points of each player, by uid. */
  points: Record<number, number>;
  /** When each player reached his points, by uid. */
  since?: Record<number, number>;
}

const emptyRivalry = (): Rivalry => ({ issue: 0, days: {}, points: {}, since: {} });
export const readRivalry = ({ world }: GameServer, { issue }: Season): DeepReadonly<Rivalry> => {
  const record = world.look('rivalry', emptyRivalry);
  return record.issue === issue ? record : emptyRivalry();
};

/** A player's record for a season. */
export interface Part {
  issue: number;
  /** How often the player has done each kind of work. */
  counts: number[];
  /** Work that achievements count in detail, by keys that begin with a `Detail`. */
  details?: Record<string, number>;
  /** Claimed goals: those that are renewed with each season, and those that can be claimed only once. */
  taken: { season: Record<string, number>; forever: Record<string, number> };
}

let unclaimedRewards: (someone: PlayerNow, last: Part) => Owed = nothingOwed;

/** Sets the function that returns a player's unclaimed rewards when a season is over. */
export function setUnclaimedRewards(goals: typeof unclaimedRewards): void {
  unclaimedRewards = goals;
}

/** A player's record for the current season. Between two seasons the record is empty. */
export const partOf = ofPeriod<Part>(
  'rivalry',
  'issue',
  ({ server }) => (server.season?.issue ?? 0) + (isSeasonOn(server) ? 0 : 0.5),
  (_someone, { taken }) => ({ counts: [], details: {}, taken: { season: {}, forever: taken?.forever ?? {} } }),
  (someone, last) => unclaimedRewards(someone, last),
);

/** Points for each kind of work. */
export const pointsFor = (counts: readonly number[]): number[] => counts.map((count, i) => count * POINTS_FOR_WORK[i]);
export const pointsOf = (counts: readonly number[]): number =>
  pointsFor(counts).reduce((sum, points) => sum + points, 0);

const countsEnd = ({ end }: Season): number => end - COUNTS_END_BEFORE;

export const dayOf = ({ start }: Season, now: number): number => Math.floor((now - start) / DAY);

/**
 * Counts work of a player, such as a hunt, for himself and for this server. Achievements ask for its `details`, such as
 * the level of the monster. `times` is 0 for work that is not finished: only the details count then.
 */
export function countSeasonWork(
  server: GameServer,
  uid: number,
  kind: Work,
  times = 1,
  details: Record<string, number> = {},
): void {
  const { season, now } = server;
  const player = !isComputerPlayer(uid) && isSeasonOn(server) ? server.playerByUid(uid) : null;
  if (!season || !player) return;
  const ownRecord = partOf({ server, player, now });
  ownRecord.counts[kind] = (ownRecord.counts[kind] ?? 0) + times;
  const ownDetails = (ownRecord.details ??= {});
  for (const [key, value] of Object.entries(details)) ownDetails[key] = (ownDetails[key] ?? 0) + value;

  const isTooLateForServer = now >= countsEnd(season);
  if (!times || isTooLateForServer) return;
  const rivalry = server.world.slice('rivalry', emptyRivalry);
  const isNewSeason = rivalry.issue !== season.issue;
  if (isNewSeason) Object.assign(rivalry, emptyRivalry(), { issue: season.issue });
  const workOfDay = (rivalry.days[dayOf(season, server.now)] ??= CATEGORIES.map(() => 0));
  workOfDay[kind] += times;
  rivalry.points[uid] = (rivalry.points[uid] ?? 0) + times * POINTS_FOR_WORK[kind];
  (rivalry.since ??= {})[uid] = server.now;
}

/** Counts a deed as this kind of work, as often as it was done or only `once`. */
export function countAsWork(deed: Deed, kind: Work, once = false): void {
  onDeed(deed, ({ server, player }, times) => countSeasonWork(server, player.uid, kind, once ? 1 : times));
}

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
