import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { dataFolder } from '../server/testing/dataFolder';
import { Changes } from './Changes';

it('hears of files in folders that git has replaced', async () => {
  const folder = dataFolder();
  const inner = join(folder, 'inner');
  const file = join(inner, 'table.json');
  const write = (text: string) => {
    mkdirSync(inner, { recursive: true });
    writeFileSync(file, text);
  };
  write('one');
  const heard = vi.fn();
  const changes = new Changes([folder], heard);
  readFileSync(file);
  writeFileSync(join(inner, '.table.json.swp'), 'open in an editor');
  expect(changes.look()).toEqual([]);
  for (const text of ['another', 'a third']) {
    rmSync(inner, { recursive: true });
    write(text);
    await expect.poll(() => heard).toHaveBeenCalled();
    expect(changes.look()).toEqual([file.replaceAll('\\', '/')]);
    heard.mockClear();
    write(`${text} one`);
    await expect.poll(() => heard).toHaveBeenCalled();
    expect(changes.look()).toHaveLength(1);
    heard.mockClear();
  }
});
