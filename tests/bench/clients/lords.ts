import { createHash } from 'node:crypto';
import { DAY } from '../../../src/core/day';
import '../../../src/engine/testing/node';
import { POWER_RANKING } from '../../../server/core/Standings';
import { runHabits } from '../../../server/lords/lords';
import { endCompiler, startServer } from '../../../server/main';

const IDLE_SECONDS = 10;
/**
 * Seconds before the measurement, in which computer players create their first legions and frequent code is compiled.
 */
const WARM_UP_SECONDS = 10;
const sleep = (seconds: number) => new Promise((resolve) => setTimeout(resolve, seconds * 1000));

/** Used processor time in seconds. Other programs affect it less than the real time. */
function processorTime(since?: NodeJS.CpuUsage): number {
  const { user, system } = process.cpuUsage(since);
  return (user + system) / 1e6;
}

/**
 * Simulates thirty days of a world with `count` computer players. Returns the used processor time and a hash of the
 * world at the end.
 */
async function simulateMonth(count: number): Promise<{ seconds: number; end: string }> {
  let now = Date.UTC(2030, 0, 1);
  Date.now = () => now;
  const server = await startServer({ lords: count });
  runHabits(server);
  server.save();
  const start = process.cpuUsage();
  for (let day = 0; day < 30; day++) {
    now += DAY * 1000;
    runHabits(server);
    server.save();
  }
  const seconds = processorTime(start);
  const world = JSON.stringify([server.standings.top(POWER_RANKING, count), server.world.slices]);
  return { seconds, end: createHash('sha256').update(world).digest('hex') };
}

/** Percent of one processor core that the server uses without players online. */
async function measureIdle(lords: number): Promise<number> {
  const server = await startServer({ lords });
  runHabits(server);
  server.save();
  endCompiler();
  await sleep(WARM_UP_SECONDS);
  const before = process.cpuUsage();
  await sleep(IDLE_SECONDS);
  return (100 * processorTime(before)) / IDLE_SECONDS;
}

const [what, lords] = process.argv.slice(2);
process.stdout.write(JSON.stringify(await (what === 'month' ? simulateMonth : measureIdle)(Number(lords))), () =>
  process.exit(),
);
