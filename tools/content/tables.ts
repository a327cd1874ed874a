import { zipSync } from 'fflate';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { LANGUAGE, mapTable, readWords, translateCell, type Words } from '../../server/core/translation';
import { hashFiles, writeWhole } from './files';
import { readJson } from '../../server/core/readJson';
import { screenTexts } from './screenTexts';
import { SourceError } from '../../server/core/SourceError';

// The tables of the game (`content/tables`): `readTable` reads one, and `buildTables` packs all of them into the archive that
// clients load, translated if a language is set.

const FOLDER = 'content/tables';
const ARCHIVE = 'data/template.zip';
/** Hash of this file as the process loaded it. */
const CODE_HASH = hashFiles(['tools/content/tables.ts']);

export interface Table {
  key: string[];
  data: unknown[][];
}

export interface ColumnSchema {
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
  like?: string;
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
 * Builds the archive of tables that the client loads, and the types of their rows. Returns false when nothing has
 * changed.
 */
export function buildTables(out: string): boolean {
  const names = tableNames();
  const hashFile = join(out, 'data/template.hash');
  const hash = hashFiles(
    [...names.map((name) => join(FOLDER, `${name}.json`)), join(FOLDER, 'schema.json'), ...languageFiles()],
    CODE_HASH,
  );
  const declarations = 'src/generated/tables.d.ts';
  const columns = 'src/generated/numberColumns.ts';
  const areFilesThere = [hashFile, declarations, columns].every((file) => existsSync(file));
  if (areFilesThere && readFileSync(hashFile, 'utf8') === hash) return false;
  const readInLanguage = LANGUAGE ? translatedTables(readWords()) : readTable;
  const files = Object.fromEntries(
    names.map((name) => [`${name}.json`, new TextEncoder().encode(JSON.stringify(readInLanguage(name)))]),
  );
  writeWhole(join(out, ARCHIVE), zipSync(files, { level: 6, mtime: '2020-01-01' }));
  writeWhole(declarations, declareRows(readSchema()));
  writeWhole(columns, numberColumns(readSchema()));
  writeWhole(hashFile, hash);
  return true;
}

/** The translation file of the game's language; none for English. When it changes, the content is built again. */
export const languageFiles = (): string[] => (LANGUAGE ? [join('content/languages', `${LANGUAGE}.json`)] : []);

/**
 * Returns a function that reads a table in the language of the game. The translated texts of screens are added to the
 * language table, with the English text as their key.
 */
export function translatedTables(words: Words): (name: string) => Table {
  const schema = readSchema();
  const tableNameByFile = filesOf(schema);
  return (file) => {
    const tableName = tableNameByFile.get(file)!;
    const table = mapTable(readTable(file), tableName, schema, translateCell(words, tableName));
    return tableName === 'LANGUAGE' ? withScreenTexts(table, words) : table;
  };
}

/** The language table with further rows for the texts of screens: [English text, translation]. */
function withScreenTexts(table: Table, words: Words): Table {
  const translatedTexts = screenTexts().filter((text) => words.has(text));
  return { ...table, data: [...table.data, ...translatedTexts.map((text) => [text, words.get(text)])] };
}

const NUMBER_TYPES = new Set(['int', 'number']);
/** Tables whose row ids become types, so that code with an unknown id does not compile. */
const NAMED_ROWS = ['LANGUAGE', 'GAMECONFIG', 'GUIDE'];

const typeOf = (type: string): string =>
  type === 'language' ? 'TextId' : NUMBER_TYPES.has(type) || type.startsWith('id:') ? 'number' : 'string';

/**
 * Writes the types of all table rows, so that code with an unknown column or table does not compile. `TableIds` has the
 * row ids of a few tables whose ids the code uses.
 */
function declareRows(schema: Record<string, TableSchema>): string {
  const lines = [
    '// Written by the content build.',
    "import type { TextId } from '../core/texts';",
    '',
    "declare module '../core/TableRows' {",
  ];
  lines.push('  interface TableIds {');
  for (const name of NAMED_ROWS)
    // Each id has a line of its own. Otherwise a search for an id would print all of them.
    lines.push(`    ${name}:`, ...readTable(schema[name].file).data.map(([id]) => `      | ${id}`), '    ;');
  lines.push('  }', '  interface TableRows {');
  for (const [name, table] of Object.entries(schema)) {
    lines.push(`    ${JSON.stringify(name)}: {`);
    for (const [column, { type }] of Object.entries(columnsOf(schema, table))) {
      lines.push(`      ${JSON.stringify(column)}: ${typeOf(type)};`);
    }
    lines.push('    };');
  }
  lines.push('  }', '', '  interface TableFiles {');
  for (const [file, name] of filesOf(schema))
    lines.push(`    ${JSON.stringify(file)}: TableRows[${JSON.stringify(name)}];`);
  lines.push('  }', '}', '');
  return lines.join('\n');
}

const columnsOf = (schema: Record<string, TableSchema>, table: TableSchema) => ({
  ...(table.like ? schema[table.like]?.columns : {}),
  ...table.columns,
});

/** The columns that hold numbers, by file. Table archives from other sources may hold these numbers as texts. */
function numberColumns(schema: Record<string, TableSchema>): string {
  const lines = [...filesOf(schema)].map(([file, name]) => {
    const numbers = Object.entries(columnsOf(schema, schema[name])).filter(([, { type }]) => typeOf(type) !== 'string');
    return `  ${JSON.stringify(file)}: ${JSON.stringify(numbers.map(([column]) => column).join(' '))},`;
  });
  return `// Written by the content build.\nexport const NUMBER_COLUMNS: Record<string, string> = {\n${lines.join('\n')}\n};\n`;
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
