import '../../src/engine/testing/node';
import { everyCity } from '../../server/cities/cities';
import { handOver } from '../../server/cities/cityWars';
import { nextDay } from '../../server/core/daily';
import { runningActivities } from '../../server/activities/schedule';
import type { GameServer } from '../../server/core/GameServer';
import { startSeason } from '../../server/core/season';
import { WAR_MAPS_OPEN_AT } from '../../server/core/warCalendar';
import { table } from '../../server/core/tables';
import { weekStart } from '../../server/core/weekly';
import { nextStart } from '../../server/field/warSchedule';
import { addMember, foundLegion } from '../../server/legion/membership';
import { groupsOf } from '../../server/troops/groups';
import { DAY, HOUR, MINUTE, WEEK } from '../../src/core/day';
import { seeded } from '../../src/core/seeded';
import { Job } from '../../src/legion/postRules';
import { onMisfit } from '../../src/proto/write';
import { secondLoginFaults, loginFaults, ruleFaults } from './worldRules';
import { BATTLE, rewardingRequests, checkBoundary, resultOf, type Boundary, ABSENCES } from './boundaries';
import { toJson, RandomBot, type PlannedRequest } from './RandomBot';
import { playerRequests, WAR_REQUEST } from './RequestGenerator';
import { reportServerErrors, moveClock, openWorld, passTime, removeWorlds, restart, unsavedFaults } from './world';

// Players send random requests, while days, weeks and events begin and end, and the server is stopped or killed. Prints
// what is lost, paid twice, never ends or was not saved: npx tsx tests/soak/turns.ts [minutes] [seed]
const [minutes = 5, seed = 1] = process.argv.slice(2).map(Number);
const REQUESTS_PER_ROUND = 400;
const BATTLE_RATE = 0.1;
const SECONDS_BEFORE = 3;
const CITIES = 3;
const LONGEST_STOP = 2 * WEEK;
/** Seconds after which the same activities run again. */
const CALENDAR_PERIOD = 8 * WEEK;
/**
 * Requests that take something away from the player. If they were sent often, he would soon have nothing left to lose.
 */
const DESTRUCTIVE_REQUESTS = /Exit|Dismiss|Kick|GiveUp|Remove|Sell|Decompose|Rebirth|Delete/;

console.log(`Playing over turns of days, weeks and events for ${minutes} min. Faults are printed when they happen.`);
const random = seeded(seed);
const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)];
const reported = new Set<string>();
let currentAction = 'begins';

function reportFault(fault: string): void {
  const kind = fault.split(':')[0].replace(/\d+/g, '#');
  if (reported.has(kind)) return;
  reported.add(kind);
  console.log(`${fault}\n  (seed ${seed}: ${currentAction})`);
}
const reportError = (error: unknown) =>
  reportFault(error instanceof Error ? (error.stack ?? error.message) : String(error));
onMisfit(reportError);
reportServerErrors(reportError);
Object.assign(console, { info() {}, warn() {} });

const world = await openWorld();
const bots = ['Anna', 'Boris', 'Clara', 'David'].map((name) => new RandomBot(name, random));
for (const bot of bots) await bot.makeRich(world.server);
const legion = foundLegion(world.server, bots[0].player(world.server), {
  name: 'Foragers',
  tag: 'FOR',
  flag: '1:1:#ffffff',
});
for (const bot of bots.slice(1, 3)) addMember(world.server, legion, bot.player(world.server), Job.DEPUTY);
// With this level the legion can hold cities and declare wars at once. With an odd seed the world begins with a season
// (a contest of four servers).
legion.level = table('FACTION_LV').size;
for (const city of everyCity(world.server).slice(0, CITIES)) handOver(world.server, city, legion.uid);
if (seed % 2) startSeason(world.server);

const grantedCounts = new Map<string, number>();
const countOf = (name: string) => grantedCounts.get(name) ?? 0;

/**
 * Returns a request that the server would accept, preferably one that was rarely accepted until now. May return null.
 */
function findRareRequest(bot: RandomBot, names = playerRequests()): PlannedRequest | null {
  const { server } = world;
  const [rareName] = [0, 1, 2].map(() => pick(names)).sort((a, b) => countOf(a) - countOf(b));
  const name = random() < BATTLE_RATE ? BATTLE : rareName;
  if ((DESTRUCTIVE_REQUESTS.test(name) || rewardingRequests.has(name)) && random() < 0.95) return null;
  return bot.findRequest(server, name);
}

async function sendRandomRequest(bot: RandomBot, names = playerRequests()): Promise<void> {
  const wish = findRareRequest(bot, names);
  if (!wish) return;
  await sendRequest(bot, wish);
  if (wish.name === BATTLE && random() < 0.8) await sendRequest(bot, resultOf(wish));
}

/** Several players send requests at the same moment. */
async function sendTogether(): Promise<void> {
  const all = bots.map((bot) => ({ bot, wish: findRareRequest(bot) }));
  await Promise.all(all.map(({ bot, wish }) => wish && sendRequest(bot, wish)));
}

async function sendRequest(bot: RandomBot, wish: PlannedRequest): Promise<void> {
  currentAction = `${bot.account} asks ${wish.name} ${toJson(wish.body)}`;
  if ((await bot.send(world.server, wish)).isGranted) grantedCounts.set(wish.name, countOf(wish.name) + 1);
  for (const one of bots) await one.waitForMessages();
  for (const fault of unsavedFaults(world.server)) reportFault(fault);
}

async function play(): Promise<void> {
  for (const bot of bots) {
    const { all } = groupsOf(bot.player(world.server));
    for (let i = Object.keys(all).length; i < 3; i++) {
      const heroStr = [...bot.generator.heroes.slice(5 * i, 5 * i + 5), -1].join(',');
      await sendRequest(bot, {
        name: 'ProtoGroups_GroupsAddGroupReq',
        body: { groupUid: 0, name: `Team ${i}`, heroStr },
      });
    }
  }
  for (let i = 0; i < REQUESTS_PER_ROUND; i++) {
    if (random() < 0.1) await sendTogether();
    else await sendRandomRequest(pick(bots));
    if (random() < 0.1) passTime(world.server, Math.ceil(random() ** 4 * HOUR));
    if (random() < 0.01) await pick(bots).disconnect();
  }
}

/** The next boundaries, such as a new day, with the seconds until then. */
function nextBoundaries(server: GameServer): [name: string, seconds: number][] {
  const { now } = server;
  const events = runningActivities({ server, now }).flatMap(({ plan, start, end }): [string, number][] => [
    [`"${plan.name}" begins`, start - now],
    [`"${plan.name}" ends`, end - now],
  ]);
  const all: [string, number][] = [
    ['a new day begins', nextDay(now) - now],
    ['the evening of the wars', (WAR_MAPS_OPEN_AT - (now % DAY) + DAY) % DAY],
    ['midnight', DAY - (now % DAY)],
    ['a new week begins', weekStart(now) + WEEK - now],
    ...events,
  ];
  return all.filter(([, seconds]) => seconds > MINUTE && seconds < LONGEST_STOP);
}

/** Plays on the next evening on which a map of the throne wars opens. */
async function playWarEvening(): Promise<void> {
  const { server } = world;
  passTime(server, nextStart(server) - server.now);
  const names = playerRequests().filter((name) => WAR_REQUEST.test(name) && !name.includes('Info'));
  for (let i = 0; i < REQUESTS_PER_ROUND / 4; i++) {
    await sendRandomRequest(pick(bots), names);
    passTime(server, Math.ceil(random() * MINUTE));
  }
}

async function logInAgain(bot: RandomBot): Promise<void> {
  currentAction = `${bot.account} comes back`;
  for await (const fault of loginFaults(world.server, bot, bots)) reportFault(fault);
}

/** The player stays away until the same activities run again. The other players log in each week. */
async function missAllActivities(bot: RandomBot): Promise<void> {
  const { server } = world;
  const others = bots.filter((one) => one !== bot);
  await bot.disconnect();
  for (let passed = 0; passed < CALENDAR_PERIOD; passed += WEEK) {
    for (const one of others) await one.disconnect();
    passTime(server, WEEK);
    for (const one of others) {
      await logInAgain(one);
      one.countDeeds(server);
    }
    for (let i = 0; i < REQUESTS_PER_ROUND / 40; i++) await sendRandomRequest(pick(others));
  }
  await logInAgain(bot);
}

const end = process.uptime() + minutes * 60;
let count = 0;
while (process.uptime() < end) {
  await play();
  const { server } = world;
  passTime(server, random() * WEEK);
  await missAllActivities(pick(bots));
  for await (const fault of secondLoginFaults(server, pick(bots))) reportFault(fault);
  await playWarEvening();
  const [name, seconds] = pick([...nextBoundaries(server).slice(0, 3), pick(nextBoundaries(server))]);
  passTime(server, seconds - SECONDS_BEFORE);
  for (const bot of bots) {
    bot.countDeeds(server);
    await bot.connect(server);
  }
  for (let i = 0; i < REQUESTS_PER_ROUND / 4; i++) await sendRandomRequest(pick(bots));
  const absence = pick(ABSENCES);
  const turn: Boundary = {
    name,
    seconds: absence !== 'online' && random() < 0.3 ? pick([LONGEST_STOP, CALENDAR_PERIOD]) : SECONDS_BEFORE + 2,
    absence,
  };
  const bot = pick(bots);
  currentAction = `turn ${++count}: ${name}, ${bot.account} is ${absence} for ${turn.seconds} s`;
  if (process.env.VERBOSE) console.log(currentAction, grantedCounts.size);
  for (const fault of ruleFaults(server, bots)) reportFault(fault);
  for await (const fault of checkBoundary(world, bot, turn)) reportFault(fault);
  if (absence !== 'online') for (const one of bots) await one.disconnect();
  if (absence === 'restarted' || absence === 'killed') await restart(world, turn.seconds, absence === 'killed');
  else moveClock(turn.seconds);
  passTime(world.server);
  for (const one of bots) await one.connect(world.server);
  passTime(world.server);
  for (const fault of ruleFaults(world.server, bots)) reportFault(fault);
}
console.log(`${count} turns, ${grantedCounts.size} kinds of requests granted, ${reported.size} faults`);
if (process.env.VERBOSE) console.log('never granted:', ...playerRequests().filter((name) => !grantedCounts.has(name)));
removeWorlds();
process.exit(reported.size ? 1 : 0);
