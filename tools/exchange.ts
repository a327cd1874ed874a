import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { WEEK } from '../src/core/day';
import { replaceFile, writeWhole } from './content/files';

/** So long may a page stay open and ask for files of its own version. */
const KEPT_MS = WEEK * 1000;
/** Since when files belong to no version any more. */
const OLD = '.old.json';

export const filesIn = (folder: string): string[] =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => relative(folder, join(entry.parentPath, entry.name)).replaceAll('\\', '/'));

/** These lead to the others. */
const LAST = ['version.json', 'index.html'];
const rankOf = (file: string): number =>
  file.startsWith('assets/') ? 0 : 2 + LAST.findIndex((name) => file.startsWith(name));

/** Puts a version file by file in the place of the one that is being served: no file is missing at any moment. */
export function exchange(next: string, served: string, now = Date.now()): void {
  const files = filesIn(next).sort((a, b) => rankOf(a) - rankOf(b));
  for (const file of files) {
    const place = join(served, file);
    // Where the game servers are is the operator's to say.
    if (file.startsWith('host/') && existsSync(place)) continue;
    mkdirSync(dirname(place), { recursive: true });
    replaceFile(join(next, file), place);
  }
  removeOld(served, new Set(files), now);
}

function removeOld(served: string, current: Set<string>, now: number): void {
  const before = readOld(served);
  const old: Record<string, number> = {};
  for (const file of filesIn(served)) {
    // Others may be the operator's.
    if (current.has(file) || !/^(assets|data|font|gua|res)\//.test(file)) continue;
    const since = before[file] ?? now;
    if (now - since > KEPT_MS) rmSync(join(served, file));
    else old[file] = since;
  }
  writeWhole(join(served, OLD), JSON.stringify(old));
}

/** A note that a full disk has spoilt says nothing: its files stay for another week. */
function readOld(served: string): Record<string, number> {
  try {
    return JSON.parse(readFileSync(join(served, OLD), 'utf8')) ?? {};
  } catch {
    return {};
  }
}
