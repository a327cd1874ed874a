import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Tables } from './tables';

const TEXTS = 'src/core/texts.ts';
const SETTINGS = 'src/core/settings.ts';
const NAMED = /^ {2}([A-Z]\w+): (\d+),$/gm;
/** An id that a file names for itself or writes into a call. Smaller numbers may be anything. */
const OWN = /^(?:export )?const \w+(?:: \w+)? = (\d{6,});$|\b\w+\((\d{6,})[,)]/gm;

/** Several constants in one: their ids would hide in the list. */
const PACKED = /^(?:export )?const \[[^\]]*\](?:: [^=]+)? = \[\s*\d{6,}/gm;

const lineOf = (text: string, at: number): number => text.slice(0, at).split('\n').length;

/** Texts that screens name and the table lacks. In code the compiler finds them. */
export function findTexts(file: string, text: string, tables: Tables): string[] {
  const known = new Set(tables.Language?.data.map((row) => String(row[0])));
  return [...text.matchAll(/"@(\d+)/g)]
    .filter(([, id]) => !known.has(id))
    .map(({ 1: id, index }) => `${file}:${lineOf(text, index)}: Language has no row ${id}`);
}

/** Ids that stand in several files without the one name that all of them could use. */
export function findRepeatedIds(sources: Record<string, string>, tables: Tables): string[] {
  const [texts, settings] = ['Language', 'GameConfig'].map(
    (table) => new Set(tables[table]?.data.map((row) => String(row[0]))),
  );
  const names = new Map<string, string>();
  for (const [, name, id] of sources[TEXTS].matchAll(NAMED)) names.set(id, `Text.${name}`);
  // A bare number that is both is a text: for the setting the compiler asks for its name.
  for (const [, name, id] of sources[SETTINGS].matchAll(NAMED)) if (!texts.has(id)) names.set(id, `Setting.${name}`);
  const places = new Map<string, string>();
  const problems: string[] = [];
  for (const [file, source] of Object.entries(sources)) {
    for (const { index } of source.matchAll(PACKED))
      problems.push(`${file}:${lineOf(source, index)}: give each id a line of its own`);
    for (const match of source.matchAll(OWN)) {
      const id = match[1] ?? match[2];
      if (!texts.has(id) && !settings.has(id)) continue;
      const place = `${file}:${lineOf(source, match.index)}`;
      const other = places.get(id);
      if (names.has(id)) problems.push(`${place}: ${id} has the name ${names.get(id)}`);
      else if (!other) places.set(id, place);
      else if (!other.startsWith(`${file}:`))
        problems.push(`${place}: ${id} stands in ${other} too; name it in ${texts.has(id) ? TEXTS : SETTINGS}`);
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
