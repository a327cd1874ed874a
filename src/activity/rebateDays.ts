import { CLAIMABLE, WAITING } from './ActivityItemInfo';

/** Number of days that are shown at once. */
const rebateLength = 15;

/**
 * First of the fifteen days that are shown: day 1, 16, 31 and so on. On day 16, the page still shows days 1 to 15 while
 * the player can claim the reward of day 15.
 */
function firstDayOf(today: number, statusOf: (day: number) => number): number {
  // Number of the current period of fifteen days, from 1.
  const baseNum = Math.ceil(today / rebateLength);
  const earlierPeriods = baseNum - 1;
  const lastEarlierDay = earlierPeriods * rebateLength;
  const isEarlierRewardLeft = earlierPeriods > 0 && statusOf(lastEarlierDay) === CLAIMABLE;
  return isEarlierRewardLeft ? lastEarlierDay - rebateLength + 1 : lastEarlierDay + 1;
}

/**
 * The fifteen days of the recharge rebate that are shown, and on how many of them the player has paid. `today` is the
 * number of the current day, from 1.
 */
export function shownDays(today: number, statusOf: (day: number) => number): { days: number[]; bought: number } {
  const firstShownDay = firstDayOf(today, statusOf);
  const reachedDays = today - firstShownDay + 1;
  const hasPaidToday = statusOf(today) !== WAITING;
  return {
    days: Array.from({ length: rebateLength }, (_, index) => firstShownDay + index),
    bought: hasPaidToday ? reachedDays : Math.max(reachedDays - 1, 0),
  };
}
