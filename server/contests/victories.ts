import { isComputerPlayer } from '../core/uids';

/** How often each has beaten whom in a contest, by "winner>loser". */
export type Victories = Record<string, number>;

/** So many victories over the same lord count in full if he is as strong as is usual there; of one half as strong, half as many. */
const COUNTED = 6;

/**
 * Counts a victory, and says which share of its points it brings: nobody is helped by friends who lose on purpose.
 * `strength` is that of the beaten, as a share of what is usual there.
 */
export function worthOf(victories: Victories, winner: number, loser: number, strength: number): number {
  const pair = `${winner}>${loser}`;
  const before = victories[pair] ?? 0;
  victories[pair] = before + 1;
  return Math.max(0, Math.min(1, COUNTED * strength - before));
}

/** From this share of the winner's strength on somebody counts as his equal. */
const EQUAL = 0.6;

/**
 * Whether a victory brings all its points however often it is won: where the same few meet all evening, those over equals do, and
 * those over the world's lords, who never lose on purpose.
 */
export const alwaysCounts = (loser: number, strength: number): boolean => isComputerPlayer(loser) || strength >= EQUAL;
