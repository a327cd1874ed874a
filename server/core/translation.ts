import { existsSync, readFileSync } from 'node:fs';
import { relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import { readJson } from './readJson';
import { SourceError } from './SourceError';

// The language of the game: translations of the tables and of the server's own texts

/** The language of the game: the name of a file in content/languages, or empty for English. */
export const LANGUAGE = process.env.GAME_LANGUAGE ?? '';
export const LANGUAGES = fileURLToPath(new URL('../../content/languages/', import.meta.url));

/** Translations by their English text. If that text has several meanings, the key is "id text" or only the id. */
export type Words = ReadonlyMap<string, string>;

/** Reads the translations of a language. Texts that are not translated yet are left out. */
export function readWords(language = LANGUAGE): Words {
  const isEnglish = !language;
  if (isEnglish) return new Map();
  const path = `${LANGUAGES}${language}.json`;
  if (!existsSync(path))
    throw new SourceError(`content/languages/${language}.json`, null, `it is missing: npm run words -- ${language}`);
  const { data } = readJson<{ data: TranslationRow[] }>(path);
  const translated = data.filter(([, translation]) => translation);
  return new Map(translated.map((row) => [keyOf(row), row[1]]));
}

/** A row of a translation file. `key` is the English text, or the id of a text with several meanings. */
type TranslationRow = [key: string | number, translation: string, english?: string];

const keyOf = ([key, , english]: TranslationRow): string =>
  typeof key === 'number' && english ? `${key} ${english}` : String(key);

/** An error with the line of `text` in the translation file. */
function translationError(text: string, problem: string): SourceError {
  const path = `${LANGUAGES}${LANGUAGE}.json`;
  const partBefore = existsSync(path) ? readFileSync(path, 'utf8').split(JSON.stringify(text))[0] : '';
  const line = partBefore.split('\n').length;
  return new SourceError(relative('.', path), line, problem);
}

/**
 * How schema.json marks a column with texts for players: true if a whole cell is one text, or the characters that
 * separate the texts of a cell. Nothing for columns without texts.
 */
type TextFormat = boolean | string | undefined;

/** Throws if a text contains a character that separates the texts of its cell: it would split the cell there. */
function needNoSeparator(text: string, separators: string[]): void {
  if (separators.some((separator) => text.includes(separator)))
    throw translationError(
      text,
      `"${text}" stands among other texts of a table: it must do without ${separators.join(' ')}`,
    );
}

const LETTERS = /\p{L}/u;
const MARKUP = /\{\w+\}|\[[^\]]*\]|<[^>]*>/g;

/** Applies `change` to every text in a cell. Texts without letters, such as numbers, stay as they are. */
function mapTexts(cell: unknown, format: TextFormat, change: (text: string) => string): unknown {
  if (!format || typeof cell !== 'string') return cell;
  const changeText = (text: string) => (LETTERS.test(text.replace(MARKUP, '')) ? change(text) : text);
  return format === true ? changeText(cell) : mapSeparatedTexts(cell, format, changeText);
}

/**
 * Columns whose parts are separated by ":" also contain keys. Only parts with a space or with a capital letter at the
 * beginning are texts for players.
 */
const SENTENCE = /^\p{Lu}|\s/u;

/** Applies `changeText` to the texts of a cell such as "key:Text,key:Text". `separators` is then ":,". */
function mapSeparatedTexts(cell: string, separators: string, changeText: (text: string) => string): string {
  const hasKeys = separators.includes(':');
  const separatorList = [...separators];
  const partsBetweenSeparators = new RegExp(`[^${separators}]+`, 'g');
  return cell.replace(partsBetweenSeparators, (part) => {
    const isKey = hasKeys && !SENTENCE.test(part);
    const isWebAddress = part.includes('://');
    if (isKey || isWebAddress) return part;
    const text = changeText(part);
    needNoSeparator(text, separatorList);
    return text;
  });
}

export interface Schema {
  like?: string;
  columns: Record<string, { words?: boolean | string }>;
}

/**
 * Returns the format of the texts in each column. A table may have the same columns as another one, which `like`
 * names.
 */
function textFormatsOf(name: string, schema: Record<string, Schema>, columnNames: string[]): TextFormat[] {
  const { like: similarTable = '', columns: ownColumns } = schema[name] ?? { columns: {} };
  const columns = { ...schema[similarTable]?.columns, ...ownColumns };
  return columnNames.map((column) => columns[column]?.words);
}

/** Applies `change` to every text in a table. The second argument is the id of its row. */
export function mapTable<T extends { key: string[]; data: unknown[][] }>(
  table: T,
  name: string,
  schema: Record<string, Schema>,
  change: (text: string, id: string) => string,
): T {
  const textFormats = textFormatsOf(name, schema, table.key);
  const hasTexts = textFormats.some(Boolean);
  if (!hasTexts) return table;
  const mapRow = (row: unknown[]) => {
    const id = String(row[0]);
    return row.map((cell, i) => mapTexts(cell, textFormats[i], (text) => change(text, id)));
  };
  return { ...table, data: table.data.map(mapRow) };
}

/** Creates the `change` callback that translates table `name`. */
export const translateCell = (words: Words, name: string) => (text: string, id: string) => {
  // In this table, texts with several meanings are translated by their id.
  const byId = name === 'LANGUAGE' ? (words.get(`${id} ${text}`) ?? words.get(id)) : undefined;
  return byId ?? words.get(text) ?? text;
};

let loadedWords: Words | undefined;

/** Translates a text that is in no table. `values` replace {s1}, {s2} … */
export function translate(english: string, ...values: unknown[]): string {
  const text = (loadedWords ??= readWords()).get(english) ?? english;
  if (!values.length) return text;
  return text.replace(/\{s(\d+)\}/g, (_mark, place) => String(values[place - 1] ?? ''));
}
