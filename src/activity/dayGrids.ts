import { dayOfRun } from '../core/day';
import { CharData } from '../player/CharData';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMABLE, CLAIMED } from './ActivityItemInfo';
import { type ActivityRow, isOpenRow, rowsOf, tablesOf } from './activityRows';
import { PER_DAY } from './rowRules';

// Activities that last several days. The id of a row contains its day and its number within the day.

/** Rows by day, then by their number within the day. Both indexes begin with 0. */
export type DayGrid = ActivityRow[][];

/**
 * Rows with a higher number within their day are offers of a shop, rows with a lower number are missions. No row has
 * this number itself.
 */
const MISSIONS_END = 5000;
/** Rows with an id above this reward the progress of all days together. */
const TOTALS_FROM = 90_000;
const TYPE_WITHOUT_GOAL = 61;
// Mission types whose goal is the first or the second field of `target`. For other types, `target` is the goal.
const GOAL_IN_FIRST_FIELD = new Set([2, 36, 37, 38, 39, 46, 54, 58, 1001, 1020, 1023, 1024, 1025, 3023, 3024, 3025]);
const GOAL_IN_SECOND_FIELD = new Set([5, 8, 60, 65, 66, 69, 70, 1011, 1013, 1021, 1026, 1029, 1030, 1031]);

/** Day of a row, from 0. */
export const dayOf = ({ id }: ActivityRow): number => Math.floor(id / PER_DAY) - 1;

const daysPassed = ({ startTime }: ActivityInfo): number => dayOfRun(startTime, CharData.time) - 1;

/** Progress that a mission requires. */
export function getActMaxNum(target: string | number, missionType: number | string): string | number {
  const type = Number(missionType);
  if (type === TYPE_WITHOUT_GOAL) return 0;
  const [first, second] = String(target).split(',');
  return GOAL_IN_FIRST_FIELD.has(type) ? first : GOAL_IN_SECOND_FIELD.has(type) ? second : target;
}

export function gridOf(rows: readonly ActivityRow[]): DayGrid {
  const days: DayGrid = [];
  for (const row of rows) {
    // The last digit of the id, or 10 for ids that end in 10.
    const numberInDay = row.id % 10 || row.id % 100;
    (days[dayOf(row)] ??= [])[numberInDay - 1] = row;
  }
  return days;
}

/** For each day until today: whether its shop still has an offer that the player has not bought. */
export function openDays(rows: readonly ActivityRow[], grid: DayGrid, activity: ActivityInfo): boolean[] {
  const lastDay = Math.floor((rows.at(-1)?.id ?? 0) / PER_DAY);
  const dayCount = Math.min(daysPassed(activity) + 1, lastDay) || 1;
  return Array.from({ length: dayCount }, (_, day) => (grid[day] ?? []).some((row) => isOpenRow(activity, row.id)));
}

/** Whether the player can claim or buy something from today or an earlier day. */
export function isRedActivityCross(activity: ActivityInfo): boolean {
  const today = daysPassed(activity);
  const rows = tablesOf(activity).flatMap((table) => rowsOf(table));
  return rows.some((row) => hasDayCome(row, today) && wantsAttention(activity, row));
}

/** Whether a row belongs to today, to an earlier day or, as a reward for the progress of all days, to every day. */
function hasDayCome(row: ActivityRow, today: number): boolean {
  const isForAllDays = row.id > TOTALS_FROM;
  if (isForAllDays) return true;
  const day = dayOf(row);
  return day >= 0 && day <= today;
}

const isOffer = ({ id }: ActivityRow): boolean => id % PER_DAY > MISSIONS_END;
const isMission = ({ id }: ActivityRow): boolean => id % PER_DAY < MISSIONS_END;

/** Whether the player can claim the reward of a mission, or buy an offer. */
function wantsAttention(activity: ActivityInfo, row: ActivityRow): boolean {
  const status = activity.mapItem.get(row.id)?.status;
  if (status === CLAIMABLE) return true;
  const isWaiting = status !== undefined && status < CLAIMED;
  if (!isWaiting) return false;
  if (isOffer(row)) return CharData.vipLv >= Number(row.vip || 0);
  return isMission(row) && isGoalReached(activity, row);
}

/**
 * Whether a mission has reached its goal according to the results that the server sends to all players. The player's
 * own status of the mission can still be waiting then.
 */
function isGoalReached(activity: ActivityInfo, mission: ActivityRow): boolean {
  const progress = activity.resultInfo.mapActivityDatas.get(mission.id)?.proc;
  const goal = getActMaxNum(String(mission.target), Number(mission.missiontype));
  return !!progress && Number(progress) >= Number(goal);
}
