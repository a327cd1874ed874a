import type { Context } from './Context';

/** Seconds that news may need to a player, and his press back. */
const ON_ITS_WAY = 3;

export interface Change {
  at: number;
  /** The player through whom. Older worlds don't know. */
  by?: number;
}

/** Whoever presses now may not have heard of what happened then. Where the clock has been set back, that seems to come later. */
export const isRecent = (at: number, now: number): boolean => Math.abs(now - at) < ON_ITS_WAY;

/** Somebody else has just changed it: whoever presses now has seen what was there before. */
export const isUnseen = (change: Change | undefined, { player, now }: Context): boolean =>
  !!change?.by && change.by !== player.uid && isRecent(change.at, now);
