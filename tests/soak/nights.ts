import '../../src/engine/testing/node';
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import { foundLegion } from '../../server/legion/legions';
import { DAY, GAME_DAY_START, HOUR, MINUTE } from '../../src/core/day';
import { seeded } from '../../src/core/seeded';
import { Lord } from './Lord';
import { hearFailures, openWorld, pass, removeWorlds } from './world';

// Tells what a page that was open as the day turned knows otherwise than one that is opened afterwards: npx tsx tests/soak/nights.ts
// [nights] [first day]. What differs at any hour is left out; what windows ask for themselves, and what others do meanwhile, is not.
// Needs the content: npm run content
const [nights = 7, first = 1] = process.argv.slice(2).map(Number);
const PAGE = fileURLToPath(new URL('openPage.ts', import.meta.url));

const { log } = console;
Object.assign(console, { info() {}, warn() {} });
hearFailures(log);
const { server } = await openWorld();
const lord = new Lord('Anna', seeded(1));
await lord.raise(server);
foundLegion(server, lord.player(server), { name: 'Foragers', tag: 'FOR', flag: '1:1:#ffffff' });
await lord.leave();

/** What a page knows that is opened now and closed after so many seconds. */
async function look(seconds: number): Promise<Record<string, string>> {
  const page = fork(PAGE, [server.port, server.now].map(String), { execArgv: ['--import', 'tsx'] });
  await once(page, 'message');
  for (let left = seconds; left > 0; left--) {
    pass(server);
    page.send(server.now);
    await once(page, 'message');
  }
  page.send(0);
  const [known] = await once(page, 'message');
  page.kill();
  await lord.leave();
  return known;
}

async function compare(time: number): Promise<Map<string, string>> {
  while (server.now < time - MINUTE) pass(server, Math.min(HOUR, time - MINUTE - server.now));
  const stayed = await look(2 * MINUTE);
  const fresh = await look(MINUTE);
  const keys = Object.keys({ ...stayed, ...fresh }).filter((key) => stayed[key] !== fresh[key]);
  return new Map(keys.map((key) => [key.replace(/\d+/g, '#'), `${key}: ${stayed[key]}, not ${fresh[key]}`]));
}

const midnight = Math.floor(server.now / DAY) * DAY;
const usual = await compare(midnight + DAY / 2);
for (let night = first; night < first + nights; night++) {
  const differences = await compare(midnight + night * DAY + GAME_DAY_START);
  log(new Date(server.now * 1000).toDateString());
  const told = new Set<string>();
  for (const [kind, difference] of differences) {
    const part = kind.split('.', 3).join();
    if (!usual.has(kind) && !told.has(part)) log(`  ${difference.slice(0, 150)}`);
    told.add(part);
    usual.set(kind, difference);
  }
}
removeWorlds();
process.exit();
