import type { ActivityInfo } from './ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from './ActivityItemInfo';
import { type ActivityRow, firstRows } from './activityRows';

/** A row of an activity with the player's progress. */
export interface RowState<R = ActivityRow> {
  id: number;
  row: R;
  /** 0 not reached, 1 can be claimed, 2 claimed. */
  status: number;
  /** The player's progress towards `goal`. */
  count: number;
  goal: number;
  /** How many times the row can still be bought. */
  left: number;
}

/** Sort order by status: rows to claim come first, claimed rows last. */
const ORDER = [CLAIMABLE, WAITING, CLAIMED];

export function stateOf<R extends { id: number }>(activity: ActivityInfo, row: R): RowState<R> {
  const progress = activity.mapItem.get(row.id);
  const count = Number(progress?.proc) || 0;
  const goal = Number(progress?.totalproc) || 0;
  return { id: row.id, row, status: progress?.status ?? WAITING, count, goal, left: progress?.leftNum ?? 0 };
}

/** States of all rows in the activity's first table. */
export const rowStates = (activity: ActivityInfo): RowState[] =>
  firstRows(activity, activity.worldLv).map((row) => stateOf(activity, row));

/**
 * States of targets with a reward. Operators can define the targets on the server. Until the server sends a goal, the
 * row's own goal is used.
 */
export function targetStates(activity: ActivityInfo): RowState[] {
  const rows: ActivityRow[] = activity.isGM
    ? activity.aryGMReward.map((reward) => ({ ...reward }))
    : firstRows(activity, activity.worldLv);
  return rows.map((row) => {
    const state = stateOf(activity, row);
    return { ...state, goal: state.goal || Number(row.aim ?? row.money ?? row.target) };
  });
}

/** Sorts rows: first those with a reward to claim, claimed ones last. */
export function inClaimOrder(states: readonly RowState[]): RowState[] {
  return [...states].sort((a, b) => ORDER.indexOf(a.status) - ORDER.indexOf(b.status) || a.id - b.id);
}
