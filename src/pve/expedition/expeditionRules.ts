import { splitList } from '../../core/splitList';

/** Rules of the expedition of valour, shared with the game server. */

export const STAGES = 12;
export const FULL_HEALTH = 10_000;

/**
 * Number of stages that one sweep can pass without a battle. `setting` is "level,stages|…" and gives the number for the
 * player's level. `byVip` is used if it is higher.
 */
export function batchLimit(setting: string, level: number, byVip: number): number {
  const reachedSteps = batchSteps(setting).filter((step) => step.level <= level);
  return Math.max(byVip, 0, ...reachedSteps.map(({ stages }) => stages));
}

export const batchSteps = (setting: string): { level: number; stages: number }[] =>
  splitList(setting, '|').map((step) => {
    const [level, stages] = step.split(',').map(Number);
    return { level, stages };
  });

/**
 * Number of stages that a sweep from stage `current` would pass without a battle. `best` is the index of the highest
 * stage ever passed.
 */
export const batchCount = (best: number, limit: number, current: number): number =>
  Math.max(0, Math.min(best + 1, limit) - current);

export interface ValourBox {
  /** Index among all chests; it selects the picture. */
  idx: number;
  rewards: string;
}

/** Reads "stage|reward,…": the chests by the number of their stage. */
export function boxesOf(setting: string): Map<number, ValourBox> {
  return new Map(
    splitList(setting).map((entry, idx) => {
      const [stage, rewards] = entry.split('|');
      return [Number(stage), { idx, rewards }];
    }),
  );
}

/** Rewards of each stage for a player level. Each table row is valid up to the level in its `id`. */
export function rewardsFor(rows: readonly { id: number; rewards_show: unknown }[], level: number): string[] {
  return splitList(rows.find(({ id }) => id >= level)?.rewards_show, '|');
}
