import { CLAIMABLE, WAITING } from './ActivityItemInfo';

const ROUND = 15;

/** The fifteen days that show, and how many of them are bought. A round whose last reward waits stays. */
export function shownDays(buyId: number, statusOf: (day: number) => number): { days: number[]; bought: number } {
  const round = Math.ceil(buyId / ROUND);
  const isLastOpen = round > 1 && statusOf((round - 1) * ROUND) === CLAIMABLE;
  const first = (isLastOpen ? round - 2 : round - 1) * ROUND + 1;
  const reached = buyId - first + 1;
  return {
    days: Array.from({ length: ROUND }, (_, i) => first + i),
    bought: statusOf(buyId) === WAITING ? Math.max(reached - 1, 0) : reached,
  };
}
