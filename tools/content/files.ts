import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

/** Whole or not at all, so that several builds and a running page never meet half a file. */
export function writeWhole(path: string, data: string | Uint8Array): void {
  mkdirSync(dirname(path), { recursive: true });
  const draft = `${path}.${process.pid}.tmp`;
  writeFileSync(draft, data);
  renameSync(draft, path);
}

export function hashFiles(files: string[], more = ''): string {
  const hash = createHash('sha1').update(more);
  for (const file of files) hash.update(file).update(readFileSync(file));
  return hash.digest('hex');
}
