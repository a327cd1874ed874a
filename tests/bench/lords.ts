import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

const LORDS = 2000;

/** Each in a process of its own, which counts its own processor time: so all can run at once. */
async function lived<T>(what: 'month' | 'idle', lords: number): Promise<T> {
  const file = 'tests/bench/clients/lords.ts';
  const { stdout } = await promisify(execFile)(process.execPath, ['--import', 'tsx', file, what, String(lords)]);
  return JSON.parse(stdout) as T;
}

/** How they fare beside players: `npm run bench sessions`, with and without LORDS=0. */
export async function run(): Promise<string[]> {
  const month = () => lived<{ seconds: number; end: string }>('month', LORDS);
  const idle = (lords: number) => lived<number>('idle', lords);
  const [first, second, alone, empty] = await Promise.all([month(), month(), idle(LORDS), idle(0)]);
  return [
    `${LORDS} lords live a month in ${first.seconds.toFixed(1)} s`,
    `and again in ${second.seconds.toFixed(1)} s, with ${first.end === second.end ? 'equal' : 'DIFFERENT'} ends`,
    `nobody there: ${alone.toFixed(2)} % of a core`,
    `without lords: ${empty.toFixed(2)} %`,
  ];
}
