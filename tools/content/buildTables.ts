import { zipSync } from 'fflate';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { mapTable, translateCell } from '../../server/core/tableTexts';
import { LANGUAGE, readWords, type Words } from '../../server/core/translation';
import { hashFiles, writeWhole } from './files';
import { declareRows, numberColumns } from './rowTypes';
import { screenTexts } from './screenTexts';
import { filesOf, FOLDER, readSchema, readTable, type Table, tableNames } from './tables';

// Packs all tables into the archive that clients load, translated if the game is not in English.

const ARCHIVE = 'data/template.zip';
/** Hash of the code that builds the archive, as this process loaded it. */
const CODE_HASH = hashFiles(['buildTables', 'rowTypes', 'tables'].map((name) => `tools/content/${name}.ts`));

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
