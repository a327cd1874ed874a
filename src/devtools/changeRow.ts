import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { TemplateReader } from '../core/TemplateReader';

/** Changes values of a table row until the game is restarted. Rows that code has read before keep their values. */
export function changeRow(table: string, id: number | string, changes: object): void {
  const rows = TemplateReader.value?.[table] as Record<string, object> | undefined;
  if (!rows?.[id]) return;
  rows[id] = { ...rows[id], ...changes };
  TemplateReader._objArr.clear();
  GameEventManager.event(GameEventType.TABLES_CHANGED);
}
