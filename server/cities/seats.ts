import { postsOf, LOWEST_RANK } from '../../src/worldmap/seatRules';
import { BattleType } from '../../src/core/BattleType';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { row, type Row, table } from '../core/tables';

// Posts are offices in cities. Players hold them, defend them against challengers and are paid for them.

export const SEAT_BATTLE = BattleType.COMBAT_TYPE_OFFICER;
const GUARD_LEVELS = [20, 35, 50];

/** A player's record as an officer. It remains when he leaves his post. */
interface Officer {
  rank: number;
  /** "city:index" of the post that the player holds; empty without a post. */
  seat: string;
  /** Pay that the player has earned and not collected yet. */
  aside: string;
  /** Ids of the heroes that have fallen in challenges. */
  fallen: number[];
  reports: string[];
  /** When the player's teams have recovered from their last challenge, in server seconds. */
  restsUntil: number;
  /** Seconds that the player has spent in former posts. */
  served: number;
  /** Number of times that the player has won each post, by post id. */
  won: Record<string, number>;
}

export const officeOf = (player: Player): Officer =>
  player.slice('officer', () => ({
    rank: LOWEST_RANK,
    seat: '',
    aside: '',
    fallen: [],
    reports: [],
    restsUntil: 0,
    served: 0,
    won: {},
  }));

/**
 * Post, rank and city that other players see beside his name; null for a player without a post who still has the lowest
 * rank.
 */
export function titleOf(player: Player): [post: number, rank: number, city: number] | null {
  const { seat: postKey, rank } = officeOf(player);
  if (!postKey && rank <= LOWEST_RANK) return null;
  return [postAt(postKey)?.id ?? 0, rank, postKey ? placeOf(postKey)[0] : 0];
}

export function nextRank(rank: number): Row<'CITYOFFICERLEVEL'> | undefined {
  return [...table('CITYOFFICERLEVEL').values()].find(({ id }) => id > rank);
}

export interface Seat {
  /** Uid of the holder; 0 if the city's guards defend the post. */
  uid: number;
  since: number;
  /** Time up to which the holder's pay has been credited, in server seconds. */
  paidFrom: number;
  /** Pay per minute. */
  pay: string;
  /** Heroes of each defending team, in the form of `Group.heroes`. */
  teams: string[];
  /** Health of wounded defenders in hundredths of a percent, by hero uid or `guardKey`. Valid until `healed`. */
  wounds: Record<string, number>;
  healed: number;
  /** End of the defence bonus that a new holder gets, in server seconds. */
  strongUntil: number;
}

export const emptySeat = (): Seat => ({
  uid: 0,
  since: 0,
  paidFrom: 0,
  pay: '',
  teams: [],
  wounds: {},
  healed: 0,
  strongUntil: 0,
});

interface Seats {
  all: Record<string, Seat>;
  /** Game day for which `favours` were chosen. */
  day: number;
  /** Today's additional pay by city id: all officers of the city also receive the pay of this post. */
  favours: Record<string, number>;
  /** Whether computer players have taken their first posts in this world. */
  isSettled: boolean;
}
export const seatsOf = (server: GameServer): Seats =>
  server.world.slice('seats', () => ({ all: {}, day: 0, favours: {}, isSettled: false }));

export const keyOf = (city: number, index: number): string => `${city}:${index}`;
export const placeOf = (postKey: string): [city: number, index: number] =>
  postKey.split(':').map(Number) as [number, number];
/** The player who holds the post; null if the city's guards defend it. */
export const holderOf = (server: GameServer, { uid }: Seat): Player | null => (uid ? server.playerByUid(uid) : null);
export const seatAt = (server: GameServer, postKey: string): Seat => (seatsOf(server).all[postKey] ??= emptySeat());

export function postAt(postKey: string): Row<'CITYOFFICER'> | undefined {
  const [city, index] = placeOf(postKey);
  return row('CITYOFFICER', postsOf(row('CITY', city))[index] ?? 0);
}

/** The team of city guards that fights the challenger's team with the same number. */
export const guardTeam = (postKey: string, number: number) => {
  const { id, npc: powerByTeam } = postAt(postKey)!;
  return {
    stage: `seat${postKey}:${number}`,
    // The guards of posts 101 to 109 have the lowest level, those of posts 301 to 309 the highest.
    level: GUARD_LEVELS[Math.floor(id / 100) - 1],
    power: Number(powerByTeam.split(',')[number]),
  };
};

/** Identifies a guard by the number of his team and his position in it, since guards have no hero uid. */
export const guardKey = (team: number, place: number): number => 10 * (team + 1) + place;
