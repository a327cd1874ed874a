import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { readJson } from '../server/core/readJson';
import { giveUp, StartError } from '../server/core/StartError';
import { mapTable } from '../server/core/tableTexts';
import { LANGUAGES } from '../server/core/translation';
import { DEVELOPERS_SCREENS, screenTexts } from './content/screenTexts';
import { filesOf, readSchema, readTable, tableNames } from './content/tables';
import { pageTexts } from './translatedPage';

/** Texts that the game server and the drawing tools take from no table: `translate('…')`. */
const TRANSLATE_CALL = /\btranslate\(\s*(?:'((?:\\.|[^'\\])*)'|"([^"]*)")/g;

const textsInCode = (folder: string): string[] =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.ts') && !/(\.test|translation|words)\.ts$/.test(file))
    .flatMap((file) => [...readFileSync(join(folder, file), 'utf8').matchAll(TRANSLATE_CALL)])
    .map(([, single, double]) => single?.replaceAll("\\'", "'") ?? double);

function tableTexts(): string[] {
  const schema = readSchema();
  const names = filesOf(schema);
  const texts: string[] = [];
  for (const file of tableNames())
    mapTable(readTable(file), names.get(file)!, schema, (text) => (texts.push(text), text));
  return texts;
}

/** Every English text that players read, once each. */
export const allTexts = (ofScreens = screenTexts()): string[] => [
  ...new Set([
    ...pageTexts(readFileSync('host/index.html', 'utf8')),
    ...ofScreens,
    ...tableTexts(),
    ...textsInCode('server'),
    ...textsInCode('tools'),
  ]),
];

type Row = [english: string | number, translation: string, ...notes: string[]];

/**
 * The list for translators. Translations stay, even those of texts that the game no longer uses. If a new text is in
 * the place of a removed one, a note shows the old text: ["Buy now", "", "before: Buy = Kup"].
 */
export function keepTranslations(texts: string[], before: Row[]): Row[] {
  const oldPlaces = new Map(before.map(([english], place) => [english, place]));
  const usedTexts = new Set<string | number>(texts);
  /** The note about an old text that was translated and is no longer used. */
  const noteAboutRemoved = (place: number): string | undefined => {
    const [oldText, translation] = before[place] ?? [];
    const wasRemoved = oldText && translation && !usedTexts.has(oldText);
    return wasRemoved ? `before: ${oldText} = ${translation}` : undefined;
  };
  // Both lists have the same order. So a new text may replace the old one that follows the last known text.
  let replaceablePlace = 0;
  const rows = texts.map((text): Row => {
    const oldPlace = oldPlaces.get(text);
    if (oldPlace !== undefined) {
      replaceablePlace = oldPlace + 1;
      return before[oldPlace];
    }
    const note = noteAboutRemoved(replaceablePlace);
    if (!note) return [text, ''];
    replaceablePlace++;
    return [text, '', note];
  });
  const unusedRows = before.filter(([english, translation]) => translation && !usedTexts.has(english));
  return [...rows, ...unusedRows];
}

/**
 * Texts of the language table that mean something else there than in other places. Such texts are translated by id, and
 * the list for translators shows their meaning.
 */
const OTHER_MEANINGS: Record<number, string> = {
  601277: 'held by nobody, or with nothing to do',
  9900300: 'so many soldiers fell',
  9900301: 'the emblem on a flag',
  9900302: 'what one does with a gift',
  9900303: 'heroes have come home',
};

/**
 * The rows of the list for the texts in `OTHER_MEANINGS`: [id, translation, English text, meaning, notes]. If the
 * English text has changed, its translation is removed and stays as a note.
 */
export function numberedRows(before: Row[]): Row[] {
  const texts = new Map(readTable('Language').data.map(([id, text]) => [id, String(text)]));
  return Object.entries(OTHER_MEANINGS).map(([key, meaning]): Row => {
    const id = Number(key);
    const english = texts.get(id)!;
    const oldRow = before.find(([rowId]) => rowId === id);
    if (!oldRow) return [id, '', english, meaning];
    const [_id, translation = '', oldEnglish = english, _meaning, ...notes] = oldRow;
    const isTranslationOutdated = translation && oldEnglish !== english;
    if (!isTranslationOutdated) return [id, translation, english, meaning, ...notes];
    return [id, '', english, meaning, `before: ${oldEnglish} = ${translation}`];
  });
}

/**
 * Writes the list for the translators of a language, such as "pl_pl". Translations in an existing list are kept: run this
 * again after texts of the game have changed.
 */
function writeList(language = ''): void {
  if (!/^[a-z]{2}_[a-z]{2}$/.test(language))
    throw new StartError('Name the language, for example: npm run words -- pl_pl');
  const path = join(LANGUAGES, `${language}.json`);
  const oldRows = existsSync(path) ? readJson<{ data: Row[] }>(path).data : [];
  // The texts in `OTHER_MEANINGS` are translated by id. All other rows begin with the English text.
  const oldRowsByText = oldRows.filter(([textOrId]) => !(textOrId in OTHER_MEANINGS));
  const texts = allTexts(screenTexts(DEVELOPERS_SCREENS));
  const rows = [...numberedRows(oldRows), ...keepTranslations(texts, oldRowsByText)];
  mkdirSync(LANGUAGES, { recursive: true });
  const lines = rows.map((row) => JSON.stringify(row)).join(',\n');
  writeFileSync(path, `{"key":["english","translation"],"data":[\n${lines}\n]}\n`);
  const untranslated = rows.filter(([, translation]) => !translation).length;
  console.log(`content/languages/${language}.json: ${rows.length} texts, ${untranslated} of them to translate`);
}

if (process.argv[1]?.endsWith('words.ts')) {
  try {
    writeList(process.argv[2]);
  } catch (error) {
    giveUp(error);
  }
}
