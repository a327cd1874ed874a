import type { ActivityInfo } from './ActivityInfo';
import { firstRows } from './activityRows';
import { type RowState, stateOf } from './rowStates';

const DAY = 1;

/** Activities of days on which something is paid: the server tells of the present day and of the prizes only. */
export function payingDays(activity: ActivityInfo): {
  days: RowState[];
  today: RowState | undefined;
  /** From 1. */
  day: number;
  stages: RowState[];
} {
  const rows = firstRows(activity, activity.worldLv).map((row) => stateOf(activity, row));
  const days = rows.filter(({ row }) => Number(row.type) === DAY);
  const told = days.findIndex(({ id }) => activity.mapItem.has(id));
  const day = Math.max(told, 0) + 1;
  return { days, today: days[day - 1], day, stages: rows.filter(({ row }) => Number(row.type) !== DAY) };
}
