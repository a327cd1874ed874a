import { WAITING } from '../ActivityItemInfo';
import type { RowState } from '../rowStates';

/** How far the bar before each reward is filled, whose goals rise. */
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
