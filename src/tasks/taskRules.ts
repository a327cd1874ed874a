import { GameDataConfig } from '../core/GameDataConfig';
import { splitList } from '../core/splitList';
import { mergeRewards } from '../core/mergeRewards';
import { OPEN, TAKEN, type TaskData } from './TaskData';

/** Sorts completed tasks before open ones. */
export function dailyOrder(tasks: readonly TaskData[]): TaskData[] {
  const isOpen = (task: TaskData) => Number(task.nStatus === OPEN);
  return [...tasks].sort(
    (a, b) => isOpen(a) - isOpen(b) || Number(a.temMission.sort) - Number(b.temMission.sort) || a.nID - b.nID,
  );
}

/** Sorts achievements by progress, the most progress first. */
export function achievementOrder(tasks: readonly TaskData[]): TaskData[] {
  for (const task of tasks) {
    const share = task.nTotalProgress > 0 ? Math.min(Math.max(task.nProgress, 0) / task.nTotalProgress, 1) : 0;
    task.sortK = task.nStatus === TAKEN ? 1 : share;
  }
  return [...tasks].sort(
    (a, b) => b.sortK - a.sortK || Number(b.temMission.sort) - Number(a.temMission.sort) || a.nID - b.nID,
  );
}

/** The reward of a box. It depends on the player's level: the highest listed level that he has reached counts. */
export function boxReward(byLevel: ReadonlyMap<number, readonly string[]>, place: number, level: number): string {
  const reached = [...byLevel.keys()].filter((from) => from <= level);
  return reached.length ? (byLevel.get(Math.max(...reached))![place] ?? '') : '';
}

/** Adds up several rewards. Each item is listed once, sorted by kind and id. */
export function sumRewards(texts: readonly string[]): string[] {
  const order = (piece: string) => piece.split(':').map(Number);
  return splitList(mergeRewards(texts)).sort((a, b) => order(a)[0] - order(b)[0] || order(a)[1] - order(b)[1]);
}

export function experienceIn(rewards: readonly string[]): number {
  return rewards.reduce((sum, piece) => {
    const [kind, id, count] = piece.split(':').map(Number);
    return kind === GameDataConfig.COST_TYPE_ITEM && id === GameDataConfig.RESOURCE_ID_EXP ? sum + count : sum;
  }, 0);
}
