import { splitList } from '../../core/splitList';

/** The expedition of valour: battles in a row whose wounds stay; the game server keeps these rules too. */

export const STAGES = 12;
export const FULL_HEALTH = 10_000;

/** Which of the stages up to the record can be swept in one go: "level,stages|…" by the player's level, or more by VIP. */
export function batchLimit(setting: string, level: number, byVip: number): number {
  const allowed = batchSteps(setting)
    .filter((step) => step.level <= level)
    .map(({ stages }) => stages);
  return Math.max(byVip, 0, ...allowed);
}

export const batchSteps = (setting: string): { level: number; stages: number }[] =>
  splitList(setting, '|').map((step) => {
    const [level, stages] = step.split(',').map(Number);
    return { level, stages };
  });

/** Stages that a sweep would take from where the player stands. `best` is the index of the last stage ever passed. */
export const batchCount = (best: number, limit: number, current: number): number =>
  Math.max(0, Math.min(best + 1, limit) - current);

export interface ValourBox {
  /** Its place in the list, which chooses its picture. */
  idx: number;
  rewards: string;
}

/** "stage|reward,…": the boxes that stand behind some stages, by the number of the stage. */
export function boxesOf(setting: string): Map<number, ValourBox> {
  return new Map(
    splitList(setting).map((entry, idx) => {
      const [stage, rewards] = entry.split('|');
      return [Number(stage), { idx, rewards }];
    }),
  );
}

/** Rewards of each stage for a player's level, from the table's bands. */
export function rewardsFor(rows: readonly { id: number; rewards_show: unknown }[], level: number): string[] {
  return splitList(rows.find(({ id }) => id >= level)?.rewards_show, '|');
}
