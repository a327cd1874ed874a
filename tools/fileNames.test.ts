/*
 * Lists the names under the top folders with their subfolders, then pairs up paths that are equal
 * once lowercased.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';

const FOLDERS = ['build', 'content', 'docs', 'host', 'server', 'src', 'tests', 'tools'];

it('no two file names differ only by capital letters, since macOS and Windows would keep only one of the files', () => {
  const files = FOLDERS.flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((file) => join(folder, file)),
  );
  const byName = new Map<string, string>();
  const alike = files.flatMap((file) => {
    // Looking up before storing keeps a path from matching itself; a third alike is paired with
    // the second.
    const other = byName.get(file.toLowerCase());
    byName.set(file.toLowerCase(), file);
    return other ? [[other, file]] : [];
  });
  expect(alike).toEqual([]);
});
