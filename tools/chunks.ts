import { resolve } from 'node:path';

interface Modules {
  getModuleInfo(id: string): { importedIds: readonly string[] } | null;
}

const inHere = (file: string) => resolve(import.meta.dirname, '..', file);
/** Waits for the rest, so it stands alone. */
const START = inHere('src/app/start.ts');

/** All that the game needs to start goes into one file; what panels bring with them stays in files of its own. */
export function startChunk(): (id: string, modules: Modules) => string | null {
  let needed: Set<string> | null = null;
  return (id, modules) => {
    needed ??= reachable([START, inHere('src/app/Main.ts')], modules);
    return needed.has(id) && id !== START ? 'game' : null;
  };
}

function reachable(from: string[], modules: Modules): Set<string> {
  const found = new Set(from);
  for (const id of found) for (const next of modules.getModuleInfo(id)?.importedIds ?? []) found.add(next);
  return found;
}
