import { CLAIMABLE, WAITING } from './ActivityItemInfo';

const rebateLength = 15;

/**
 * The fifteen days of the recharge rebate that are shown, and on how many of them the player has paid. The next fifteen
 * days are shown only when the reward of the last day is claimed.
 */
export function shownDays(buyId: number, statusOf: (day: number) => number): { days: number[]; bought: number } {
  const baseNum = Math.ceil(buyId / rebateLength);
  const isLastOpen = baseNum > 1 && statusOf((baseNum - 1) * rebateLength) === CLAIMABLE;
  const first = (isLastOpen ? baseNum - 2 : baseNum - 1) * rebateLength + 1;
  const reached = buyId - first + 1;
  return {
    days: Array.from({ length: rebateLength }, (_, i) => first + i),
    bought: statusOf(buyId) === WAITING ? Math.max(reached - 1, 0) : reached,
  };
}
