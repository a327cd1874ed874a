import { existsSync, readFileSync } from 'node:fs';
import { relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import { readJson } from './readJson';
import { SourceError } from './SourceError';

/** The language of the game: content/languages has a file of that name. English has none. */
export const LANGUAGE = process.env.GAME_LANGUAGE ?? '';
export const LANGUAGES = fileURLToPath(new URL('../../content/languages/', import.meta.url));

/** Translations by their English text; by the id of a text and its English where that has another meaning elsewhere. */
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

/** Says where the translation stands. */
function translationError(text: string, problem: string): SourceError {
  const path = `${LANGUAGES}${LANGUAGE}.json`;
  const before = existsSync(path) ? readFileSync(path, 'utf8').split(JSON.stringify(text))[0] : '';
  return new SourceError(relative('.', path), before.split('\n').length, problem);
}

/** What schema.json says of a column: players read all of it, or the parts between these signs. */
type Readable = boolean | string | undefined;

const LETTERS = /\p{L}/u;
const MARKUP = /\{\w+\}|\[[^\]]*\]|<[^>]*>/g;
/** Other parts are keys and addresses. */
const SENTENCE = /^\p{Lu}|\s/u;

/** Changes every text in a cell. */
export function mapTexts(cell: unknown, words: Readable, change: (text: string) => string): unknown {
  if (!words || typeof cell !== 'string') return cell;
  const one = (text: string) => (LETTERS.test(text.replace(MARKUP, '')) ? change(text) : text);
  if (words === true) return one(cell);
  const hasKeys = words.includes(':');
  return cell.replace(new RegExp(`[^${words}]+`, 'g'), (part) => {
    if (part.includes('://') || (hasKeys && !SENTENCE.test(part))) return part;
    const text = one(part);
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

/** The texts of a table go through `change`, with the id of their row. */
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

/** For `mapTable`. */
export const translateCell = (words: Words, name: string) => (text: string, id: string) =>
  (name === 'LANGUAGE' ? (words.get(`${id} ${text}`) ?? words.get(id)) : undefined) ?? words.get(text) ?? text;

let own: Words | undefined;

/** What no table says, in the language of the game; values take the places {s1}, {s2} … */
export function translate(english: string, ...values: unknown[]): string {
  const text = (own ??= readWords()).get(english) ?? english;
  if (!values.length) return text;
  return text.replace(/\{s(\d+)\}/g, (_mark, place) => String(values[place - 1] ?? ''));
}
