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

export function layerOf(rows: readonly EnemyRow[], layer: number): Layer {
  const layerRows = rows.filter(({ num }) => num === layer);
  return {
    guards: layerRows.filter(({ type }) => type === GUARD),
    commander: layerRows.find(({ type }) => type === COMMANDER),
  };
}

/**
 * Adds the sweeps that have become due, up to `most`. `next` is when the next one is due; one is added every `every`
 * seconds.
 */
export function addDueSweeps(
  sweeps: number,
  next: number,
  now: number,
  most: number,
  every: number,
): { sweeps: number; next: number } {
  while (sweeps < most && next <= now) {
    sweeps++;
    next += every;
  }
  return { sweeps, next: sweeps >= most ? now + every : next };
}
