/*
 * Checks `Changes` with real files and watchers: each round waits for `onChange`, then compares
 * what `takeChanges` returns.
 */
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { dataFolder } from '../server/testing/dataFolder';
import { Changes } from './Changes';

it('reports changed files also in folders that git has replaced', async () => {
  const folder = dataFolder();
  const inner = join(folder, 'inner');
  const file = join(inner, 'table.json');
  const write = (text: string) => {
    mkdirSync(inner, { recursive: true });
    writeFileSync(file, text);
  };
  write('one');
  const onChange = vi.fn();
  const changes = new Changes([folder], onChange);
  readFileSync(file);
  writeFileSync(join(inner, '.table.json.swp'), 'open in an editor');
  expect(changes.takeChanges()).toEqual([]);
  // Sizes go 3, 7, 11, 7, 11 bytes, so each write alters the stamp even if the modification time
  // stays equal.
  for (const text of ['another', 'a third']) {
    rmSync(inner, { recursive: true });
    write(text);
    await expect.poll(() => onChange).toHaveBeenCalled();
    expect(changes.takeChanges()).toEqual([file.replaceAll('\\', '/')]);
    onChange.mockClear();
    // Noticed on Linux only because the previous `takeChanges` restarted the watchers, which now
    // include the recreated `inner`.
    write(`${text} one`);
    await expect.poll(() => onChange).toHaveBeenCalled();
    expect(changes.takeChanges()).toHaveLength(1);
    onChange.mockClear();
  }
});
