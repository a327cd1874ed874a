import { CAPS } from './troopRules';

/** Number of skills that refinement can change. The player can lock them, like the refined values. */
export const SKILL_SLOTS = 4;
const LOCKS = CAPS.length + SKILL_SLOTS;
/**
 * The server stores the locks of a troop type as one number: one bit for each lock, and above these bits how often the
 * locks have changed.
 */
const CHANGE_UNIT = 2 ** LOCKS;

/** Reads the locks from the stored number: first those of the refined values, then those of the skills. */
export const locksOf = (kept: number): boolean[] =>
  Array.from({ length: LOCKS }, (_lock, i) => Math.floor(kept / 2 ** i) % 2 === 1);

/** How often the locks have changed. */
export const changesOf = (kept: number): number => Math.floor(kept / CHANGE_UNIT);

/** The number to store after a change of the locks. */
export const changeLocks = (kept: number, locks: readonly boolean[]): number =>
  CHANGE_UNIT * (changesOf(kept) + 1) + locks.reduce((sum, lock, i) => sum + (lock ? 2 ** i : 0), 0);

/**
 * Merges the locks that the server has stored (`kept`) with those that a device has sent (`received`). If the device
 * did not know the stored locks, every lock that is set in one of them stays set.
 */
export function newestLocks(kept: number, received: number): number {
  const isNewer = changesOf(received) > changesOf(kept);
  if (received === kept || isNewer) return received;
  const receivedLocks = locksOf(received);
  const allLocks = locksOf(kept).map((isLocked, i) => isLocked || receivedLocks[i]);
  return changeLocks(kept, allLocks);
}
