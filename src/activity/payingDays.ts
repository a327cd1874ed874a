import type { ActivityInfo } from './ActivityInfo';
import { CLAIMED } from './ActivityItemInfo';
import { firstRows } from './activityRows';
import { type RowState, stateOf } from './rowStates';

const DAY_ROW = 1;
const PRIZE_ROW = 2;

/** Whether rows of this type are rewards for a single day. All other rows are prizes for paying on several days. */
type IsTypeOfDay = (type: number) => boolean;
export const byPrize: IsTypeOfDay = (type) => type !== PRIZE_ROW;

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
 * State of an activity with rewards for paying on several days: its days, its prizes, and the current day. The next day
 * follows only after a day on which the player has paid enough.
 */
export function payingDays(activity: ActivityInfo, isTypeOfDay: IsTypeOfDay = (type) => type === DAY_ROW): PayingDays {
  const rows = firstRows(activity, activity.worldLv).map((row) => stateOf(activity, row));
  const isDay = ({ row }: RowState) => isTypeOfDay(Number(row.type));
  const days = rows.filter(isDay);
  const prizes = rows.filter((state) => !isDay(state));
  const nowDay = getTurnDay(days, activity);
  const today = days[nowDay - 1];
  const isLastDay = nowDay === days.length;
  const isOver = isLastDay && today?.status === CLAIMED;
  return { dayTarget: days, today, nowDay, isOver, phasetarget: prizes };
}

/** Number of the current day, from 1. The server sends the row of this day only, besides those of the prizes. */
function getTurnDay(days: readonly RowState[], { mapItem }: ActivityInfo): number {
  const currentIndex = days.findIndex(({ id }) => mapItem.has(id));
  return Math.max(currentIndex, 0) + 1;
}
