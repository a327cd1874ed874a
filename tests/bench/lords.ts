import { DAY } from '../../src/core/day';
import { live } from '../../server/lords/lords';
import { endCompiler, startServer } from '../../server/main';
import { POWER } from '../../server/core/Standings';

const LORDS = 2000;
const IDLE_SECONDS = 10;
/** Until the first legions are founded and the engine has compiled what runs often. */
const SETTLED = 10;
const sleep = (seconds: number) => new Promise((resolve) => setTimeout(resolve, seconds * 1000));

/** Seconds of processor time, which other programs lengthen less than they do the clock's. */
function processorTime(since?: NodeJS.CpuUsage): number {
  const { user, system } = process.cpuUsage(since);
  return (user + system) / 1e6;
}

/** Thirty days, each lived to its end; answers how much processor time they took, and what the world is like then. */
async function month(): Promise<{ seconds: number; end: string }> {
  const clock = Date.now;
  let now = Date.UTC(2030, 0, 1);
  Date.now = () => now;
  const server = await startServer({ lords: LORDS });
  try {
    live(server);
    server.save();
    const start = process.cpuUsage();
    for (let day = 0; day < 30; day++) {
      now += DAY * 1000;
      live(server);
      server.save();
    }
    const seconds = processorTime(start);
    return { seconds, end: JSON.stringify([server.standings.top(POWER, LORDS), server.world.slices]) };
  } finally {
    Date.now = clock;
    await server.close();
  }
}

/** Percent of one core that a server takes while nobody is there. */
async function idle(lords: number): Promise<number> {
  const server = await startServer({ lords });
  try {
    live(server);
    server.save();
    endCompiler();
    await sleep(SETTLED);
    const before = process.cpuUsage();
    await sleep(IDLE_SECONDS);
    return (100 * processorTime(before)) / IDLE_SECONDS;
  } finally {
    await server.close();
  }
}

/** How they fare beside players: `npm run bench sessions`, with and without LORDS=0. */
export async function* run(): AsyncGenerator<string> {
  const first = await month();
  yield `${LORDS} lords live a month in ${first.seconds.toFixed(1)} s`;
  const second = await month();
  yield `and again in ${second.seconds.toFixed(1)} s, with ${first.end === second.end ? 'equal' : 'DIFFERENT'} ends`;
  yield `nobody there: ${(await idle(LORDS)).toFixed(2)} % of a core`;
  yield `without lords: ${(await idle(0)).toFixed(2)} %`;
}
