import { createHash } from 'node:crypto';
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { basename, dirname, join } from 'node:path';

/** Moves a finished file to its place. */
export function replaceFile(draft: string, path: string): void {
  try {
    renameSync(draft, path);
  } catch (error) {
    // Windows refuses it while somebody reads the file there.
    if (process.platform !== 'win32') throw error;
    copyFileSync(draft, path);
    rmSync(draft);
  }
}

/** Whole or not at all, so that several builds and a running page never meet half a file. */
export function writeWhole(path: string, data: string | Uint8Array): void {
  mkdirSync(dirname(path), { recursive: true });
  const draft = `${path}.${process.pid}.tmp`;
  writeFileSync(draft, data);
  replaceFile(draft, path);
}

/** Whoever watches a file has nothing to do when it says the same as before. */
export function writeChanged(path: string, text: string): void {
  if (!existsSync(path) || readFileSync(path, 'utf8') !== text) writeWhole(path, text);
}

export function hashFiles(files: string[], more = ''): string {
  const hash = createHash('sha1').update(more);
  for (const file of files) hash.update(file).update(readFileSync(file));
  return hash.digest('hex');
}

/** What editors and systems keep beside a file while somebody looks at it. */
export const isBeside = (file: string): boolean => /^[.#]|~$/.test(basename(file));

/** Of all files below the folders, and of files among them; tests left out. */
export function hashFolders(paths: string[]): string {
  const files = paths.flatMap((path) =>
    statSync(path).isDirectory()
      ? readdirSync(path, { recursive: true })
          .map((file) => join(path, String(file)))
          .filter((file) => !isBeside(file))
          .sort()
      : [path],
  );
  return hashFiles(files.filter((file) => statSync(file).isFile() && !file.endsWith('.test.ts')));
}
