import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { isHiddenOrBackup } from './files';

/** Each folder in here is the source of one UI package: a set of screens and pictures that the game loads together. */
export const FOLDER = 'content/ui';

export function packageNames(): string[] {
  return readdirSync(FOLDER, { withFileTypes: true })
    .filter((entry) => entry.isDirectory())
    .map((entry) => entry.name)
    .sort();
}

/**
 * The source files of a UI package. `<package like="Other">` makes a package a copy of another one, so the files of the
 * other one belong to it too.
 */
export function packageFiles(name: string): string[] {
  const folder = join(FOLDER, name);
  const files = readdirSync(folder)
    .filter((file) => !isHiddenOrBackup(file))
    .sort()
    .map((file) => join(folder, file));
  const header = join(folder, 'package.xml');
  if (!files.includes(header)) return files;
  const [, model] = /<package[^>]* like="(\w+)"/.exec(readFileSync(header, 'utf8')) ?? [];
  return model ? [...files, ...packageFiles(model).filter((path) => !path.endsWith('package.xml'))] : files;
}
