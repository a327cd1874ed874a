import { GameDataConfig } from '../core/GameDataConfig';
import { splitList } from '../core/splitList';
import { mergeRewards } from '../core/mergeRewards';
import { clamp } from '../engine/clamp';
import { OPEN, TAKEN, type TaskData } from './TaskData';

/** Sorts completed tasks before open ones. */
export function dailyOrder(tasks: readonly TaskData[]): TaskData[] {
  const isOpen = (task: TaskData) => Number(task.nStatus === OPEN);
  return [...tasks].sort(
    (a, b) => isOpen(a) - isOpen(b) || Number(a.temMission.sort) - Number(b.temMission.sort) || a.nID - b.nID,
  );
}

/** Sorts achievements by progress, the most progress first. Claimed ones count as complete. */
export function achievementOrder(tasks: readonly TaskData[]): TaskData[] {
  for (const task of tasks) {
    const isCounted = task.nTotalProgress > 0;
    const progress = isCounted ? clamp(task.nProgress / task.nTotalProgress, 0, 1) : 0;
    task.sortK = task.nStatus === TAKEN ? 1 : progress;
  }
  return [...tasks].sort(
    (a, b) => b.sortK - a.sortK || Number(b.temMission.sort) - Number(a.temMission.sort) || a.nID - b.nID,
  );
}

/**
 * The reward of the box with this index. `byLevel` has the rewards of all boxes, by the player level from which they
 * apply.
 */
export function boxReward(
  byLevel: ReadonlyMap<number, readonly string[]>,
  boxIndex: number,
  playerLevel: number,
): string {
  const reachedLevels = [...byLevel.keys()].filter((level) => level <= playerLevel);
  return byLevel.get(Math.max(...reachedLevels))?.[boxIndex] ?? '';
}

/** Adds up several rewards. Each item is listed once, sorted by kind and id. */
export function sumRewards(texts: readonly string[]): string[] {
  return splitList(mergeRewards(texts)).sort((a, b) => {
    const [first, second] = [readReward(a), readReward(b)];
    return first.kind - second.kind || first.id - second.id;
  });
}

/** The experience that the player gets with these rewards. `bonus` is the sum of his bonuses, in ten-thousandths. */
export function experienceIn(rewards: readonly string[], bonus = 0): number {
  const experience = rewards
    .map(readReward)
    .filter(({ kind, id }) => kind === GameDataConfig.COST_TYPE_ITEM && id === GameDataConfig.RESOURCE_ID_EXP)
    .reduce((sum, { count }) => sum + count, 0);
  return experience * (1 + bonus / 10000);
}

/** Reads a reward "kind:id:count". */
function readReward(reward: string): { kind: number; id: number; count: number } {
  const [kind, id, count] = reward.split(':').map(Number);
  return { kind, id, count };
}
