import { existsSync, readFileSync } from 'node:fs';
import { relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import { readJson } from './readJson';
import { SourceError } from './SourceError';

/** The language of the game: the name of a file in content/languages, or empty for English. */
export const LANGUAGE = process.env.GAME_LANGUAGE ?? '';
export const LANGUAGES = fileURLToPath(new URL('../../content/languages/', import.meta.url));

/** Translations by their English text. If that text has several meanings, the key is "id text" or only the id. */
export type Words = ReadonlyMap<string, string>;

export function readWords(language = LANGUAGE): Words {
  if (!language) return new Map();
  const path = `${LANGUAGES}${language}.json`;
  if (!existsSync(path))
    throw new SourceError(`content/languages/${language}.json`, null, `it is missing: npm run words -- ${language}`);
  const { data } = readJson<{ data: [key: string | number, translation: string, english?: string][] }>(path);
  return new Map(
    data.flatMap(([key, text, english]) =>
      text ? [[typeof key === 'number' && english ? `${key} ${english}` : String(key), text]] : [],
    ),
  );
}

/** An error with the line of `text` in the translation file. */
function translationError(text: string, problem: string): SourceError {
  const path = `${LANGUAGES}${LANGUAGE}.json`;
  const before = existsSync(path) ? readFileSync(path, 'utf8').split(JSON.stringify(text))[0] : '';
  return new SourceError(relative('.', path), before.split('\n').length, problem);
}

/**
 * How schema.json marks a column with texts: true if players read the whole column, or the characters that separate the
 * parts that they read.
 */
type Readable = boolean | string | undefined;

const LETTERS = /\p{L}/u;
const MARKUP = /\{\w+\}|\[[^\]]*\]|<[^>]*>/g;
/** Columns whose parts are separated by ":" also contain keys. Only parts that match this are texts for players. */
const SENTENCE = /^\p{Lu}|\s/u;

/** Applies `change` to every text in a cell. */
export function mapTexts(cell: unknown, words: Readable, change: (text: string) => string): unknown {
  if (!words || typeof cell !== 'string') return cell;
  const changeText = (text: string) => (LETTERS.test(text.replace(MARKUP, '')) ? change(text) : text);
  if (words === true) return changeText(cell);
  const hasKeys = words.includes(':');
  return cell.replace(new RegExp(`[^${words}]+`, 'g'), (part) => {
    if (part.includes('://') || (hasKeys && !SENTENCE.test(part))) return part;
    const text = changeText(part);
    if ([...words].some((sign) => text.includes(sign)))
      throw translationError(
        text,
        `"${text}" stands among other texts of a table: it must do without ${[...words].join(' ')}`,
      );
    return text;
  });
}

export interface Schema {
  like?: string;
  columns: Record<string, { words?: boolean | string }>;
}

/** Applies `change` to every text in a table. The second argument is the id of its row. */
export function mapTable<T extends { key: string[]; data: unknown[][] }>(
  table: T,
  name: string,
  schema: Record<string, Schema>,
  change: (text: string, id: string) => string,
): T {
  const { like, columns } = schema[name] ?? { columns: {} };
  const words = table.key.map((column) => (columns[column] ?? schema[like ?? '']?.columns[column])?.words);
  if (!words.some(Boolean)) return table;
  const data = table.data.map((row) =>
    row.map((cell, i) => mapTexts(cell, words[i], (text) => change(text, String(row[0])))),
  );
  return { ...table, data };
}

/** Creates the `change` callback that translates table `name`. */
export const translateCell = (words: Words, name: string) => (text: string, id: string) =>
  (name === 'LANGUAGE' ? (words.get(`${id} ${text}`) ?? words.get(id)) : undefined) ?? words.get(text) ?? text;

let loadedWords: Words | undefined;

/** Translates a text that is in no table. `values` replace {s1}, {s2} … */
export function translate(english: string, ...values: unknown[]): string {
  const text = (loadedWords ??= readWords()).get(english) ?? english;
  if (!values.length) return text;
  return text.replace(/\{s(\d+)\}/g, (_mark, place) => String(values[place - 1] ?? ''));
}
