import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { readJson } from '../server/core/readJson';
import { giveUp, StartError } from '../server/core/StartError';
import { LANGUAGES, mapTable } from '../server/core/translation';
import { DEVELOPERS_SCREENS, screenTexts } from './content/screenTexts';
import { filesOf, readSchema, readTable, tableNames } from './content/tables';
import { pageTexts } from './translatedPage';

/** What the game server and drawings say without a table: `translate('…')`. */
const SAID = /\btranslate\(\s*(?:'((?:\\.|[^'\\])*)'|"([^"]*)")/g;

const said = (folder: string): string[] =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.ts') && !/(\.test|translation|words)\.ts$/.test(file))
    .flatMap((file) => [...readFileSync(join(folder, file), 'utf8').matchAll(SAID)])
    .map(([, single, double]) => single?.replaceAll("\\'", "'") ?? double);

function tableTexts(): string[] {
  const schema = readSchema();
  const names = filesOf(schema);
  const found: string[] = [];
  for (const file of tableNames())
    mapTable(readTable(file), names.get(file)!, schema, (text) => (found.push(text), text));
  return found;
}

/** Every English text that players read, once each. */
export const allTexts = (ofScreens = screenTexts()): string[] => [
  ...new Set([
    ...pageTexts(readFileSync('host/index.html', 'utf8')),
    ...ofScreens,
    ...tableTexts(),
    ...said('server'),
    ...said('tools'),
  ]),
];

type Row = [english: string | number, translation: string, ...notes: string[]];

/**
 * The list for translators: what they have translated stays, also what the game says no more. A new text in the place of one
 * that is gone says what that was.
 */
export function listFor(texts: string[], before: Row[]): Row[] {
  const places = new Map(before.map(([english], place) => [english, place]));
  const now = new Set<string | number>(texts);
  let last = -1;
  const rows = texts.map((text): Row => {
    const place = places.get(text);
    if (place !== undefined) return before[(last = place)];
    const [old, translation] = before[last + 1] ?? [];
    if (!old || !translation || now.has(old)) return [text, ''];
    last++;
    return [text, '', `before: ${old} = ${translation}`];
  });
  return [...rows, ...before.filter(([english, translation]) => translation && !now.has(english))];
}

/** Texts of the language table whose English means something else in other places. They are translated by their numbers. */
const OTHER_MEANINGS: Record<number, string> = {
  601277: 'held by nobody, or with nothing to do',
  9900300: 'so many soldiers fell',
  9900301: 'the emblem on a flag',
  9900302: 'what one does with a gift',
  9900303: 'heroes have come home',
};

export function numberedRows(before: Row[]): Row[] {
  const texts = new Map(readTable('Language').data.map(([id, text]) => [id, String(text)]));
  return Object.entries(OTHER_MEANINGS).map(([key, meaning]) => {
    const id = Number(key);
    const english = texts.get(id)!;
    const [, translation = '', translated = english, , ...notes] = before.find(([one]) => one === id) ?? [];
    if (translated === english) return [id, translation, english, meaning, ...notes];
    return [id, '', english, meaning, ...(translation ? [`before: ${translated} = ${translation}`] : notes)];
  });
}

function writeList(language = ''): void {
  if (!/^[a-z]{2}_[a-z]{2}$/.test(language)) throw new StartError('Which language? npm run words -- pl_pl');
  const path = join(LANGUAGES, `${language}.json`);
  const before = existsSync(path) ? readJson<{ data: Row[] }>(path).data : [];
  const others = before.filter(([english]) => !(english in OTHER_MEANINGS));
  const rows = [...numberedRows(before), ...listFor(allTexts(screenTexts(DEVELOPERS_SCREENS)), others)];
  mkdirSync(LANGUAGES, { recursive: true });
  const lines = rows.map((row) => JSON.stringify(row)).join(',\n');
  writeFileSync(path, `{"key":["english","translation"],"data":[\n${lines}\n]}\n`);
  const open = rows.filter(([, translation]) => !translation).length;
  console.log(`content/languages/${language}.json: ${rows.length} texts, ${open} of them to translate`);
}

if (process.argv[1]?.endsWith('words.ts')) {
  try {
    writeList(process.argv[2]);
  } catch (error) {
    giveUp(error);
  }
}
