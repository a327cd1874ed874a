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

/** Nothing for an activity that is gone or hidden. */
export function findActivity(activityId: number): ChannelActivity | null {
  const activity = ActivityLogic.inst.getData(activityId);
  return activity && activity.isShow !== false ? activity : null;
}

export function claim(activityId: number, rowId: number | string): void {
  ActivityLogic.sendGetReward(activityId, Number(rowId));
}

export function activityRows(activity: ChannelActivity, table = 0): ChannelRow[] {
  const name = activity.getTemplateName().split(',')[table];
  return name ? rowsOf<ChannelRow>(name) : [];
}

/** Activities of several kinds share these tables. */
export function rowsOfKind(activity: ChannelActivity, table: number): ChannelRow[] {
  const kind = Number(activity.temActivityDefine.type);
  return activityRows(activity, table).filter(({ type }) => type === undefined || Number(type) === kind);
}

/** What waits to be claimed stands first, what was taken last. */
export function sortRows<T extends { row: ChannelRow; order: number }>(rows: T[]): T[] {
  return rows.sort((a, b) => a.order - b.order || Number(a.row.id) - Number(b.row.id));
}
