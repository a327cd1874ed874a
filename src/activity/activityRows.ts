import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import type { ActivityInfo } from './ActivityInfo';
import { WAITING } from './ActivityItemInfo';

/** A row of an activity's own tables. */
export type ActivityRow = Record<string, unknown> & { id: number };

/** Value used instead of a world level: keeps all rows. */
const EVERY_LEVEL = 999;

/**
 * Rows of a table that apply at `worldLevel`. Callers that know the table can state the type of its rows:
 * `rowsOf<RowOf<'OpenRank_1'>>(…)`.
 */
export function rowsOf<R extends { id: number | string } = ActivityRow>(table: string, worldLevel = EVERY_LEVEL): R[] {
  const rows: object[] = TemplateReader.getTemplateArray(table);
  return TemplateReader.filterTemplateArrayByWorldLv(rows as R[], worldLevel);
}

/** Names of the activity's tables. */
export function tablesOf(activity: ActivityInfo): string[] {
  return activity.getTemplateName().split(',');
}

/** Rows of the activity's first table. Most activities have only one table. */
export function firstRows<R extends { id: number | string } = ActivityRow>(
  activity: ActivityInfo,
  worldLevel = EVERY_LEVEL,
): R[] {
  return rowsOf<R>(tablesOf(activity)[0], worldLevel);
}

/** A row of the activity's first table. */
export function rowById(activity: ActivityInfo, id: number | string): ActivityRow | undefined {
  return TemplateReader.getTemplateById(tablesOf(activity)[0], id) as ActivityRow | undefined;
}

/** Whether a row is neither claimable nor claimed. Rows that the server has not sent count as open. */
export function isOpenRow(activity: ActivityInfo, id: number | string): boolean {
  return (activity.mapItem.get(Number(id))?.status ?? WAITING) === WAITING;
}

/**
 * Whether a row is on sale now. `time` is in seconds from the activity's start, `closetime` is the length of the sale.
 */
export function isOnSale(activity: ActivityInfo, row: { id: number; time?: unknown; closetime?: unknown }): boolean {
  const saleStart = activity.startTime + Number(row.time ?? 0);
  const now = CharData.getCurServerTime();
  return saleStart <= now && now < saleStart + Number(row.closetime ?? 0);
}
