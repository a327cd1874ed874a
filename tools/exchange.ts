import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { WEEK } from '../src/core/day';
import { replaceFile, writeWhole } from './content/files';

/** Files of older versions are kept this long, because pages that are still open request them. */
const KEEP_OLD_FILES_MS = WEEK * 1000;
/** Lists the files that only older versions use, each with the time since when no current version needs the file. */
const OLD_FILES_LIST = '.old.json';

export const filesIn = (folder: string): string[] =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => relative(folder, join(entry.parentPath, entry.name)).replaceAll('\\', '/'));

/** Files that are replaced last, because they make browsers load all other files. */
const REPLACED_LAST = ['version.json', 'index.html'];
const orderOf = (file: string): number =>
  file.startsWith('assets/') ? 0 : 2 + REPLACED_LAST.findIndex((name) => file.startsWith(name));

/** Replaces the served version by the next one, file by file, so that no file is missing at any moment. */
export function replaceVersion(next: string, served: string, now = Date.now()): void {
  const files = filesIn(next).sort((a, b) => orderOf(a) - orderOf(b));
  for (const file of files) {
    const place = join(served, file);
    // The operator may have changed the list of game servers, so an existing one stays.
    if (file.startsWith('host/') && existsSync(place)) continue;
    mkdirSync(dirname(place), { recursive: true });
    replaceFile(join(next, file), place);
  }
  removeOld(served, new Set(files), now);
}

/** Deletes files that no version has needed for a week. Notes since when the other old files are not needed. */
function removeOld(served: string, current: Set<string>, now: number): void {
  const unneededSince = readOld(served);
  const old: Record<string, number> = {};
  for (const file of filesIn(served)) {
    // Files outside of these folders may belong to the operator, so they are not removed.
    if (current.has(file) || !/^(assets|data|font|gua|res)\//.test(file)) continue;
    const unneededFrom = unneededSince[file] ?? now;
    if (now - unneededFrom > KEEP_OLD_FILES_MS) rmSync(join(served, file));
    else old[file] = unneededFrom;
  }
  writeWhole(join(served, OLD_FILES_LIST), JSON.stringify(old));
}

/** A list that a full disk has damaged counts as empty. The old files are then kept for another week. */
function readOld(served: string): Record<string, number> {
  try {
    return JSON.parse(readFileSync(join(served, OLD_FILES_LIST), 'utf8')) ?? {};
  } catch {
    return {};
  }
}
