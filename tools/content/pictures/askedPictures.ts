import { existsSync, readFileSync, writeFileSync } from 'node:fs';

const FILE = 'content/art/asked.txt';

/** Pictures that no table names: the browser tests note what the game asks for, so that a published game has them too. */
export function askedPictures(): string[] {
  return existsSync(FILE) ? readFileSync(FILE, 'utf8').split('\n').filter(Boolean) : [];
}

export function noteAskedPicture(path: string): void {
  const all = new Set(askedPictures());
  if (all.has(path)) return;
  writeFileSync(FILE, `${[...all.add(path)].sort().join('\n')}\n`);
}
