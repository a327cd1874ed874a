import { createHash } from 'node:crypto';
import { copyFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { LISTS_ALL_FILES } from '../src/engine/PublishedFiles';
import { filesIn } from './exchange';

/** Folder of the screens. Scripts find the parts of a screen by name, so both must be of the same version. */
const SCREENS = 'res/fg/';

const isScreen = (file: string): boolean => file.startsWith(SCREENS);

/** The address under which pages request a file: "res/a.png?Xy3_9a", or "res/fg/Shop.Xy3_9a.fui" for a screen. */
function addressForPages(file: string, path: string): string {
  const hash = createHash('sha1').update(readFileSync(path)).digest('base64url').slice(0, 6);
  return isScreen(file) ? file.replace(/\.\w+$/, `.${hash}$&`) : `${file}?${hash}`;
}

/**
 * Copies the content, and lists in version.json under which address pages request each file. The address contains a hash
 * of the file, so that browsers load a changed file again. Apps request the files by their plain names.
 */
export function copyContent(from: string, out: string): Record<string, string> {
  // The entry tells pages that a file without an address does not exist.
  const addresses: Record<string, string> = { [LISTS_ALL_FILES]: '' };
  const contentFiles = filesIn(from).filter((file) => file !== 'version.json' && !/\.(tmp|hash)$/.test(file));
  for (const file of contentFiles) {
    const path = join(from, file);
    addresses[file] = addressForPages(file, path);
    mkdirSync(join(out, dirname(file)), { recursive: true });
    copyFileSync(path, join(out, file));
    // Updates keep this second copy for a week, so that a page that stays open still gets the screens that fit its scripts.
    if (isScreen(file)) copyFileSync(path, join(out, addresses[file]));
  }
  writeFileSync(join(out, 'version.json'), JSON.stringify(addresses));
  return addresses;
}
