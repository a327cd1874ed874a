import type { TableRows } from '../../core/TableRows';

/** Rules of the mode "breaking the ranks", shared with the game server. */

export const GUARD = 1;
export const COMMANDER = 2;
export const MOST_GUARDS = 5;

export type EnemyRow = TableRows['FBTOWER'];

export interface Layer {
  guards: EnemyRow[];
  commander: EnemyRow | undefined;
}

/** The enemies of a layer: some guards, and the commander whom they protect. */
export function layerOf(rows: readonly EnemyRow[], layer: number): Layer {
  const layerRows = rows.filter(({ num }) => num === layer);
  return {
    guards: layerRows.filter(({ type }) => type === GUARD),
    commander: layerRows.find(({ type }) => type === COMMANDER),
  };
}

/**
 * The player regains sweeps (rewards without a battle) over time, up to `maxSweeps`. Adds those that have become due.
 * The next one is due at `nextAt`; `seconds` is the time between two sweeps.
 */
export function addDueSweeps(
  sweeps: number,
  nextAt: number,
  now: number,
  maxSweeps: number,
  seconds: number,
): { sweeps: number; next: number } {
  while (sweeps < maxSweeps && nextAt <= now) {
    sweeps++;
    nextAt += seconds;
  }
  // The time for the next one begins only when a sweep is missing.
  const hasAll = sweeps >= maxSweeps;
  return { sweeps, next: hasAll ? now + seconds : nextAt };
}
