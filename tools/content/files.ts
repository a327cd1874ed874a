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

/** Moves a finished file to its place, over an older one. */
export function replaceFile(draft: string, path: string): void {
  try {
    renameSync(draft, path);
  } catch (error) {
    // Windows does not rename a file over one that another program has open.
    if (process.platform !== 'win32') throw error;
    copyFileSync(draft, path);
    rmSync(draft);
  }
}

/** Writes a file completely or not at all, so that parallel builds and a running page never read half a file. */
export function writeWhole(path: string, data: string | Uint8Array): void {
  mkdirSync(dirname(path), { recursive: true });
  const draft = `${path}.${process.pid}.tmp`;
  writeFileSync(draft, data);
  replaceFile(draft, path);
}

/** Writes a file only if its text has changed. Programs that watch the file do not react to a build without changes. */
export function writeChanged(path: string, text: string): void {
  if (!existsSync(path) || readFileSync(path, 'utf8') !== text) writeWhole(path, text);
}

export function hashFiles(files: string[], more = ''): string {
  const hash = createHash('sha1').update(more);
  for (const file of files) hash.update(file).update(readFileSync(file));
  return hash.digest('hex');
}

/** Whether the file is no source: hidden files, and temporary files and backups of editors. */
export const isHiddenOrBackup = (file: string): boolean => /^[.#]|~$/.test(basename(file));

/** Hash of the given files and of all files in the given folders, without tests. */
export function hashFolders(paths: string[]): string {
  const files = paths.flatMap((path) =>
    statSync(path).isDirectory()
      ? readdirSync(path, { recursive: true })
          .map((file) => join(path, String(file)))
          .filter((file) => !isHiddenOrBackup(file))
          .sort()
      : [path],
  );
  return hashFiles(files.filter((file) => statSync(file).isFile() && !file.endsWith('.test.ts')));
}

/** The files of a folder, without those of its subfolders. Empty if there is no such folder. */
export function filesIn(folder: string): string[] {
  return existsSync(folder)
    ? readdirSync(folder)
        .sort()
        .map((file) => join(folder, file))
        .filter((file) => !isHiddenOrBackup(file) && statSync(file).isFile())
    : [];
}
