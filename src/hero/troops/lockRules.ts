import { CAPS } from './troopRules';

/** Skills that refinement changes, and that can be locked like the values. */
export const SKILL_SLOTS = 4;
const LOCKS = CAPS.length + SKILL_SLOTS;
/** The server keeps the locks of a troop type as one number: a bit for each, and above these how often they have changed. */
const CHANGE = 2 ** LOCKS;

/** First those of the values, then those of the skills. */
export const locksOf = (kept: number): boolean[] =>
  Array.from({ length: LOCKS }, (_lock, i) => Math.floor(kept / 2 ** i) % 2 === 1);

export const changesOf = (kept: number): number => Math.floor(kept / CHANGE);

export const changeLocks = (kept: number, locks: readonly boolean[]): number =>
  CHANGE * (changesOf(kept) + 1) + locks.reduce((sum, lock, i) => sum + (lock ? 2 ** i : 0), 0);

/** Whoever tells others without a newer change has not heard of the kept ones: what either has locked stays locked. */
export function newestLocks(kept: number, told: number): number {
  if (told === kept || changesOf(told) > changesOf(kept)) return told;
  const others = locksOf(told);
  return changeLocks(
    kept,
    locksOf(kept).map((lock, i) => lock || others[i]),
  );
}
