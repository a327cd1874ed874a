import '../../src/engine/testing/node';
import { everyCity, handOver } from '../../server/cities/cities';
import { nextDay } from '../../server/core/daily';
import { runningActivities } from '../../server/activities/schedule';
import type { GameServer } from '../../server/core/GameServer';
import { WAR_MAPS_OPEN_AT, startSeason } from '../../server/core/season';
import { table } from '../../server/core/tables';
import { weekStart } from '../../server/core/weekly';
import { nextStart } from '../../server/field/war';
import { addMember, foundLegion } from '../../server/legion/legions';
import { groupsOf } from '../../server/troops/groups';
import { DAY, HOUR, MINUTE, WEEK } from '../../src/core/day';
import { seeded } from '../../src/core/seeded';
import { Job } from '../../src/legion/rules';
import { onMisfit } from '../../src/proto/write';
import { againFaults, comingFaults, faultsOf } from './book';
import { BATTLE, bringing, checkTurn, endOf, type Turn, WAYS } from './fates';
import { inWords, Lord, type Wish } from './Lord';
import { requests, WAR } from './Wishes';
import { hearFailures, jump, openWorld, pass, removeWorlds, restart, unsavedFaults } from './world';

// Lords do whatever the server grants, while days, weeks and events turn and the server rests or is killed. A book tells what is
// lost, paid twice or left without an end, and the database what was not saved: npx tsx tests/soak/turns.ts [minutes] [seed]
const [minutes = 5, seed = 1] = process.argv.slice(2).map(Number);
const STEPS = 400;
const FIGHTS = 0.1;
const BEFORE = 3;
const CITIES = 3;
const REST = 2 * WEEK;
/** After so long the same events go on again. */
const CALENDAR = 8 * WEEK;
/** These, and what only brings something, are asked seldom: or nobody would have anything to lose. */
const ENDS = /Exit|Dismiss|Kick|GiveUp|Remove|Sell|Decompose|Rebirth|Delete/;

console.log(`Playing over turns of days, weeks and events for ${minutes} min. Faults are printed when they happen.`);
const random = seeded(seed);
const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)];
const told = new Set<string>();
let doing = 'begins';

function tell(fault: string): void {
  const kind = fault.split(':')[0].replace(/\d+/g, '#');
  if (told.has(kind)) return;
  told.add(kind);
  console.log(`${fault}\n  (seed ${seed}: ${doing})`);
}
const report = (error: unknown) => tell(error instanceof Error ? (error.stack ?? error.message) : String(error));
onMisfit(report);
hearFailures(report);
Object.assign(console, { info() {}, warn() {} });

const world = await openWorld();
const lords = ['Anna', 'Boris', 'Clara', 'David'].map((name) => new Lord(name, random));
for (const lord of lords) await lord.raise(world.server);
const legion = foundLegion(world.server, lords[0].player(world.server), {
  name: 'Foragers',
  tag: 'FOR',
  flag: '1:1:#ffffff',
});
for (const lord of lords.slice(1, 3)) addMember(world.server, legion, lord.player(world.server), Job.DEPUTY);
// It can hold cities and declare wars at once, and every other world begins with a season.
legion.level = table('FACTION_LV').size;
for (const city of everyCity(world.server).slice(0, CITIES)) handOver(world.server, city, legion.uid);
if (seed % 2) startSeason(world.server);

const granted = new Map<string, number>();
const countOf = (name: string) => granted.get(name) ?? 0;

/** Something that he has seldom done, as far as the server would grant it. */
function wishOf(lord: Lord, names = requests()): Wish | null {
  const { server } = world;
  const [seldom] = [0, 1, 2].map(() => pick(names)).sort((a, b) => countOf(a) - countOf(b));
  const name = random() < FIGHTS ? BATTLE : seldom;
  if ((ENDS.test(name) || bringing.has(name)) && random() < 0.95) return null;
  return lord.wish(server, name);
}

async function act(lord: Lord, names = requests()): Promise<void> {
  const wish = wishOf(lord, names);
  if (!wish) return;
  await ask(lord, wish);
  if (wish.name === BATTLE && random() < 0.8) await ask(lord, endOf(wish));
}

/** In the same moment. */
async function actTogether(): Promise<void> {
  const all = lords.map((lord) => ({ lord, wish: wishOf(lord) }));
  await Promise.all(all.map(({ lord, wish }) => wish && ask(lord, wish)));
}

async function ask(lord: Lord, wish: Wish): Promise<void> {
  doing = `${lord.account} asks ${wish.name} ${inWords(wish.body)}`;
  if ((await lord.ask(world.server, wish)).isGranted) granted.set(wish.name, countOf(wish.name) + 1);
  for (const one of lords) await one.listen();
  for (const fault of unsavedFaults(world.server)) tell(fault);
}

async function play(): Promise<void> {
  for (const lord of lords) {
    const { all } = groupsOf(lord.player(world.server));
    for (let i = Object.keys(all).length; i < 3; i++) {
      const heroStr = [...lord.wishes.heroes.slice(5 * i, 5 * i + 5), -1].join(',');
      await ask(lord, { name: 'ProtoGroups_GroupsAddGroupReq', body: { groupUid: 0, name: `Team ${i}`, heroStr } });
    }
  }
  for (let i = 0; i < STEPS; i++) {
    if (random() < 0.1) await actTogether();
    else await act(pick(lords));
    if (random() < 0.1) pass(world.server, Math.ceil(random() ** 4 * HOUR));
    if (random() < 0.01) await pick(lords).leave();
  }
}

/** Seconds until something turns. */
function turnsAhead(server: GameServer): [name: string, seconds: number][] {
  const { now } = server;
  const events = runningActivities({ server, now }).flatMap(({ plan, start, end }): [string, number][] => [
    [`"${plan.name}" begins`, start - now],
    [`"${plan.name}" ends`, end - now],
  ]);
  const all: [string, number][] = [
    ['the day turns', nextDay(now) - now],
    ['the evening of the wars', (WAR_MAPS_OPEN_AT - (now % DAY) + DAY) % DAY],
    ['midnight', DAY - (now % DAY)],
    ['the week turns', weekStart(now) + WEEK - now],
    ...events,
  ];
  return all.filter(([, seconds]) => seconds > MINUTE && seconds < REST);
}

/** The evening on which a map of the wars opens. */
async function playWar(): Promise<void> {
  const { server } = world;
  pass(server, nextStart(server) - server.now);
  const names = requests().filter((name) => WAR.test(name) && !name.includes('Info'));
  for (let i = 0; i < STEPS / 4; i++) {
    await act(pick(lords), names);
    pass(server, Math.ceil(random() * MINUTE));
  }
}

async function comeBack(lord: Lord): Promise<void> {
  doing = `${lord.account} comes back`;
  for await (const fault of comingFaults(world.server, lord, lords)) tell(fault);
}

/** He stays away until the same events go on again, while others play, who come each week. */
async function missCalendar(lord: Lord): Promise<void> {
  const { server } = world;
  const others = lords.filter((one) => one !== lord);
  await lord.leave();
  for (let passed = 0; passed < CALENDAR; passed += WEEK) {
    for (const one of others) await one.leave();
    pass(server, WEEK);
    for (const one of others) {
      await comeBack(one);
      one.work(server);
    }
    for (let i = 0; i < STEPS / 40; i++) await act(pick(others));
  }
  await comeBack(lord);
}

const end = process.uptime() + minutes * 60;
let count = 0;
while (process.uptime() < end) {
  await play();
  const { server } = world;
  pass(server, random() * WEEK);
  await missCalendar(pick(lords));
  for await (const fault of againFaults(server, pick(lords))) tell(fault);
  await playWar();
  const [name, seconds] = pick([...turnsAhead(server).slice(0, 3), pick(turnsAhead(server))]);
  pass(server, seconds - BEFORE);
  for (const lord of lords) {
    lord.work(server);
    await lord.come(server);
  }
  for (let i = 0; i < STEPS / 4; i++) await act(pick(lords));
  const way = pick(WAYS);
  const turn: Turn = { name, seconds: way !== 'there' && random() < 0.3 ? pick([REST, CALENDAR]) : BEFORE + 2, way };
  const lord = pick(lords);
  doing = `turn ${++count}: ${name}, ${lord.account} is ${way} for ${turn.seconds} s`;
  if (process.env.VERBOSE) console.log(doing, granted.size);
  for (const fault of faultsOf(server, lords)) tell(fault);
  for await (const fault of checkTurn(world, lord, turn)) tell(fault);
  if (way !== 'there') for (const one of lords) await one.leave();
  if (way === 'restarted' || way === 'killed') await restart(world, turn.seconds, way === 'killed');
  else jump(turn.seconds);
  pass(world.server);
  for (const one of lords) await one.come(world.server);
  pass(world.server);
  for (const fault of faultsOf(world.server, lords)) tell(fault);
}
console.log(`${count} turns, ${granted.size} kinds of requests granted, ${told.size} faults`);
if (process.env.VERBOSE) console.log('never granted:', ...requests().filter((name) => !granted.has(name)));
removeWorlds();
process.exit(told.size ? 1 : 0);
