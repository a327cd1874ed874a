import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { LISTS_ALL_FILES } from '../../src/engine/PublishedFiles';
import { writeChanged } from './files';

/**
 * Writes the list from which the page takes the address of each file. The address changes with the file, so that
 * browsers do not show an outdated copy.
 */
export function writeVersions(out: string): void {
  // The entry tells the page that a file without an address does not exist.
  const versions: Record<string, string> = { [LISTS_ALL_FILES]: '' };
  for (const entry of readdirSync(out, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile() || /\.(tmp|hash)$/.test(entry.name) || entry.name === 'version.json') continue;
    const path = join(entry.parentPath, entry.name);
    const stat = statSync(path, { throwIfNoEntry: false });
    // Another build may have replaced the file in the meantime.
    if (!stat) continue;
    const name = path.slice(out.length + 1).replaceAll('\\', '/');
    versions[name] = `${name}?v=${stat.size.toString(36)}${Math.floor(stat.mtimeMs).toString(36)}`;
  }
  // Always in the same order, so that the list changes only together with the files.
  const sortedNames = Object.keys(versions).sort();
  writeChanged(join(out, 'version.json'), JSON.stringify(versions, sortedNames));
}
