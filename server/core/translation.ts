import { existsSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { readJson } from './readJson';
import { SourceError } from './SourceError';

// The language of the game, and the translations of its texts. `tableTexts` applies them to the tables.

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

let loadedWords: Words | undefined;

/** Translates a text that is in no table. `values` replace {s1}, {s2} … */
export function translate(english: string, ...values: unknown[]): string {
  const text = (loadedWords ??= readWords()).get(english) ?? english;
  if (!values.length) return text;
  return text.replace(/\{s(\d+)\}/g, (_mark, place) => String(values[place - 1] ?? ''));
}
