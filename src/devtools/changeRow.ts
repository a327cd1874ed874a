import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { TemplateReader } from '../core/TemplateReader';

/** Puts other values into a row until the game starts anew. Rows that were handed out before stay as they are. */
export function changeRow(table: string, id: number | string, changes: object): void {
  const rows = TemplateReader.value?.[table] as Record<string, object> | undefined;
  if (!rows?.[id]) return;
  rows[id] = { ...rows[id], ...changes };
  TemplateReader._objArr.clear();
  GameEventManager.event(GameEventType.TABLES_CHANGED);
}
