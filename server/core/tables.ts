import { existsSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { SettingId } from '../../src/core/settings';
import type { TableRows } from '../../src/core/TableRows';
import { mapTable, type Schema, translateCell } from './tableTexts';
import { LANGUAGE, readWords } from './translation';

const folder = fileURLToPath(new URL('../../content/tables/', import.meta.url));
const schema = JSON.parse(readFileSync(`${folder}schema.json`, 'utf8')) as Record<string, Schema & { file: string }>;
const names = new Map(Object.entries(schema).map(([name, { file }]) => [file, name]));
const words = readWords();
const tables = new Map<string, Map<string, Record<string, unknown>>>();

export type Row<T extends keyof TableRows> = TableRows[T];

/** Reads a file of content/tables and translates it into the language of the game. */
export function readTable(file: string): { key: string[]; data: unknown[][] } {
  const english = JSON.parse(readFileSync(`${folder}${file}.json`, 'utf8')) as { key: string[]; data: unknown[][] };
  const name = names.get(file) ?? file;
  return LANGUAGE ? mapTable(english, name, schema, translateCell(words, name)) : english;
}

/** The rows of a table, by the text of their first column. Empty if the table has no file. */
export function table<T extends keyof TableRows>(name: T): Map<string, Row<T>> {
  let rows = tables.get(name);
  if (!rows) tables.set(name, (rows = readRows(schema[name]?.file ?? name)));
  return rows as Map<string, Row<T>>;
}

function readRows(file: string): Map<string, Record<string, unknown>> {
  const hasFile = existsSync(`${folder}${file}.json`);
  if (!hasFile) return new Map();
  const { key: columns, data } = readTable(file);
  const rowOf = (cells: unknown[]) => Object.fromEntries(columns.map((column, i) => [column, cells[i]]));
  return new Map(data.map((cells) => [String(cells[0]), rowOf(cells)]));
}

export function row<T extends keyof TableRows>(name: T, id: number | string): Row<T> | undefined {
  return table(name).get(String(id));
}

/** Returns a row that must exist, such as the one of a hero whom a player owns. Throws if it was deleted. */
export function existingRow<T extends keyof TableRows>(name: T, id: number | string): Row<T> {
  const found = row(name, id);
  if (!found) throw new Error(`table ${name} has no row ${id}`);
  return found;
}

export function setting(id: SettingId): string {
  return String((row('GAMECONFIG', id) as { data?: unknown } | undefined)?.data ?? '');
}

export const numberSetting = (id: SettingId): number => Number(setting(id));

/** Caches values that are computed from tables, since tables never change while the server is running. */
export function memoize<K, V>(find: (key: K) => V): (key: K) => V {
  const values = new Map<K, V>();
  return (key) => {
    let value = values.get(key);
    if (value === undefined) values.set(key, (value = find(key)));
    return value;
  };
}
