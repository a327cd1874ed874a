import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import type { ActivityInfo } from './ActivityInfo';
import { WAITING } from './ActivityItemInfo';

/** A row of an activity's own tables. */
export type ActivityRow = Record<string, unknown> & { id: number };

const EVERY_LEVEL = 999;

/** Whoever knows which columns the table has names them: `rowsOf<RowOf<'OpenRank_1'>>(…)`. */
export function rowsOf<R extends { id: number | string } = ActivityRow>(table: string, worldLevel = EVERY_LEVEL): R[] {
  const rows: object[] = TemplateReader.getTemplateArray(table);
  return TemplateReader.filterTemplateArrayByWorldLv(rows as R[], worldLevel);
}

export function tablesOf(activity: ActivityInfo): string[] {
  return activity.getTemplateName().split(',');
}

/** Most activities have one table only. */
export function firstRows<R extends { id: number | string } = ActivityRow>(
  activity: ActivityInfo,
  worldLevel = EVERY_LEVEL,
): R[] {
  return rowsOf<R>(tablesOf(activity)[0], worldLevel);
}

export function rowById(activity: ActivityInfo, id: number | string): ActivityRow | undefined {
  return TemplateReader.getTemplateById(tablesOf(activity)[0], id) as ActivityRow | undefined;
}

/** A row that the server has not sent is open. */
export function isOpenRow(activity: ActivityInfo, id: number | string): boolean {
  return (activity.mapItem.get(Number(id))?.status ?? WAITING) === WAITING;
}

/** Some rows are sold for a while only, counted from the activity's start. */
export function isOnSale(activity: ActivityInfo, row: { id: number; time?: unknown; closetime?: unknown }): boolean {
  const start = activity.startTime + Number(row.time ?? 0);
  const now = CharData.getCurServerTime();
  return start <= now && now < start + Number(row.closetime ?? 0);
}
