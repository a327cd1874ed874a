/*
 * Finds activities, reads the rows of their tables and claims their gifts. An activity from
 * `findActivity` can be passed to `activityRows` or `rowsOfKind` to get its rows, and `claim`
 * sends the id of a chosen row to the server.
 */
import { sendGetReward } from '../claims';
import type { GiftActivity, GiftRow } from '../../platform/giftStatus';
import { ActivityLogic } from '../ActivityLogic';
import { rowsOf } from '../activityRows';

export interface ChannelRow extends GiftRow {
  title?: string;
  rewards?: string;
  desc?: string;
  name?: string;
  power?: string;
  lv?: number | string;
}

export interface ChannelActivity extends GiftActivity {
  activityId: number;
  isShow: boolean;
  mapItem: ReadonlyMap<number, { status: number; proc?: string | number; totalproc?: string | number }>;
  temActivityDefine: { id: number; type?: number; param?: string };
  getTemplateName(): string;
}

/** The activity, or null when it has ended or is hidden. */
export function findActivity(activityId: number): ChannelActivity | null {
  const activity = ActivityLogic.inst.getData(activityId);
  // Only an explicit false hides the activity; an undefined `isShow` counts as shown.
  return activity && activity.isShow !== false ? activity : null;
}

export function claim(activityId: number, rowId: number | string): void {
  sendGetReward(activityId, Number(rowId));
}

export function activityRows(activity: ChannelActivity, table = 0): ChannelRow[] {
  // With the template name "A,B", table 1 reads B. Table 2 does not exist, so the result is an
  // empty list.
  const name = activity.getTemplateName().split(',')[table];
  return name ? rowsOf<ChannelRow>(name) : [];
}

/** Rows for this activity's type. Several activities share the same tables. */
export function rowsOfKind(activity: ChannelActivity, table: number): ChannelRow[] {
  const kind = Number(activity.temActivityDefine.type);
  // Rows without a type belong to every kind. An activity without a type gives NaN, which equals
  // nothing, so only those rows remain.
  return activityRows(activity, table).filter(({ type }) => type === undefined || Number(type) === kind);
}

/** Sorts gifts: first those to claim, last the claimed ones. */
export function sortRows<T extends { row: ChannelRow; order: number }>(rows: T[]): T[] {
  // Reorders the given array itself. Equal orders fall back to the numeric id, so "9" comes before
  // "10".
  return rows.sort((a, b) => a.order - b.order || Number(a.row.id) - Number(b.row.id));
}
