import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { readJson } from '../../server/core/readJson';
import { SourceError } from '../../server/core/SourceError';

// Reads the tables of the game. Each is a file of `content/tables`, such as "HeroTemplate.json", with a row of cells for each
// entry. `schema.json` describes the columns of all tables. There, tables have the names that code uses, such as "HERO".

export const FOLDER = 'content/tables';

export interface Table {
  /** Names of the columns. */
  key: string[];
  data: unknown[][];
}

export interface ColumnSchema {
  /** For example "int", "text", "language" (the id of a text) or "id:HERO" (the id of a row of another table). */
  type: string;
  of?: string;
  format?: string;
  says?: string;
  none?: unknown[];
  /**
   * Which parts of the cell players read: all of it (`true`), or the parts between these separators. With ":" among
   * them, parts that do not look like a sentence are keys and are not translated.
   */
  words?: boolean | string;
}

export interface TableSchema {
  file: string;
  key: string;
  says?: string;
  columns: Record<string, ColumnSchema>;
  /** A table whose columns this one has too. */
  like?: string;
  /** Further file names by which code finds the table. */
  family?: string[];
}

export function tableNames(): string[] {
  return readdirSync(FOLDER)
    .filter((file) => file.endsWith('.json') && file !== 'schema.json')
    .map((file) => file.slice(0, -5))
    .sort();
}

export function readTable(name: string): Table {
  const path = join(FOLDER, `${name}.json`);
  const table = readJson<Table>(path);
  if (!Array.isArray(table.key) || !Array.isArray(table.data))
    throw new SourceError(path, 1, 'it needs "key" and "data"');
  return table;
}

/** The rows of a table as objects. Empty when the table does not exist yet. */
export function rowsOf(name: string): Record<string, unknown>[] {
  if (!tableNames().includes(name)) return [];
  const { key, data } = readTable(name);
  return data.map((cells) => Object.fromEntries(key.map((column, i) => [column, cells[i]])));
}

export function readSchema(): Record<string, TableSchema> {
  return readJson(join(FOLDER, 'schema.json'));
}

/**
 * The table of each file name that code uses. A table in variants, such as `Name_A`, is also found as `Name`: code then
 * reads the player's variant.
 */
export function filesOf(schema: Record<string, TableSchema>): Map<string, string> {
  const files = new Map<string, string>();
  for (const [name, { file, family = [] }] of Object.entries(schema)) {
    for (const fileName of [file, ...family, file.replace(/_A$/, '')])
      if (!files.has(fileName)) files.set(fileName, name);
  }
  return files;
}
