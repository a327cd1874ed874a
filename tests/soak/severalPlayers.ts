import '../../src/engine/testing/node';
import { type ChildProcess, fork } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import type { Player } from '../../server/core/Player';
import { refuse } from '../../server/core/Refusal';
import { passSecond } from '../../server/core/seconds';
import { everyCity } from '../../server/cities/cities';
import { handOver } from '../../server/cities/cityWars';
import { crownKing } from '../../server/court/coronation';
import { sendLegionInfo } from '../../server/legion/legion';
import { sendMembers } from '../../server/legion/legionMembers';
import { legionOf, membershipOf } from '../../server/legion/legions';
import { foundLegion, leaveLegion } from '../../server/legion/membership';
import { startServer } from '../../server/main';
import { attributesOf, LEVEL, POWER, STAMINA } from '../../server/player/attributes';
import { profileOf } from '../../server/player/profile';
import { bagOf } from '../../server/player/rewards';
import { PanelManageIdx as P } from '../../src/core/PanelManageIdx';
import { SceneType } from '../../src/core/SceneType';
import { seeded } from '../../src/core/seeded';
import { SysGameConfig } from '../../src/core/SysGameConfig';
import { Job } from '../../src/legion/postRules';
import { type RequestName, requestName } from '../../src/proto/Proto';
import { REFUSED } from '../../src/proto/errorNumbers';
import { loseConnection, onChange } from './lostConnections';
import { toJson as bodyInWords, RandomBot as Officer } from './RandomBot';
import type { Actions, Place, Press } from './playerPage';
import { richPlayer } from './richPlayer';
import { playerRequests } from './RequestGenerator';
import { namesAmount } from './wordsIn';
import { joinLegion } from '../../server/legion/legionEntry';
import { admitMember } from '../../server/legion/legionAdmission';

// Four players of one legion tap in the same windows, each on his own page. A fifth one sends random requests that
// affect them. Now and then a connection fails and a request or answer is lost: npx tsx tests/soak/severalPlayers.ts [minutes]
// [level] [seed] reports:
//   error     errors in the consoles of clients and server
//   unread    losses by the tap of another player who had not read the loser's name
//   moved     taps on a target that had just replaced another one
//   unsaid    costs that the window had not shown
//   silent    requests that are refused without a message
//   books     amounts that differ between client and server
//   stale     texts that change when the window is opened again
//   outdated  texts that change after another login
//   stays     waiting requests and locked windows that never end
// Needs the content: npm run content
const [minutes = 5, level = 60, seed = 1] = process.argv.slice(2).map(Number);
const PAGE_SCRIPT = fileURLToPath(new URL('playerPage.ts', import.meta.url));
/** How much faster than real time the game runs. */
const SPEED = 8;
const TAPS_IN_REPORT = 12;
/**
 * Requests that the fifth player never sends: they change nothing, or he could do nothing more after them, for example
 * after leaving the legion.
 */
const NO_CHANGE_OR_LEAVING = /Get|Info|Query|Exist|Exit|Rank|Search|List|Check|Init|Dismiss/;
/** Number of remembered taps: the one that changes something, and those that have led to it. */
const TAPS_BEFORE_CHANGE = 3;
const LOSS_RATE = 0.04;
const MOST_LEVELS = 3;
const LEGION_LEVEL = 10;
const CITIES = 3;

const { HOME, RMAP, WMAP } = SceneType;
/** Scenes and windows in which players affect each other. */
const SHARED_PLACES: Place[] = [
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
/**
 * Number of taps in one window or scene: a random number below `MOST_TAPS`, minus `TAPS_WHEN_WATCHING`. If the result
 * is not above 0, the player only watches.
 */
const MOST_TAPS = 12;
const TAPS_WHEN_WATCHING = 4;
/** Smallest number of requests that the fifth player sends while the others tap in one window or scene. */
const FEWEST_REQUESTS = 15;
const LONGEST_JUMP_SECONDS = 1800;
const LOGIN_RATE = 0.1;
const PLACES_PER_CHECK = 12;

const random = seeded(seed);
const pick = <T>(list: ArrayLike<T>): T => list[Math.floor(random() * list.length)];
const { log } = console;
log(`Letting four players of one legion press things for ${minutes} min. Faults are printed when they happen.`);
const kindOf = (text: string) => text.replace(/~?\d+/g, '#');
const short = (path: string) => path.replace(/.*Layer\/\w+\//, '');

const taps: string[] = [];
const reported = new Set<string>();
function report(sort: string, what: string, kind = what): void {
  const key = `${sort} ${kindOf(kind)}`;
  if (!reported.has(key)) log(`${sort}: ${what}\n    after ${taps.slice(-TAPS_IN_REPORT).join('\n          ')}`);
  reported.add(key);
}
const asText = (parts: unknown[]) => parts.map((one) => (one instanceof Error ? one.stack : one)).join(' ');
const reportServerError = (...parts: unknown[]) => report('error', `the server: ${asText(parts)}`);
Object.assign(console, { log() {}, info() {}, debug() {}, warn: reportServerError, error: reportServerError });
process.on('unhandledRejection', (error) => reportServerError(error));

const server = await startServer({ lords: 40 });
server.world.isGuarded = true;
passSecond(server);
const realStart = Date.now();
let gameStart = server.now;

/** Amounts that also change without a tap. They are left out when the amounts before and after a tap are compared. */
const CHANGES_WITH_TIME = new Set([POWER, STAMINA, SysGameConfig.PLAYER_ATTR_LAST_REFRESH_TILI_TIME]);
const REFUSAL_IN_LOG = /code:(\d+) +错误码(\d+)/;

function newPlayer(name: string): Player {
  const player = richPlayer(server, name, level);
  profileOf(player).name = name;
  return player;
}

class PlayerPage {
  readonly player: Player;
  /** Paths in the data of the world at which this player's id is stored, such as offices in the legion and bids. */
  sharedEntries = new Set<string>();
  /** Requests that the last tap has sent and that changed something, and what other players have lost by them. */
  readonly changedBy = new Set<RequestName>();
  readonly losses = new Map<PlayerPage, string>();
  /** The last `TAPS_BEFORE_CHANGE` taps. */
  lastPresses: Press[] = [];
  nextLoss: 'request' | 'answer' | null = null;
  private readonly page: ChildProcess;
  private answer: (value: never) => void = () => {};
  readonly isReady = new Promise<void>((resolve) => (this.answer = resolve));

  constructor(
    readonly name: string,
    readonly post: Job,
  ) {
    this.player = newPlayer(name);
    const args = [name, server.port, gameStart, realStart, SPEED, seed * 10 + post];
    this.page = fork(PAGE_SCRIPT, args.map(String), { execArgv: ['--import', 'tsx'] });
    this.page.on('message', ({ heard, done }: { heard?: string; done: never }) =>
      heard === undefined ? this.answer(done) : this.reportPageError(heard),
    );
    this.page.on('exit', () => report('error', `${name} has ended unexpectedly`));
  }

  private reportPageError(words: string): void {
    const [, code, errno] = REFUSAL_IN_LOG.exec(words) ?? [];
    if (words.startsWith('GameSocket.')) return;
    if (!code) report('error', `${this.name}: ${words}`, words.slice(0, 200));
    else if (Number(errno) === REFUSED) report('silent', requestName(Number(code)) ?? code);
  }

  run<A extends keyof Actions>(act: A, ...args: Parameters<Actions[A]>): Promise<Awaited<ReturnType<Actions[A]>>> {
    return new Promise((resolve) => {
      this.answer = resolve;
      this.page.send([act, ...args]);
    });
  }

  kill = () => this.page.kill('SIGKILL');

  amounts = (): Record<string, number> =>
    Object.fromEntries(
      Object.entries({ ...attributesOf(this.player), ...bagOf(this.player) }).filter(
        ([id]) => !CHANGES_WITH_TIME.has(Number(id)),
      ),
    );
}

const pages = [
  new PlayerPage('Anna', Job.LEADER),
  new PlayerPage('Bert', Job.DEPUTY),
  new PlayerPage('Carl', Job.CAPTAIN),
  new PlayerPage('Dora', Job.MEMBER),
];

/** Requests that affect other players. */
const SHARED_REQUESTS =
  /^Proto(Auction|Barracks|Chat|CityPos|CityWar|Clash|CrossFactionKing|DianFeng|Escort|Faction\w*|GodHero|Groups|Mail|Minister|Organize|QinHuangTreasure|Temple|WorldBoss)_/;
const sharedRequests = playerRequests().filter(
  (name) => SHARED_REQUESTS.test(name) && !NO_CHANGE_OR_LEAVING.test(name),
);
const changingRequests = new Set<RequestName>();

/** A player without a page. He sends random requests that affect the players with pages. */
const officer = new Officer('Egon', random);
await officer.makeRich(server);
profileOf(officer.player(server)).name = 'Egon';
let isBusy = false;

async function sendRandomRequests(): Promise<void> {
  for (let done = 0; isBusy || done < FEWEST_REQUESTS;) {
    const wish = officer.findRequest(server, pick(sharedRequests));
    if (wish) {
      const { isGranted } = await officer.send(server, wish);
      if (isGranted) taps.push(`Egon: ${wish.name} ${bodyInWords(wish.body).slice(0, 150)}`);
      if (isGranted) done++;
    }
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
}

/** Players who want to join the legion. */
const strangers = ['Finn', 'Gero', 'Hans'].map((name) => newPlayer(name));

/**
 * Restores the legion before the players tap in the next window. Members who have left join again, and get their office
 * back if it is free. The players in `strangers` apply again.
 */
function restoreLegion(): void {
  const [{ player: first }] = pages;
  const letters = [...'ABCD'].map(() => pick('ABCDEFGHIJ')).join('');
  const founding = { name: `Wolves ${letters}`, tag: letters.slice(1), flag: '1100:1:#f1d7cf' };
  const legion =
    pages.map(({ player }) => legionOf({ server, player })).find(Boolean) ??
    foundLegion(server, first, founding as Parameters<typeof foundLegion>[2]);
  for (const city of everyCity(server).slice(0, CITIES))
    if (city.owner !== legion.uid) handOver(server, city, legion.uid);
  Object.assign(legion, { level: Math.max(legion.level, LEGION_LEVEL), entry: { ...legion.entry, approval: true } });
  const officers = [...pages, { player: officer.player(server), post: Job.DEPUTY }];
  for (const { player, post } of officers) {
    const last = legionOf({ server, player });
    if (last !== legion) {
      if (last) leaveLegion(server, last, player);
      admitMember(server, legion, player);
    }
    const membership = legion.members[player.uid];
    const isTaken = (seat: number) =>
      Object.values(legion.members).some(({ job, site }) => job === post && site === seat);
    const seat = [1, 2].find((one) => !isTaken(one));
    if (membership.job === Job.MEMBER && post !== Job.MEMBER && seat)
      Object.assign(membership, { job: post, site: seat });
  }
  for (const player of strangers) if (!legionOf({ server, player })) joinLegion(server, legion, player);
  sendMembers(server, legion);
  sendLegionInfo(server, legion);
}

const sharedEntriesOf = ({ player }: PlayerPage) => new Set(pathsWith(player.uid, server.world.slices));

/**
 * Finds the paths in the data of the world at which the id `uid` is stored, such as offices, bids and places in
 * rankings.
 */
function* pathsWith(uid: number, value: unknown, path = 'world'): Generator<string> {
  if (value === uid) yield path;
  else if (typeof value === 'object' && value)
    for (const [key, inner] of Object.entries(value)) {
      if (key === 'by') continue;
      if (Number(key) !== uid) yield* pathsWith(uid, inner, `${path}.${key}`);
      else yield `${path}.${key} ${(inner as { job?: Job } | null)?.job ?? ''}`;
    }
}

onChange((player, name) => {
  changingRequests.add(name);
  const page = pages.find((one) => one.player === player);
  if (!page) return;
  const { nextLoss: loses } = page;
  page.nextLoss = null;
  if (loses) loseConnection(server, player, random);
  if (loses === 'request') refuse();
  page.changedBy.add(name);
  for (const other of pages) {
    const now = sharedEntriesOf(other);
    const [loss] = [...other.sharedEntries].filter((place) => !now.has(place));
    if (loss && other !== page) page.losses.set(other, `${name} takes ${loss}`);
    other.sharedEntries = now;
  }
});

let second = gameStart;
setInterval(() => {
  const time = gameStart + ((Date.now() - realStart) / 1000) * SPEED;
  server.clockOffset += time - server.time;
  if (second >= time) return;
  for (; second < time; second++) passSecond(server);
  for (const page of pages) page.sharedEntries = sharedEntriesOf(page);
}, 20);

/**
 * Paths of targets that the players prefer to tap: those that have changed something or led to such a tap, and the
 * buttons that fill a team and confirm it.
 */
const useful = new Set(['btn_auto', 'btn_ok'].map((name) => `HERO_TEAM_WND/HeroTeam:HeroTeam/${name}`));

async function pressOnce(page: PlayerPage): Promise<void> {
  const amountsBefore = page.amounts();
  page.changedBy.clear();
  page.losses.clear();
  page.nextLoss = random() < LOSS_RATE ? pick(['request', 'answer'] as const) : null;
  const lastPress = await page.run('press', [...useful]);
  const where = `${lastPress.place} ${short(lastPress.name)}`;
  const done = [...page.changedBy].join(', ');
  taps.push(`${page.name} in ${where}: ${[...page.changedBy, ...lastPress.came].join(', ')}`);
  page.lastPresses = [...page.lastPresses.slice(1 - TAPS_BEFORE_CHANGE), lastPress];
  if (!done) {
    await page.run('keep');
    return;
  }
  if ([...page.changedBy].some((one) => SHARED_REQUESTS.test(one)))
    for (const { name } of page.lastPresses) useful.add(name);
  const [before, after] = lastPress.under;
  const lines = page.lastPresses.flatMap(({ read }) => read).join(' ');
  if (kindOf(before) !== kindOf(after)) report('moved', `${where}, ${done}: ${before}, then ${after}`, where);
  for (const [other, loss] of page.losses)
    if (!lines.includes(other.name)) report('unread', `${where}: ${loss} from ${other.name}`, loss);
  const amountsAfter = page.amounts();
  for (const [id, amount] of Object.entries(amountsBefore)) {
    const taken = amount - (amountsAfter[id] ?? 0);
    if (taken > 0 && !namesAmount([lines], taken))
      report('unsaid', `${where}, ${done}: takes ${taken} of ${id}`, where + id);
  }
}

/**
 * Moves the clock, since auctions, wars and bosses have fixed hours. All players lose the connection, as phones do that
 * sleep.
 */
async function jump(seconds: number): Promise<void> {
  gameStart += seconds;
  second += seconds;
  for (const { player } of pages) loseConnection(server, player, () => 0);
  await Promise.all(pages.map((page) => page.run('jump', seconds)));
}

async function pressMuch(page: PlayerPage): Promise<void> {
  for (let step = Math.floor(random() * MOST_TAPS) - TAPS_WHEN_WATCHING; step > 0; step--) await pressOnce(page);
}

async function checkPage(page: PlayerPage): Promise<void> {
  for (const what of await page.run('standing')) report('stays', `${page.name}: ${what}`);
  const owns = page.amounts();
  const ids = Object.keys(owns);
  const clientAmounts = await page.run('owns', ids);
  ids.forEach((id, i) => {
    if (clientAmounts[i] !== owns[id])
      report('books', `${page.name} has ${owns[id]} of ${id}, not ${clientAmounts[i]}`, id);
  });
  const shown = [await page.run('stale')];
  const places = Array.from({ length: PLACES_PER_CHECK }, () => pick(SHARED_PLACES));
  if (random() < LOGIN_RATE) shown.push(...(await page.run('outdated', places)));
  for (const [i, [place, stale]] of shown.entries()) {
    const rows = stale.slice(0, 5).map(([path, change]) => `\n    ${short(path)}: ${change}`);
    const what = `${page.name}, ${place}:${rows.join('')}`;
    if (stale.length) report(i ? 'outdated' : 'stale', what, place + stale[0][0]);
  }
}

await Promise.all(pages.map(({ isReady: isThere }) => isThere));
let rounds = 0;
for (const end = Date.now() + minutes * 60_000; Date.now() < end; rounds++) {
  restoreLegion();
  crownKing(server, membershipOf(pages[0].player).legion);
  await jump(random() * LONGEST_JUMP_SECONDS);
  const place = pick(SHARED_PLACES);
  await Promise.all(pages.map((page) => page.run('open', ...place)));
  isBusy = true;
  const requestsSent = sendRandomRequests();
  await Promise.all(pages.map(pressMuch));
  isBusy = false;
  await requestsSent;
  await Promise.all(pages.map(checkPage));
  for (const { player } of pages)
    if (attributesOf(player)[LEVEL] > level + MOST_LEVELS) attributesOf(player)[LEVEL] = level;
}
log(
  `\n${taps.length} presses in ${rounds} places, ${changingRequests.size} kinds of requests, ${reported.size} findings`,
);
for (const page of pages) page.kill();
process.exit(reported.size ? 1 : 0);
