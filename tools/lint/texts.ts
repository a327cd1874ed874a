import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Tables } from './tables';

const TEXTS = 'src/core/texts.ts';
const SETTINGS = 'src/core/settings.ts';
const NAMED_ID = /^ {2}([A-Z]\w+): (\d+),$/gm;
/** An id that a file writes into a constant or a call. Smaller numbers may mean anything and are not checked. */
const WRITTEN_OUT_ID = /^(?:export )?const \w+(?:: \w+)? = (\d{6,});$|\b\w+\((\d{6,})[,)]/gm;

/** Several ids in one constant, which the pattern above would miss. */
const IDS_IN_ONE_CONSTANT = /^(?:export )?const \[[^\]]*\](?:: [^=]+)? = \[\s*\d{6,}/gm;

const lineOf = (text: string, at: number): number => text.slice(0, at).split('\n').length;

/** Finds ids of texts that a screen names but the language table does not have. In code the compiler finds them. */
export function findTexts(file: string, text: string, tables: Tables): string[] {
  const known = new Set(tables.Language?.data.map((row) => String(row[0])));
  return [...text.matchAll(/"@(\d+)/g)]
    .filter(([, id]) => !known.has(id))
    .map(({ 1: id, index }) => `${file}:${lineOf(text, index)}: Language has no row ${id}`);
}

/** The names that ids have in the code, such as "Text.CLAIMED". */
function namesOfIds(sources: Record<string, string>, textIds: Set<string>): Map<string, string> {
  const names = new Map<string, string>();
  for (const [, name, id] of sources[TEXTS].matchAll(NAMED_ID)) names.set(id, `Text.${name}`);
  // A number that is the id of both a text and a setting counts as a text: for settings the compiler requires the name
  // anyway.
  for (const [, name, id] of sources[SETTINGS].matchAll(NAMED_ID))
    if (!textIds.has(id)) names.set(id, `Setting.${name}`);
  return names;
}

/** The ids that a file writes out in constants and calls, such as `const SOLD_TEXT = 105433;`, with their lines. */
const writtenOutIds = (source: string): { id: string; line: number }[] =>
  [...source.matchAll(WRITTEN_OUT_ID)].map(({ 1: idInConstant, 2: idInCall, index }) => ({
    id: idInConstant ?? idInCall,
    line: lineOf(source, index),
  }));

/** Finds constants with several ids, which `writtenOutIds` would miss. */
const findIdsInOneConstant = (file: string, source: string): string[] =>
  [...source.matchAll(IDS_IN_ONE_CONSTANT)].map(
    ({ index }) => `${file}:${lineOf(source, index)}: give each id a line of its own`,
  );

/**
 * Finds ids of texts and settings that the code should write as a name such as `Text.CLAIMED`: those that have a name
 * already, and those that several files write out.
 */
export function findRepeatedIds(sources: Record<string, string>, tables: Tables): string[] {
  const idsIn = (table: string) => new Set(tables[table]?.data.map((row) => String(row[0])));
  const texts = idsIn('Language');
  const settings = idsIn('GameConfig');
  const names = namesOfIds(sources, texts);
  /** The first file that writes an id out, by id. */
  const firstPlaces = new Map<string, { file: string; line: number }>();
  const problems: string[] = [];
  for (const [file, source] of Object.entries(sources)) {
    problems.push(...findIdsInOneConstant(file, source));
    const ids = writtenOutIds(source).filter(({ id }) => texts.has(id) || settings.has(id));
    for (const { id, line } of ids) {
      const place = `${file}:${line}`;
      const first = firstPlaces.get(id);
      const fileOfNames = texts.has(id) ? TEXTS : SETTINGS;
      if (names.has(id)) problems.push(`${place}: ${id} has the name ${names.get(id)}`);
      else if (!first) firstPlaces.set(id, { file, line });
      else if (first.file !== file)
        problems.push(`${place}: ${id} is also in ${first.file}:${first.line}; give it a name in ${fileOfNames}`);
    }
  }
  return problems;
}

export function lintTexts(tables: Tables): string[] {
  const read = (files: string[]) => Object.fromEntries(files.map((file) => [file, readFileSync(file, 'utf8')]));
  const screens = Object.entries(read(filesIn('content/ui', '.xml')));
  return [
    ...screens.flatMap(([file, text]) => findTexts(file, text, tables)),
    ...findRepeatedIds(read([...filesIn('src', '.ts'), ...filesIn('server', '.ts')]), tables),
  ];
}

function filesIn(folder: string, ending: string): string[] {
  return readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith(ending) && !name.endsWith('.test.ts'))
    .map((name) => join(folder, name).replaceAll('\\', '/'));
}
