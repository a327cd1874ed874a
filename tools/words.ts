import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { LANGUAGES, mapTable } from '../server/core/translation';
import { screenTexts } from './content/screenTexts';
import { filesOf, readSchema, readTable, tableNames } from './content/tables';
import { pageTexts } from './translatedPage';

/** What the game server and drawings say without a table: `say('…')`. */
const SAID = /\bsay\(\s*(?:'((?:\\.|[^'\\])*)'|"([^"]*)")/g;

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
export const allTexts = (): string[] => [
  ...new Set([
    ...pageTexts(readFileSync('host/index.html', 'utf8')),
    ...screenTexts(),
    ...tableTexts(),
    ...said('server'),
    ...said('tools'),
  ]),
];

type Row = [english: string | number, translation: string];

/** The list for translators: what they have translated stays, also what the game says no more. */
export function listFor(texts: string[], before: Row[]): Row[] {
  const known = new Map(before);
  const rows = texts.map((text): Row => [text, known.get(text) ?? '']);
  const now = new Set<string | number>(texts);
  return [...rows, ...before.filter(([english, translation]) => translation && !now.has(english))];
}

if (process.argv[1]?.endsWith('words.ts')) {
  const language = process.argv[2];
  if (!/^[a-z]{2}_[a-z]{2}$/.test(language ?? '')) throw new Error('npm run words -- pl_pl');
  const path = join(LANGUAGES, `${language}.json`);
  const before = existsSync(path) ? (JSON.parse(readFileSync(path, 'utf8')) as { data: Row[] }).data : [];
  const rows = listFor(allTexts(), before);
  mkdirSync(LANGUAGES, { recursive: true });
  const lines = rows.map((row) => JSON.stringify(row)).join(',\n');
  writeFileSync(path, `{"key":["english","translation"],"data":[\n${lines}\n]}\n`);
  const open = rows.filter(([, translation]) => !translation).length;
  console.log(`content/languages/${language}.json: ${rows.length} texts, ${open} of them to translate`);
}
