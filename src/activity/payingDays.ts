import type { ActivityInfo } from './ActivityInfo';
import { CLAIMED } from './ActivityItemInfo';
import { firstRows } from './activityRows';
import { type RowState, stateOf } from './rowStates';

const DAY = 1;
const PRIZE = 2;

/** Which rows are days. The others are prizes. */
type IsDay = (type: number) => boolean;
export const byPrize: IsDay = (type) => type !== PRIZE;

export interface PayingDays {
  dayTarget: RowState[];
  today: RowState | undefined;
  /** From 1. */
  nowDay: number;
  /** No day is left. */
  isOver: boolean;
  phasetarget: RowState[];
}

/** Activities of days on which something is paid: the server tells of the present day and of the prizes only. */
export function payingDays(activity: ActivityInfo, isDay: IsDay = (type) => type === DAY): PayingDays {
  const rows = firstRows(activity, activity.worldLv).map((row) => stateOf(activity, row));
  const dayTarget = rows.filter(({ row }) => isDay(Number(row.type)));
  const nowDay = getTurnDay(dayTarget, activity);
  const today = dayTarget[nowDay - 1];
  const isOver = nowDay === dayTarget.length && today?.status === CLAIMED;
  const phasetarget = rows.filter(({ row }) => !isDay(Number(row.type)));
  return { dayTarget, today, nowDay, isOver, phasetarget };
}

function getTurnDay(days: readonly RowState[], { mapItem }: ActivityInfo): number {
  const told = days.findIndex(({ id }) => mapItem.has(id));
  return Math.max(told, 0) + 1;
}
