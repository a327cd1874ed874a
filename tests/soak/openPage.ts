import '../../src/engine/testing/node';
import { readdirSync } from 'node:fs';
import { UiObject } from '../../src/engine/ui/UiObject';
import { startClient } from './client';

// Opens the page for nights.ts, in a separate process, so that all data of the page is gone when it is closed.
const [port, from] = process.argv.slice(2).map(Number);
const DATA_FILES = /(Logic|Data)\.ts$/;

Object.assign(console, { log() {}, info() {}, debug() {}, warn() {}, error() {} });
let time = from;
const client = await startClient({ port, now: time, clockOffset: 0 }, 'Anna');

await client.enter();

/** All numbers and texts that the classes of the features hold, by path. */
async function readData(): Promise<Record<string, string>> {
  const data: Record<string, string> = {};
  const seen = new Set<unknown>();
  const visit = (value: unknown, path: string): void => {
    if (value === undefined || seen.has(value) || value instanceof UiObject) return;
    if (value === null || !['object', 'function'].includes(typeof value)) {
      data[path] = String(value);
      return;
    }
    seen.add(value);
    const entries = value instanceof Map ? value : Object.entries(value);
    for (const [key, one] of entries) if (typeof one !== 'function') visit(one, `${path}.${key}`);
  };
  for (const file of (readdirSync('src', { recursive: true }) as string[]).sort())
    if (DATA_FILES.test(file) && !file.startsWith('battle/'))
      for (const [name, value] of Object.entries(await import(`../../src/${file}`))) visit(value, name);
  return data;
}

process.on('message', async (until: number) => {
  if (!until) return void process.send!(await readData());
  await client.wait(1000 * (until - time));
  time = until;
  process.send!('there');
});
process.send!('open');
