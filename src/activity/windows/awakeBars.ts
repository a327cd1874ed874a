import { WAITING } from '../ActivityItemInfo';
import type { RowState } from '../rowStates';

/** Value and maximum of the progress bar before each reward. The goals must be in ascending order. */
export function getBarLength(
  rewards: readonly Pick<RowState, 'status' | 'count' | 'row'>[],
): [value: number, max: number][] {
  const goalOf = (index: number) => Number(rewards[index]?.row.param ?? 0);
  return rewards.map(({ status, count }, index) => {
    const isReached = status !== WAITING;
    const fullBar: [number, number] = [1, 1];
    if (isReached) return fullBar;
    const previousGoal = goalOf(index - 1);
    const distance = goalOf(index) - previousGoal;
    return [Math.min(Math.max(count - previousGoal, 0), distance), distance];
  });
}
