import { isComputerPlayer } from '../core/uids';

/** Number of victories in a contest by "winner>loser", the uids of both. */
export type Victories = Record<string, number>;

/**
 * Number of victories over the same player that bring all points if the `strength` in `victoryWorth` is 1. With a
 * strength of 0.5, half as many victories bring all points.
 */
const FULL_VICTORIES = 6;

/**
 * Counts a victory and returns the share of its points that the winner gets, from 0 to 1. Repeated victories over the
 * same player soon bring nothing, so that friends cannot help by losing on purpose. `strength` is the loser's strength
 * divided by the usual strength in this contest.
 */
export function victoryWorth(victories: Victories, winner: number, loser: number, strength: number): number {
  const pair = `${winner}>${loser}`;
  const earlierVictories = victories[pair] ?? 0;
  victories[pair] = earlierVictories + 1;
  return Math.max(0, Math.min(1, FULL_VICTORIES * strength - earlierVictories));
}

/** A player with at least this share of the winner's strength counts as an equal opponent. */
const EQUAL_STRENGTH = 0.6;

/**
 * Whether a victory brings all its points however often it is repeated. This holds for equal opponents, because the
 * same few players may meet all evening, and for computer players, which never lose on purpose.
 */
export const alwaysCounts = (loser: number, strength: number): boolean =>
  isComputerPlayer(loser) || strength >= EQUAL_STRENGTH;
