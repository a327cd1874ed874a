import type { ActivityInfo } from './ActivityInfo';
import { CLAIMED } from './ActivityItemInfo';
import { firstRows } from './activityRows';
import { type RowState, stateOf } from './rowStates';

const DAY_ROW = 1;
const PRIZE_ROW = 2;

/** Whether rows of this type are rewards for a single day. All other rows are prizes for paying on several days. */
type IsDay = (type: number) => boolean;
export const byPrize: IsDay = (type) => type !== PRIZE_ROW;

export interface PayingDays {
  /** Rewards for a single day, in the order of the days. */
  dayTarget: RowState[];
  today: RowState | undefined;
  /** Number of the current day, from 1. */
  nowDay: number;
  /** Whether the reward of the last day is claimed. */
  isOver: boolean;
  /** Prizes for paying on several days. */
  phasetarget: RowState[];
}

/**
 * State of an activity with rewards for paying on several days. The server sends only the rows of the current day and
 * of the prizes.
 */
export function payingDays(activity: ActivityInfo, isDay: IsDay = (type) => type === DAY_ROW): PayingDays {
  const rows = firstRows(activity, activity.worldLv).map((row) => stateOf(activity, row));
  const isDayRow = ({ row }: RowState) => isDay(Number(row.type));
  const dayTarget = rows.filter(isDayRow);
  const phasetarget = rows.filter((state) => !isDayRow(state));
  const nowDay = getTurnDay(dayTarget, activity);
  const today = dayTarget[nowDay - 1];
  const isLastDay = nowDay === dayTarget.length;
  const isOver = isLastDay && today?.status === CLAIMED;
  return { dayTarget, today, nowDay, isOver, phasetarget };
}

/** Number of the current day, from 1: the first day whose row the server has sent. */
function getTurnDay(days: readonly RowState[], { mapItem }: ActivityInfo): number {
  const currentIndex = days.findIndex(({ id }) => mapItem.has(id));
  return Math.max(currentIndex, 0) + 1;
}
