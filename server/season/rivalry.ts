import { DAY } from '../../src/core/day';
import { CATEGORIES, COUNTS_END_BEFORE } from '../../src/pvp/season/seasonRules';
import { type Deed, onDeed } from '../tasks/deeds';
import type { GameServer } from '../core/GameServer';
import { nothingOwed, ofPeriod, type Owed, type PlayerNow } from '../core/records';
import { isSeasonOn, type Season } from '../core/season';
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
export const partOf = ofPeriod<Part>({
  name: 'rivalry',
  periodField: 'issue',
  currentPeriod: ({ server }) => (server.season?.issue ?? 0) + (isSeasonOn(server) ? 0 : 0.5),
  resetFields: (_someone, { taken }) => ({
    counts: [],
    details: {},
    taken: { season: {}, forever: taken?.forever ?? {} },
  }),
  unclaimedRewards: (someone, last) => unclaimedRewards(someone, last),
});

/** Points for each kind of work. */
export const pointsFor = (counts: readonly number[]): number[] => counts.map((count, i) => count * POINTS_FOR_WORK[i]);
export const pointsOf = (counts: readonly number[]): number =>
  pointsFor(counts).reduce((sum, points) => sum + points, 0);

export const countsEnd = ({ end }: Season): number => end - COUNTS_END_BEFORE;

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
