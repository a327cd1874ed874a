import type { Context } from './Context';

/** Seconds after a change in which a player's request may still refer to the state before it. */
const UNSEEN_SECONDS = 3;

export interface Change {
  /** When the change was made, in server seconds. */
  at: number;
  /** Uid of the player who made the change. Missing in worlds of older servers. */
  by?: number;
}

/**
 * Whether a player who sends a request now may not have seen yet what happened at `at`. After the clock was set back,
 * `at` may be later than `now`.
 */
export const isRecent = (at: number, now: number): boolean => Math.abs(now - at) < UNSEEN_SECONDS;

/** Whether another player has made this change so recently that the request may refer to the state before it. */
export const isUnseen = (change: Change | undefined, { player, now }: Context): boolean =>
  !!change?.by && change.by !== player.uid && isRecent(change.at, now);
