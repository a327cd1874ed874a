import { BattleTemplate } from './BattleTemplate';
import { TemplateReaderServerData } from './TemplateReaderServerData';
import type { BattleTable, BattleTables, Row } from './types';

/** Reads tables for battles that run outside the client. */
export class TemplateReaderServer {
  static readonly FORMATION = BattleTemplate.TABLES.FORMATION;
  static readonly BATTLEMAP = BattleTemplate.TABLES.BATTLEMAP;
  static readonly ZHANGU = BattleTemplate.TABLES.ZHANGU;

  static value: Map<string, Map<string, Row>> | undefined;
  private static source: BattleTables | undefined;
  private static readonly filtered = new Map<string, Row[]>();

  static initTemplate(): void {
    TemplateReaderServerData.initData();
    if (TemplateReaderServer.value) return;
    const tables: BattleTables = {};
    for (const [name, text] of Object.entries(TemplateReaderServerData.DATA)) tables[name] = JSON.parse(text);
    TemplateReaderServer.initTemplateNew(tables);
  }

  /** Reads all rows from `tables` from now on. Returns false if these tables are already in use. */
  static initTemplateNew(tables: BattleTables): boolean {
    if (tables === TemplateReaderServer.source) return false;
    TemplateReaderServer.source = tables;
    TemplateReaderServer.filtered.clear();
    TemplateReaderServer.value = new Map(Object.entries(tables).map(([name, table]) => [name, rowsByKey(table)]));
    return true;
  }

  static getTemplateById(table: string, key: string | number): Row | undefined {
    if (!TemplateReaderServer.value) TemplateReaderServer.initTemplate();
    return TemplateReaderServer.value!.get(table)?.get(String(key));
  }

  /** Returns the rows that have the values in `filter`. Keeps the list for the next call with the same filter. */
  static getTemplateArray(table: string, filter: Row = {}): Row[] {
    if (!TemplateReaderServer.value) TemplateReaderServer.initTemplate();
    const key =
      table +
      Object.entries(filter)
        .map(([field, value]) => `|${field}:${value}`)
        .join('');
    let rows = TemplateReaderServer.filtered.get(key);
    if (!rows) {
      const wanted = Object.entries(filter);
      rows = [...(TemplateReaderServer.value!.get(table)?.values() ?? [])].filter((row) =>
        wanted.every(([field, value]) => row[field] == value),
      );
      TemplateReaderServer.filtered.set(key, rows);
    }
    return rows;
  }

  static isNull(value: unknown): boolean {
    return BattleTemplate.isNull(value);
  }
}

/**
 * Returns the rows by the text of their first cell. Rows with a whole number there come first, in ascending order. The
 * others follow in the order of the file.
 */
function rowsByKey(table: BattleTable | undefined): Map<string, Row> {
  if (!table?.key || !table.data) return new Map();
  // An object lists whole-number keys first, in ascending order.
  const byKey: Record<string, Row> = Object.create(null);
  for (const cells of table.data) {
    const row: Row = {};
    table.key.forEach((column, i) => {
      row[column] = cells[i];
    });
    byKey[String(cells[0])] = row;
  }
  return new Map(Object.entries(byKey));
}
