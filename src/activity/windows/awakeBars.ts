import { WAITING } from '../ActivityItemInfo';
import type { RowState } from '../rowStates';

/** Value and maximum of the progress bar before each reward. The goals must be in ascending order. */
export function getBarLength(
  points: readonly Pick<RowState, 'status' | 'count' | 'row'>[],
): [value: number, max: number][] {
  const goalOf = (at: number) => Number(points[at]?.row.param ?? 0);
  return points.map(({ status, count }, at) => {
    const before = goalOf(at - 1);
    const size = goalOf(at) - goalOf(at - 1);
    return status !== WAITING ? [1, 1] : [Math.min(Math.max(count - before, 0), size), size];
  });
}
