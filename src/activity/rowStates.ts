import type { ActivityInfo } from './ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from './ActivityItemInfo';
import { type ActivityRow, firstRows } from './activityRows';

/** A row of an activity with the player's progress. */
export interface RowState<R = ActivityRow> {
  id: number;
  row: R;
  /** 0 not reached, 1 can be claimed, 2 claimed. */
  status: number;
  count: number;
  goal: number;
  left: number;
}

/** Sort order by status: rows to claim come first, claimed rows last. */
const ORDER = [CLAIMABLE, WAITING, CLAIMED];

export function stateOf<R extends { id: number }>(activity: ActivityInfo, row: R): RowState<R> {
  const state = activity.mapItem.get(row.id);
  const count = Number(state?.proc) || 0;
  const goal = Number(state?.totalproc) || 0;
  return { id: row.id, row, status: state?.status ?? WAITING, count, goal, left: state?.leftNum ?? 0 };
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

export function inClaimOrder(states: readonly RowState[]): RowState[] {
  return [...states].sort((a, b) => ORDER.indexOf(a.status) - ORDER.indexOf(b.status) || a.id - b.id);
}
