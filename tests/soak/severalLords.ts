import '../../src/engine/testing/node';
import { type ChildProcess, fork } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import type { Player } from '../../server/core/Player';
import { refuse } from '../../server/core/Refusal';
import { passSecond } from '../../server/core/seconds';
import { everyCity, handOver } from '../../server/cities/cities';
import { crownKing } from '../../server/court/court';
import { admitMember, joinLegion, sendLegionInfo, sendMembers } from '../../server/legion/legion';
import { foundLegion, leaveLegion, legionOf, membershipOf } from '../../server/legion/legions';
import { startServer } from '../../server/main';
import { attributesOf, LEVEL, POWER, STAMINA } from '../../server/player/attributes';
import { profileOf } from '../../server/player/profile';
import { bagOf } from '../../server/player/rewards';
import { PanelManageIdx as P } from '../../src/core/PanelManageIdx';
import { SceneType } from '../../src/core/SceneType';
import { seeded } from '../../src/core/seeded';
import { SysGameConfig } from '../../src/core/SysGameConfig';
import { Job } from '../../src/legion/rules';
import { type RequestName, requestName } from '../../src/proto/Proto';
import { loseLine, onChange } from './lines';
import { inWords as bodyInWords, Lord as Officer } from './Lord';
import type { Acts, Place, Press } from './lordPage';
import { richPlayer } from './richPlayer';
import { requests } from './Wishes';
import { says } from './wordsIn';

// Four lords of one legion press things in the same windows, each on a page of his own, while a fifth one does at random what
// concerns them. Now and then a request or an answer gets lost with somebody's line: npx tsx tests/soak/severalLords.ts [minutes]
// [level] [seed] tells
//   error     what clients and server report
//   unread    what somebody has lost by the press of another one, who had not read his name
//   moved     what was pressed, though something else had stood there a moment before
//   unsaid    what a press has taken, though the window had not said so
//   silent    what is refused without a text: the window could have known
//   books     what a client believes to own otherwise than the server
//   stale     what a window shows otherwise than when it is opened anew
//   outdated  what a window shows otherwise than after another login
//   stays     a wait or a lock that does not end
// Needs the content: npm run content
const [minutes = 5, level = 60, seed = 1] = process.argv.slice(2).map(Number);
const PAGE = fileURLToPath(new URL('lordPage.ts', import.meta.url));
/** How much faster than outside time passes. */
const PACE = 8;
const LATEST = 12;
/** These only ask, or leave him nothing to do. */
const IDLE = /Get|Info|Query|Exist|Exit|Rank|Search|List|Check|Init|Dismiss/;
/** So many presses lead to one that changes something. */
const WAY = 3;
const LOSES = 0.04;
const MOST_LEVELS = 3;
const LEGION_LEVEL = 10;
const CITIES = 3;

const { HOME, RMAP, WMAP } = SceneType;
/** Where lords get in each other's way. */
const PLACES: Place[] = [
  ...[0, 1, 2, 2, 3, 4, 5].map((tab): Place => [HOME, P.LEGION_INFO_DLG, { tab }]),
  ...[
    ...[P.LEGION_LIST_WND, P.LEGION_INTERIOR_HELP, P.LEGION_INTERIOR_GIFT, P.LEGION_MISSION, P.LEGION_TF],
    ...[P.LEGION_MAP_HARVEST, P.LEGION_GIVE_UP, P.LEGION_BAOKU, P.LEGION_LIST_BOSS, P.LEGION_JOURNAL],
    ...[P.PALACE_MAIN, P.PALACE_VISIT, P.COMMON_MINISTER, P.MAP_CITY_OFFICER, P.FORCE_MAIN, P.SERVER_MISSION],
    ...[P.ARENA_DLG, P.GODOFWAR, P.PANTHEON_MAIN, P.TOWER_MAIN, P.WORLD_BOSS, P.EVENT_ESCORT, P.INSTANCE_XB],
    ...[P.AUCTION, P.SHOP_DLG, P.CHAT_WND, P.MAIL_WND, P.GOD_HERO_RANK],
  ].map((panel): Place => [HOME, panel]),
  [WMAP],
  [RMAP],
];
/** He presses at most so often there; who would press less than a third of that only looks. */
const STEPS = 12;
const LOOKS = 4;
/** So much happens meanwhile. */
const FEWEST = 15;
const LONGEST_JUMP = 1800;
const LOGS_IN = 0.1;
const PLACES_AT_ONCE = 12;

const random = seeded(seed);
const pick = <T>(list: ArrayLike<T>): T => list[Math.floor(random() * list.length)];
const { log } = console;
log(`Letting four players of one legion press things for ${minutes} min. Faults are printed when they happen.`);
const kindOf = (text: string) => text.replace(/~?\d+/g, '#');
const short = (path: string) => path.replace(/.*Layer\/\w+\//, '');

const taps: string[] = [];
const told = new Set<string>();
function tell(sort: string, what: string, kind = what): void {
  const key = `${sort} ${kindOf(kind)}`;
  if (!told.has(key)) log(`${sort}: ${what}\n    after ${taps.slice(-LATEST).join('\n          ')}`);
  told.add(key);
}
const inWords = (parts: unknown[]) => parts.map((one) => (one instanceof Error ? one.stack : one)).join(' ');
const hear = (...parts: unknown[]) => tell('error', `the server: ${inWords(parts)}`);
Object.assign(console, { log() {}, info() {}, debug() {}, warn: hear, error: hear });
process.on('unhandledRejection', (error) => hear(error));

const server = await startServer({ lords: 40 });
server.world.isGuarded = true;
passSecond(server);
const began = Date.now();
let begin = server.now;

/** They run by themselves. */
const BY_TIME = new Set([POWER, STAMINA, SysGameConfig.PLAYER_ATTR_LAST_REFRESH_TILI_TIME]);
const REFUSED = /code:(\d+) +错误码(\d+)/;
const WITHOUT_TEXT = 3;

function newLord(name: string): Player {
  const player = richPlayer(server, name, level);
  profileOf(player).name = name;
  return player;
}

class Lord {
  readonly player: Player;
  /** Where he stands in what belongs to all. */
  stands = new Set<string>();
  /** What the server has done for his last press, and what others have lost by that. */
  readonly done = new Set<RequestName>();
  readonly losses = new Map<Lord, string>();
  /** His last presses. */
  way: Press[] = [];
  loses: 'request' | 'answer' | null = null;
  private readonly page: ChildProcess;
  private answer: (value: never) => void = () => {};
  readonly isThere = new Promise<void>((resolve) => (this.answer = resolve as never));

  constructor(
    readonly name: string,
    readonly post: Job,
  ) {
    this.player = newLord(name);
    const args = [name, server.port, begin, began, PACE, seed * 10 + post];
    this.page = fork(PAGE, args.map(String), { execArgv: ['--import', 'tsx'] });
    this.page.on('message', ({ heard, done }: { heard?: string; done: never }) =>
      heard === undefined ? this.answer(done) : this.hear(heard),
    );
    this.page.on('exit', () => tell('error', `${name} has gone`));
  }

  private hear(words: string): void {
    const [, code, errno] = REFUSED.exec(words) ?? [];
    if (words.startsWith('GameSocket.')) return;
    if (!code) tell('error', `${this.name}: ${words}`, words.slice(0, 200));
    else if (Number(errno) === WITHOUT_TEXT) tell('silent', requestName(Number(code)) ?? code);
  }

  do<A extends keyof Acts>(act: A, ...args: Parameters<Acts[A]>): Promise<Awaited<ReturnType<Acts[A]>>> {
    return new Promise((resolve) => {
      this.answer = resolve;
      this.page.send([act, ...args]);
    });
  }

  leave = () => this.page.kill('SIGKILL');

  owns = (): Record<string, number> =>
    Object.fromEntries(
      Object.entries({ ...attributesOf(this.player), ...bagOf(this.player) }).filter(
        ([id]) => !BY_TIME.has(Number(id)),
      ),
    );
}

const lords = [
  new Lord('Anna', Job.LEADER),
  new Lord('Bert', Job.DEPUTY),
  new Lord('Carl', Job.CAPTAIN),
  new Lord('Dora', Job.MEMBER),
];

/** What concerns others as well. */
const SHARED =
  /^Proto(Auction|Barracks|Chat|CityPos|CityWar|Clash|CrossFactionKing|DianFeng|Escort|Faction\w*|GodHero|Groups|Mail|Minister|Organize|QinHuangTreasure|Temple|WorldBoss)_/;
const deeds = requests().filter((name) => SHARED.test(name) && !IDLE.test(name));
const changing = new Set<RequestName>();

/** He has no page, and does at random what concerns others while they look. */
const officer = new Officer('Egon', random);
await officer.raise(server);
profileOf(officer.player(server)).name = 'Egon';
let isBusy = false;

async function work(): Promise<void> {
  for (let done = 0; isBusy || done < FEWEST;) {
    const wish = officer.wish(server, pick(deeds));
    if (wish) {
      const { isGranted } = await officer.ask(server, wish);
      if (isGranted) taps.push(`Egon: ${wish.name} ${bodyInWords(wish.body).slice(0, 150)}`);
      if (isGranted) done++;
    }
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
}

/** They want to join the legion. */
const strangers = ['Finn', 'Gero', 'Hans'].map((name) => newLord(name));

/** Whoever has left the legion comes back, and to his post if that is free. Strangers apply again. */
function gather(): void {
  const [{ player: first }] = lords;
  const letters = [...'ABCD'].map(() => pick('ABCDEFGHIJ')).join('');
  const founding = { name: `Wolves ${letters}`, tag: letters.slice(1), flag: '1100:1:#f1d7cf' };
  const legion =
    lords.map(({ player }) => legionOf({ server, player })).find(Boolean) ??
    foundLegion(server, first, founding as Parameters<typeof foundLegion>[2]);
  for (const city of everyCity(server).slice(0, CITIES))
    if (city.owner !== legion.uid) handOver(server, city, legion.uid);
  Object.assign(legion, { level: Math.max(legion.level, LEGION_LEVEL), entry: { ...legion.entry, approval: true } });
  const officers = [...lords, { player: officer.player(server), post: Job.DEPUTY }];
  for (const { player, post } of officers) {
    const last = legionOf({ server, player });
    if (last !== legion) {
      if (last) leaveLegion(server, last, player);
      admitMember(server, legion, player);
    }
    const own = legion.members[player.uid];
    const isTaken = (seat: number) =>
      Object.values(legion.members).some(({ job, site }) => job === post && site === seat);
    const seat = [1, 2].find((one) => !isTaken(one));
    if (own.job === Job.MEMBER && post !== Job.MEMBER && seat) Object.assign(own, { job: post, site: seat });
  }
  for (const player of strangers) if (!legionOf({ server, player })) joinLegion(server, legion, player);
  sendMembers(server, legion);
  sendLegionInfo(server, legion);
}

const placesOf = ({ player }: Lord) => new Set(standsAt(player.uid, server.world.slices));

/** Posts, bids, places: wherever somebody stands in what belongs to all. */
function* standsAt(uid: number, value: unknown, path = 'world'): Generator<string> {
  if (value === uid) yield path;
  else if (typeof value === 'object' && value)
    for (const [key, inner] of Object.entries(value)) {
      if (key === 'by') continue;
      if (Number(key) !== uid) yield* standsAt(uid, inner, `${path}.${key}`);
      else yield `${path}.${key} ${(inner as { job?: Job } | null)?.job ?? ''}`;
    }
}

onChange((player, name) => {
  changing.add(name);
  const asks = lords.find((lord) => lord.player === player);
  if (!asks) return;
  const { loses } = asks;
  asks.loses = null;
  if (loses) loseLine(server, player, random);
  if (loses === 'request') refuse();
  asks.done.add(name);
  for (const other of lords) {
    const now = placesOf(other);
    const [loss] = [...other.stands].filter((place) => !now.has(place));
    if (loss && other !== asks) asks.losses.set(other, `${name} takes ${loss}`);
    other.stands = now;
  }
});

let second = begin;
setInterval(() => {
  const time = begin + ((Date.now() - began) / 1000) * PACE;
  server.clockOffset += time - server.time;
  if (second >= time) return;
  for (; second < time; second++) passSecond(server);
  for (const lord of lords) lord.stands = placesOf(lord);
}, 20);

/** What has changed something when it was pressed, what led there, and what chooses a team at once. */
const useful = new Set(['btn_auto', 'btn_ok'].map((name) => `HERO_TEAM_WND/HeroTeam:HeroTeam/${name}`));

async function press(lord: Lord): Promise<void> {
  const had = lord.owns();
  lord.done.clear();
  lord.losses.clear();
  lord.loses = random() < LOSES ? pick(['request', 'answer'] as const) : null;
  const own = await lord.do('press', [...useful]);
  const where = `${own.place} ${short(own.name)}`;
  const done = [...lord.done].join(', ');
  taps.push(`${lord.name} in ${where}: ${[...lord.done, ...own.came].join(', ')}`);
  lord.way = [...lord.way.slice(1 - WAY), own];
  if (!done) {
    await lord.do('keep');
    return;
  }
  if ([...lord.done].some((one) => SHARED.test(one))) for (const { name } of lord.way) useful.add(name);
  const [before, after] = own.under;
  const lines = lord.way.flatMap(({ read }) => read).join(' ');
  if (kindOf(before) !== kindOf(after)) tell('moved', `${where}, ${done}: ${before}, then ${after}`, where);
  for (const [other, loss] of lord.losses)
    if (!lines.includes(other.name)) tell('unread', `${where}: ${loss} from ${other.name}`, loss);
  const has = lord.owns();
  for (const [id, amount] of Object.entries(had)) {
    const taken = amount - (has[id] ?? 0);
    if (taken > 0 && !says([lines], taken)) tell('unsaid', `${where}, ${done}: takes ${taken} of ${id}`, where + id);
  }
}

/** Auctions, wars and bosses have their hours. Everybody's phone has slept until then. */
async function jump(seconds: number): Promise<void> {
  begin += seconds;
  second += seconds;
  for (const { player } of lords) loseLine(server, player, () => 0);
  await Promise.all(lords.map((lord) => lord.do('jump', seconds)));
}

async function pressMuch(lord: Lord): Promise<void> {
  for (let step = Math.floor(random() * STEPS) - LOOKS; step > 0; step--) await press(lord);
}

async function judge(lord: Lord): Promise<void> {
  for (const what of await lord.do('standing')) tell('stays', `${lord.name}: ${what}`);
  const owns = lord.owns();
  const ids = Object.keys(owns);
  const believes = await lord.do('owns', ids);
  ids.forEach((id, i) => {
    if (believes[i] !== owns[id]) tell('books', `${lord.name} has ${owns[id]} of ${id}, not ${believes[i]}`, id);
  });
  const shown = [await lord.do('stale')];
  const places = Array.from({ length: PLACES_AT_ONCE }, () => pick(PLACES));
  if (random() < LOGS_IN) shown.push(...(await lord.do('outdated', places)));
  for (const [i, [place, stale]] of shown.entries()) {
    const rows = stale.slice(0, 5).map(([path, change]) => `\n    ${short(path)}: ${change}`);
    const what = `${lord.name}, ${place}:${rows.join('')}`;
    if (stale.length) tell(i ? 'outdated' : 'stale', what, place + stale[0][0]);
  }
}

await Promise.all(lords.map(({ isThere }) => isThere));
let rounds = 0;
for (const end = Date.now() + minutes * 60_000; Date.now() < end; rounds++) {
  gather();
  crownKing(server, membershipOf(lords[0].player).legion);
  await jump(random() * LONGEST_JUMP);
  const place = pick(PLACES);
  await Promise.all(lords.map((lord) => lord.do('open', ...place)));
  isBusy = true;
  const worked = work();
  await Promise.all(lords.map(pressMuch));
  isBusy = false;
  await worked;
  await Promise.all(lords.map(judge));
  for (const { player } of lords)
    if (attributesOf(player)[LEVEL] > level + MOST_LEVELS) attributesOf(player)[LEVEL] = level;
}
log(`\n${taps.length} presses in ${rounds} places, ${changing.size} kinds of requests, ${told.size} findings`);
for (const lord of lords) lord.leave();
process.exit(told.size ? 1 : 0);
