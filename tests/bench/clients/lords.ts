import { createHash } from 'node:crypto';
import { DAY } from '../../../src/core/day';
import '../../../src/engine/testing/node';
import { POWER_RANKING } from '../../../server/core/Standings';
import { runHabits } from '../../../server/lords/lords';
import { endCompiler, startServer } from '../../../server/main';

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
async function month(lords: number): Promise<{ seconds: number; end: string }> {
  let now = Date.UTC(2030, 0, 1);
  Date.now = () => now;
  const server = await startServer({ lords });
  runHabits(server);
  server.save();
  const start = process.cpuUsage();
  for (let day = 0; day < 30; day++) {
    now += DAY * 1000;
    runHabits(server);
    server.save();
  }
  const seconds = processorTime(start);
  const world = JSON.stringify([server.standings.top(POWER_RANKING, lords), server.world.slices]);
  return { seconds, end: createHash('sha256').update(world).digest('hex') };
}

/** Percent of one core that a server takes while nobody is there. */
async function idle(lords: number): Promise<number> {
  const server = await startServer({ lords });
  runHabits(server);
  server.save();
  endCompiler();
  await sleep(SETTLED);
  const before = process.cpuUsage();
  await sleep(IDLE_SECONDS);
  return (100 * processorTime(before)) / IDLE_SECONDS;
}

const [what, lords] = process.argv.slice(2);
process.stdout.write(JSON.stringify(await (what === 'month' ? month : idle)(Number(lords))), () => process.exit());
