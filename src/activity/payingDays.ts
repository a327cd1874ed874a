import type { ActivityInfo } from './ActivityInfo';
import { firstRows } from './activityRows';
import { type RowState, stateOf } from './rowStates';

const DAY = 1;

/** Activities of days on which something is paid: the server tells of the present day and of the prizes only. */
export function payingDays(activity: ActivityInfo): {
  dayTarget: RowState[];
  today: RowState | undefined;
  /** From 1. */
  nowDay: number;
  phasetarget: RowState[];
} {
  const rows = firstRows(activity, activity.worldLv).map((row) => stateOf(activity, row));
  const dayTarget = rows.filter(({ row }) => Number(row.type) === DAY);
  const nowDay = getTurnDay(dayTarget, activity);
  const phasetarget = rows.filter(({ row }) => Number(row.type) !== DAY);
  return { dayTarget, today: dayTarget[nowDay - 1], nowDay, phasetarget };
}

function getTurnDay(days: readonly RowState[], { mapItem }: ActivityInfo): number {
  const told = days.findIndex(({ id }) => mapItem.has(id));
  return Math.max(told, 0) + 1;
}
