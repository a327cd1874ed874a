import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

const COMPUTER_PLAYERS = 2000;

/**
 * Runs a simulation in a separate process, which measures its own processor time. So several simulations can run at the
 * same time.
 */
async function simulate<T>(what: 'month' | 'idle', lords: number): Promise<T> {
  const file = 'tests/bench/clients/lords.ts';
  const { stdout } = await promisify(execFile)(process.execPath, ['--import', 'tsx', file, what, String(lords)]);
  return JSON.parse(stdout) as T;
}

/**
 * Processor time of the computer players. `npm run bench sessions`, with and without LORDS=0, shows how they affect
 * players.
 */
export async function run(): Promise<string[]> {
  const month = () => simulate<{ seconds: number; end: string }>('month', COMPUTER_PLAYERS);
  const idle = (lords: number) => simulate<number>('idle', lords);
  const [first, second, alone, empty] = await Promise.all([month(), month(), idle(COMPUTER_PLAYERS), idle(0)]);
  return [
    `${COMPUTER_PLAYERS} computer players live a month in ${first.seconds.toFixed(1)} s`,
    `and again in ${second.seconds.toFixed(1)} s, with ${first.end === second.end ? 'equal' : 'DIFFERENT'} ends`,
    `no player online: ${alone.toFixed(2)} % of a core`,
    `without computer players: ${empty.toFixed(2)} %`,
  ];
}
