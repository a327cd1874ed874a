import { resolve } from 'node:path';
import { normalizePath } from 'vite';

interface Modules {
  getModuleInfo(id: string): { importedIds: readonly string[] } | null;
}

const projectFile = (file: string) => normalizePath(resolve(import.meta.dirname, '..', file));
/**
 * `start.ts` contains a top-level `await`. Other modules in the same output file would have to wait for it, so
 * `start.ts` gets a file of its own.
 */
const START = projectFile('src/app/start.ts');

/**
 * Bundles one file for the login and one for everything else that all players need. The code of panels stays in
 * separate files.
 */
export const startChunks = () => [
  { name: chunkOf('login', START), priority: 2 },
  { name: chunkOf('game', projectFile('src/app/game.ts')), priority: 1 },
];

/** Returns a function that puts all modules which `entry` needs into the output file `name`. */
function chunkOf(name: string, entry: string): (id: string, modules: Modules) => string | null {
  let needed: Set<string> | null = null;
  return (id, modules) => {
    needed ??= reachable(entry, modules);
    return needed.has(id) && id !== START ? name : null;
  };
}

/** The module and all modules that it imports, directly or through others. */
function reachable(entry: string, modules: Modules): Set<string> {
  const found = new Set([entry]);
  // The loop also reaches the modules that it adds.
  for (const id of found) for (const next of modules.getModuleInfo(id)?.importedIds ?? []) found.add(next);
  return found;
}
