import { readdirSync } from 'node:fs';
import { pathToFileURL } from 'node:url';
import { readSchema, readTable, tableNames, type ColumnSchema, type Table, type TableSchema } from '../content/tables';
import { type CellContext, problemIn } from './cells';

// Checks every table against its schema: columns, types, and references to rows of other tables.

export type Tables = Record<string, Table>;

/**
 * Results of the checks. `problems` must be fixed. `missing` has the names of tables that others refer to and that do
 * not exist yet.
 */
interface Findings {
  problems: string[];
  missing: Set<string>;
}

/**
 * Checks the columns and cells of all tables against schema.json. Several files (the `family` of a table) can have the same
 * schema, and a table such as FBCity_A also has the columns of its model, FBCity (`like`).
 */
export function lintTables(tables: Tables, schema: Record<string, TableSchema>): Findings {
  const problems: string[] = [];
  const missing = new Set<string>();
  const schemaOfFile = new Map(
    Object.values(schema).flatMap((tableSchema) =>
      [tableSchema.file, ...(tableSchema.family ?? [])].map((file) => [file, tableSchema] as const),
    ),
  );
  const rowIds = new Map(
    Object.entries(tables).map(([file, { data }]) => [file, new Set(data.map(([id]) => String(id)))]),
  );
  const valuesIn = (file: string, column: string) =>
    tables[file]?.data.map((row) => String(row[tables[file].key.indexOf(column)])) ?? [];
  const attributes = new Set([...valuesIn('Property', 'prop'), ...valuesIn('PropertyS', 'source')]);

  for (const [file, table] of Object.entries(tables)) {
    const path = `content/tables/${file}.json`;
    const tableSchema = schemaOfFile.get(file);
    if (!tableSchema) {
      problems.push(`${path}: schema.json does not know this table`);
      continue;
    }
    const { key: idColumn, like: model } = tableSchema;
    const columns = { ...(model ? schema[model].columns : {}), ...tableSchema.columns };

    /** Whether a row exists to which this table refers. */
    const exists = (referredTable: string, id: string): boolean => {
      const referredFile = schema[referredTable]?.file ?? referredTable;
      const existingIds = rowIds.get(referredFile);
      if (!existingIds) {
        // References to tables that are not written yet count as valid.
        missing.add(referredFile);
        return true;
      }
      // In the columns of its model FBCity, a reference to FBCity can also mean a row of FBCity_A.
      const refersToModel = referredTable === model;
      return existingIds.has(id) || (refersToModel && rowIds.get(file)!.has(id));
    };
    if (table.key[0] !== idColumn) problems.push(`${path}: the first column must be "${idColumn}"`);
    problems.push(...lintColumns(table, columns, path), ...lintRows(table, columns, path, { attributes, exists }));
  }
  return { problems, missing };
}

const lintColumns = ({ key }: Table, columns: Record<string, ColumnSchema>, path: string): string[] =>
  key.flatMap((column, at) => [
    ...(columns[column] ? [] : [`${path}: schema.json does not know the column "${column}"`]),
    ...(key.indexOf(column) === at ? [] : [`${path}: the column "${column}" occurs twice`]),
  ]);

/** Checks the cells of each row, and that no key occurs twice. */
function lintRows(
  { key, data }: Table,
  columns: Record<string, ColumnSchema>,
  path: string,
  context: Omit<CellContext, 'parameters'>,
): string[] {
  const problems: string[] = [];
  const seen = new Set<string>();
  for (const row of data) {
    const place = `${path}, row ${row[0]}`;
    if (row.length !== key.length) problems.push(`${place}: ${row.length} cells for ${key.length} columns`);
    if (seen.has(String(row[0]))) problems.push(`${place}: this key occurs twice`);
    seen.add(String(row[0]));
    // A link in another column is checked together with its parameters.
    const linkParameters = String(row[key.indexOf('pl_param')]);
    key.forEach((name, at) => {
      const column = columns[name];
      const problem = column && problemIn(row[at], column, { ...context, parameters: linkParameters });
      if (problem) problems.push(`${place}, ${name}: ${problem}`);
    });
  }
  return problems;
}

/**
 * Loads the other checks. Every file in this folder may export functions `lint…(tables)` that return one line per
 * problem.
 */
async function loadChecks(): Promise<((tables: Tables) => string[])[]> {
  const files = readdirSync(import.meta.dirname).filter(
    (file) => file.endsWith('.ts') && !file.endsWith('.test.ts') && file !== 'tables.ts',
  );
  const modules = await Promise.all(
    files.map(
      (file) => import(pathToFileURL(`${import.meta.dirname}/${file}`).href) as Promise<Record<string, unknown>>,
    ),
  );
  return modules.flatMap((module) =>
    Object.entries(module)
      .filter(([name]) => name.startsWith('lint'))
      .map(([, check]) => check as (tables: Tables) => string[]),
  );
}

if (process.argv[1]?.endsWith('tables.ts')) {
  const tables = Object.fromEntries(tableNames().map((name) => [name, readTable(name)]));
  const { problems, missing } = lintTables(tables, readSchema());
  for (const check of await loadChecks()) problems.push(...check(tables));
  if (missing.size)
    console.log(`Not checked, since these tables are not written yet: ${[...missing].sort().join(', ')}`);
  for (const problem of problems) console.log(problem);
  process.exit(problems.length ? 1 : 0);
}
