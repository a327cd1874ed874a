import { CLAIMABLE, WAITING } from './ActivityItemInfo';

/** Number of days that are shown at once. */
const rebateLength = 15;

/**
 * The fifteen days of the recharge rebate that are shown, and on how many of them the player has paid. The next fifteen
 * days are shown only when the reward of the last day is claimed. `today` is the number of the current day, from 1.
 * Example: on day 16, days 1 to 15 are still shown while the reward of day 15 can be claimed.
 */
export function shownDays(today: number, statusOf: (day: number) => number): { days: number[]; bought: number } {
  const earlierPeriods = Math.ceil(today / rebateLength) - 1;
  const lastEarlierDay = earlierPeriods * rebateLength;
  const isEarlierRewardLeft = earlierPeriods > 0 && statusOf(lastEarlierDay) === CLAIMABLE;
  const firstShownDay = isEarlierRewardLeft ? lastEarlierDay - rebateLength + 1 : lastEarlierDay + 1;
  const reachedDays = today - firstShownDay + 1;
  const hasPaidToday = statusOf(today) !== WAITING;
  return {
    days: Array.from({ length: rebateLength }, (_, index) => firstShownDay + index),
    bought: hasPaidToday ? reachedDays : Math.max(reachedDays - 1, 0),
  };
}
