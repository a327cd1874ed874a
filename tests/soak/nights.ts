import '../../src/engine/testing/node';
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import { foundLegion } from '../../server/legion/membership';
import { DAY, GAME_DAY_START, HOUR, MINUTE } from '../../src/core/day';
import { seeded } from '../../src/core/seeded';
import { RandomBot } from './RandomBot';
import { reportServerErrors, openWorld, passTime, removeWorlds } from './world';

// Prints which data of a page left open overnight differ from those of a new page: npx tsx tests/soak/nights.ts
// [nights] [first day]. Differences that also appear at other hours are left out. Open windows and other players are not tested.
// Needs the content: npm run content
const [nights = 7, first = 1] = process.argv.slice(2).map(Number);
const PAGE_SCRIPT = fileURLToPath(new URL('openPage.ts', import.meta.url));

const { log } = console;
Object.assign(console, { info() {}, warn() {} });
log(`Comparing a page left open overnight with a new one, ${nights} times. Each time takes about 15 seconds.`);
reportServerErrors(log);
const { server } = await openWorld();
const player = new RandomBot('Anna', seeded(1));
await player.makeRich(server);
foundLegion(server, player.player(server), { name: 'Foragers', tag: 'FOR', flag: '1:1:#ffffff' });
await player.disconnect();

/** The data of a page that is opened now and closed after `seconds`. */
async function readPage(seconds: number): Promise<Record<string, string>> {
  const page = fork(PAGE_SCRIPT, [server.port, server.now].map(String), { execArgv: ['--import', 'tsx'] });
  await once(page, 'message');
  for (let secondsLeft = seconds; secondsLeft > 0; secondsLeft--) {
    passTime(server);
    page.send(server.now);
    await once(page, 'message');
  }
  page.send(0);
  const [pageData] = await once(page, 'message');
  page.kill();
  await player.disconnect();
  return pageData;
}

async function compare(time: number): Promise<Map<string, string>> {
  while (server.now < time - MINUTE) passTime(server, Math.min(HOUR, time - MINUTE - server.now));
  const oldPage = await readPage(2 * MINUTE);
  const newPage = await readPage(MINUTE);
  const keys = Object.keys({ ...oldPage, ...newPage }).filter((key) => oldPage[key] !== newPage[key]);
  return new Map(keys.map((key) => [key.replace(/\d+/g, '#'), `${key}: ${oldPage[key]}, not ${newPage[key]}`]));
}

const midnight = Math.floor(server.now / DAY) * DAY;
const knownDifferences = await compare(midnight + DAY / 2);
for (let night = first; night < first + nights; night++) {
  const differences = await compare(midnight + night * DAY + GAME_DAY_START);
  log(new Date(server.now * 1000).toDateString());
  const printed = new Set<string>();
  for (const [kind, difference] of differences) {
    const part = kind.split('.', 3).join();
    if (!knownDifferences.has(kind) && !printed.has(part)) log(`  ${difference.slice(0, 150)}`);
    printed.add(part);
    knownDifferences.set(kind, difference);
  }
}
removeWorlds();
process.exit();
