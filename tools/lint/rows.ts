import type { Tables } from './tables';

export type Row = Record<string, unknown>;

/** The rows of a table as objects. An empty list if the table does not exist yet. */
export const rowsOf = (tables: Tables, name: string): Row[] =>
  (tables[name]?.data ?? []).map((cells) =>
    Object.fromEntries(tables[name].key.map((column, i) => [column, cells[i]])),
  );

/** All numbers in a cell, as text. */
export const numbersIn = (cell: unknown): string[] => String(cell ?? '').match(/\d+/g) ?? [];

export function groupBy<T, K>(list: readonly T[], keyOf: (one: T) => K): Map<K, T[]> {
  const groups = new Map<K, T[]>();
  for (const one of list) groups.set(keyOf(one), [...(groups.get(keyOf(one)) ?? []), one]);
  return groups;
}
