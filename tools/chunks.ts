import { resolve } from 'node:path';
import { normalizePath } from 'vite';

interface Modules {
  getModuleInfo(id: string): { importedIds: readonly string[] } | null;
}

const inHere = (file: string) => normalizePath(resolve(import.meta.dirname, '..', file));
/** Waits for the rest, so it stands alone. */
const START = inHere('src/app/start.ts');

/** One file for the login, and one for all that every player needs behind it; what panels bring with them stays in files of its own. */
export const startChunks = () => [
  { name: chunkOf('login', START), priority: 2 },
  { name: chunkOf('game', inHere('src/app/game.ts')), priority: 1 },
];

function chunkOf(name: string, entry: string): (id: string, modules: Modules) => string | null {
  let needed: Set<string> | null = null;
  return (id, modules) => {
    needed ??= reachable(entry, modules);
    return needed.has(id) && id !== START ? name : null;
  };
}

function reachable(from: string, modules: Modules): Set<string> {
  const found = new Set([from]);
  for (const id of found) for (const next of modules.getModuleInfo(id)?.importedIds ?? []) found.add(next);
  return found;
}
