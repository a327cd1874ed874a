import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { TemplateReader } from '../core/TemplateReader';

/**
 * Replaces a table row by a changed copy until the game is restarted. Code that still holds the old row sees no change.
 */
export function changeRow(table: string, id: number | string, changes: object): void {
  const rows = TemplateReader.value?.[table] as Record<string, object> | undefined;
  if (!rows?.[id]) return;
  rows[id] = { ...rows[id], ...changes };
  TemplateReader._objArr.clear();
  GameEventManager.event(GameEventType.TABLES_CHANGED);
}
