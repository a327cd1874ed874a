/*
 * Runs orders of players through the real request handlers of the field map and checks what
 * becomes of teams, sites, plots, bags and pushed messages. Before a test, `beforeEach` builds a
 * new world for `player` and `rival`, and `pushed` collects what the server sends to clients. The
 * usual path is an order through `send` or `ask`, then `clock` up to the `until` of the march,
 * then a few more seconds if a fight has to end. Time moves only when a test moves it, so a result
 * is due only after the matching `clock` call. The imports without names load modules for their
 * side effects.
 */
import { FightKind, Errand, MarchStatus, ElementType } from '../../src/fieldmap/rules';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { HeroState } from '../../src/citywar/HeroState';
import { type Rows, setPlot } from '../../src/fieldmap/plots/plotRows';
import { areaCells, cellCentre, cellKey, cellOfKey, type Point } from '../../src/fieldmap/grid';
import { distanceBetween } from '../../src/fieldmap/marches/ways';
import { DAY, GAME_DAY_START, HOUR } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import { Detail } from '../../src/pvp/season/seasonRules';
import { SystemConfigurationDefineType as Setting } from '../../src/player/SystemConfigurationDefineType';
import { decode, encode, type RequestName } from '../../src/proto/Proto';
import { ChatTypeInterface } from '../../src/social/ChatTypeInterface';
import { ItemId } from '../../src/core/testing/ids';
import { attributesOf, changeAttributes, GOLD, LEVEL, STAMINA } from '../player/attributes';
import { hasten } from './helps';
import { Context } from '../core/Context';
import '../items/itemUse';
import './fieldBookmarks';
import './marchItems';
import './marchRequests';
import './plotRequests';
import './siteRequests';
import './treasureMap';
import { sendCart } from './carts';
import { healthOf, type March, Next, placeAt } from './March';
import { marchesOn } from './marches';
import { saveMarch, sendUpdates } from './marchUpdates';
import { recordOf } from './marchesForClients';
import { researchOf } from '../home/city';
import { occupy } from './plots';
import { homeOf, OWN_REALM, REALMS } from './realms';
import { addSite, siteKindOf, removeSite, siteRow, type Site, siteAt, sitesOf } from './sites';
import { canStand, isBridge, placeOfArea } from './land';
import { fight } from './marchFights';
import { HUNTED_LEVEL } from './monsterFights';
import { walk } from './marchWays';
import { newMarch } from './marchTeams';
import { groupsOf, newGroup } from '../troops/groups';
import { FIRST_COMPUTER_PLAYER } from '../core/uids';
import { heroesOf } from '../heroes/heroes';
import { CONQUEST, teamsOf } from '../heroes/teams';
import { simulationOf } from '../lords/presence';
import { legionRanking } from '../legion/legionRankings';
import { foundLegion } from '../legion/membership';
import '../modes/monsterHunt';
import { hunterOf } from '../modes/monsterHunter';
import { mailboxOf } from '../social/mailbox';
import type { Player } from '../core/Player';
import { preferencesOf } from '../player/preferences';
import { partOf, Work } from '../season/rivalry';
import { awardFor } from '../social/rankPrizes';
import { bagOf, countInBag, parseRewards } from '../player/rewards';
import { dailyCountsOf, gameDay } from '../core/daily';
import { row, table } from '../core/tables';
import { passSecond } from '../core/seconds';
import { answerOf } from '../testing/answerOf';
import { newPlayer } from '../testing/newPlayer';
import { type TestServer, worldOf } from '../testing/worldOf';

const NOON = 12 * HOUR;
/** Attribute: food that the player has gathered today. */
const FOOD_GATHERED = 20192;
/** Notice that a team returns because its target is out of reach. */
const TURNS_BACK_NOTICE = 1022;
const PEACEFUL_AREA_TEXT = 800296;
const LOCKED_SITE_TEXT = 800305;
/** A team on its way to an attack cannot be protected. */
const NO_PROTECTION_TEXT = 800302;
/** The monster is reserved for the player who found it. */
const RESERVED_TEXT = 800304;
const home = placeOfArea(homeOf(OWN_REALM));
let player: Player;
let rival: Player;
let server: TestServer;
/**
 * `to` is the uid of the player for a push to one client. It is 0 for pushes to listeners or to
 * the whole server, so a filter on a uid finds personal messages only.
 */
let pushed: { to: number; name: RequestName; body: unknown }[];

/**
 * Moves the time in one jump and runs the steps of the server once, not once per second. With
 * `clock(12 * HOUR)`, a single `passSecond` has to catch up on everything that became due in
 * between, such as an arrival, the end of gathering and the return.
 */
const clock = (seconds: number) => {
  server.now += seconds;
  passSecond(server);
};
/**
 * Completes the name of the request, so "RecallMarch" becomes
 * "ProtoQinHuangTreasure_TreasureRecallMarchReq". `player` is read when the call happens, so a
 * test that assigns `rival` to it asks as the rival from then on. A refusal comes back as the
 * number of its text, and an accepted march order as undefined.
 */
const ask = (name: string, request: object) =>
  answerOf(`ProtoQinHuangTreasure_Treasure${name}Req` as RequestName, request, new Context(server, player));
const cell = ({ x, y }: Point) => ({ X: x, Y: y });
/**
 * Orders group 1, which `playerWithTeam` has made. If that group is already on the map, the same
 * order gives it a new target. `more` is spread last and so can replace a default, as `{ status:
 * Errand.AMBUSH }` does.
 */
const send = (to: Point, more = {}) =>
  ask('CollectOrHunt', {
    groupUid: 1,
    destinationCoordinateInfo: cell(to),
    status: Errand.GO,
    otherHeroIdsStr: '',
    ...more,
  });
/**
 * Both limits are excluded, so ids from 1101 to 1199 count.
 */
const isFarm = ({ id }: Site) => id > 1100 && id < 1200;
const isForest = ({ id }: Site) => id > 1300 && id < 1400;
/** A monster of level 1, which every player may attack. */
const isWeakest = ({ id }: Site) => id === 2001;
/**
 * Takes the first march of the server, whoever leads it. It suits tests in which the player's team
 * is the only one; with other teams on the map, look for the leader's uid as `own` does.
 */
const march = () => Object.values(marchesOn(server))[0] as March | undefined;
const far = ({ x, y }: Point) => distanceBetween(cellCentre(x, y), cellCentre(home.x, home.y));

/**
 * Looks through the sites as they are now, so after a site has been removed the same call gives
 * the next nearest one. If nothing fits, the result is undefined in spite of its type.
 */
function nearest(kind: ElementType, fits: (site: Site) => boolean = () => true): Point {
  const found = Object.entries(sitesOf(server)).filter(([, site]) => siteKindOf(site) === kind && fits(site));
  return found.map(([key]) => cellOfKey(Number(key))).sort((a, b) => far(a) - far(b))[0];
}

/**
 * The group must be stored under its own uid, since orders name it by `groupUid`. It gets the
 * first five of the player's heroes.
 */
function playerWithTeam(uid: number): Player {
  const made = newPlayer(uid);
  attributesOf(made)[LEVEL] = 999;
  const team = Object.keys(heroesOf(made));
  const group = Object.assign(newGroup(made, 0), { heroes: `${team.slice(0, 5).join(',')},-1` });
  groupsOf(made).all[group.uid] = group;
  return made;
}

// One test fixes `Math.random` at 0.9. Without this, the tests after it would run with that number
// too.
afterEach(() => void vi.restoreAllMocks());

beforeEach(() => {
  player = playerWithTeam(7);
  rival = playerWithTeam(8);
  pushed = [];
  // Pushes to one player pass his uid as the third argument; the others leave it out and are
  // recorded with 0.
  const record = (name: RequestName, body: unknown, to = 0) => pushed.push({ to, name, body });
  // The world starts one second after noon, and tests count on it: 11 hours later it is 23:00:01,
  // another 3598 seconds make it 23:59:59, and one more second is midnight.
  server = worldOf(() => [player, rival], {
    now: NOON + 1,
    everyone: [player, rival].map((one) => ({
      player: one,
      push: (name: RequestName, body: unknown) => record(name, body, one.uid),
    })),
    pushTo: (_listeners: unknown, name: RequestName, body: unknown) => record(name, body),
    pushToAll: (name: RequestName, body: unknown) => record(name, body),
  });
  // Runs the server's steps once at the starting time, before a test looks for sites or gives
  // orders.
  passSecond(server);
});

it('a player who opens the map receives each team and target as of the last update', async () => {
  const name = 'ProtoQinHuangTreasure.TreasureGetAllMarchRouteInfoResp';
  const shownMarches = () => decode(name, ask('GetAllMarchRouteInfo', {}) as Uint8Array).marchRouteInfos;
  const target = nearest(ElementType.RESOURCE, isForest);
  // These are functions because each has to read the march at its own turn: `until` is first the
  // arrival, then the end of gathering or of the way home.
  const events = [
    () => send(target),
    () => clock(march()!.until - server.now + 60),
    () => ask('RecallMarch', { heroIdsStr: march()!.key }),
    () => clock(march()!.until - server.now + 1),
  ];
  for (const happen of events) {
    // Asks once before the change. If the server went on using the answer it has just given, the
    // comparison below would show the old teams.
    shownMarches();
    happen();
    // This waits in real time; `server.now` stays where it is.
    await new Promise((resolve) => setTimeout(resolve, 300));
    sendUpdates(server);
    const all = Object.values(marchesOn(server)).map((one) => recordOf(server, one));
    // The expected records are encoded and decoded as well. Otherwise the two sides could differ
    // merely in how the message format represents numbers and absent fields.
    expect(shownMarches()).toEqual(decode(name, encode(name, { marchRouteInfos: all })).marchRouteInfos);
  }
});

it('a team gathers, returns home by itself and brings what the site has lost', () => {
  const target = nearest(ElementType.RESOURCE, isForest);
  const before = countInBag(player, ItemId.WOOD);
  // The key of a cell is 1000 times x plus y, so the cell 120:85 has the key 120085.
  const { left } = sitesOf(server)[1000 * target.x + target.y];
  send(target);
  expect(groupsOf(player).all[1].state).toBe(HeroState.RMAP);
  const { until, speed, way } = march()!;
  const half = placeAt(march()!, (server.now + until) / 2);
  // At half time the team has walked at most its speed times half the duration. The straight
  // distance from the start is no longer than the walked way, and shorter if the way bends; the 1
  // allows for rounding.
  expect(Math.hypot(half.x - way[0].x, half.y - way[0].y)).toBeLessThanOrEqual((speed * (until - server.now)) / 2 + 1);
  clock(until - server.now);
  expect(march()).toMatchObject({ status: MarchStatus.COLLECTS, at: cellCentre(target.x, target.y) });
  // The server is stopped overnight and loads the saved world when it starts again.
  const saved = JSON.parse(JSON.stringify(server.world.slices));
  // The world now holds copies, so a march object read earlier would no longer change. That is why
  // the test calls `march()` again instead of keeping a reference.
  Object.assign(server.world.slices, saved);
  clock(12 * HOUR);
  expect(march()).toBeUndefined();
  const brought = countInBag(player, ItemId.WOOD) - before;
  expect(brought).toBeGreaterThan(1000);
  // What is left on a site can have a fraction, so the amount brought home may be rounded up by
  // less than one.
  expect(brought).toBeLessThanOrEqual(Math.ceil(left));
  expect(groupsOf(player).all[1].state).toBe(HeroState.NORMAL);
});

it('a team that can carry everything leaves no remainder, whatever the server time', () => {
  for (let tries = 0; tries < 10; tries++) {
    const target = nearest(ElementType.RESOURCE);
    send(target);
    // A time as large as on real servers: its fractions are less exact, so rounding errors would show.
    Object.assign(server, { now: 1.9e9 + tries / 7 });
    // The jump in server time would leave the old arrival far in the past, so the times are set
    // anew: the team arrives after one second. A load of 1e9 is far more than a site holds, so the
    // site, and not the team, sets the end of gathering.
    Object.assign(march()!, { since: server.now, until: server.now + 1, load: 1e9 });
    clock(1);
    clock(march()!.until - server.now);
    expect(siteAt(server, target)).toBeUndefined();
    ask('RecallMarch', { heroIdsStr: march()!.key });
    // The extra second brings the team home for certain, so that group 1 is free for the next try.
    clock(march()!.until - server.now + 1);
  }
});

it('a recalled team brings only what it has gathered', () => {
  const target = nearest(ElementType.RESOURCE, isForest);
  const key = 1000 * target.x + target.y;
  send(target);
  clock(march()!.until - server.now);
  const { rate } = march()!;
  const { left } = sitesOf(server)[key];
  clock(60);
  ask('RecallMarch', { heroIdsStr: march()!.key });
  // `rate` is the amount per second, and only whole pieces count: a rate of 1.33 gives 79.8 after
  // 60 seconds, and the team carries 79. The site must lose exactly the same number, or goods
  // would appear or vanish with each recall.
  expect(march()!.goods).toBe(`3:${ItemId.WOOD}:${Math.floor(60 * rate)}`);
  expect(sitesOf(server)[key].left).toBe(left - Math.floor(60 * rate));
});

it('season tasks count only full loads, even if a team is sent to the same site again and again', () => {
  Object.assign(server, { season: { issue: 1, start: 0, end: 9 * DAY } });
  const target = nearest(ElementType.RESOURCE, isForest);
  const part = () => partOf({ server, player, now: server.now });
  send(target);
  clock(march()!.until - server.now);
  for (let i = 0; i < 5; i++) {
    // Gathers for a minute and then gets the same target again, which interrupts the work before
    // the load is full. Five rounds make the 300 seconds that are expected as gathering time,
    // while the number of full loads stays 0.
    clock(60);
    send(target);
    clock(march()!.until - server.now);
  }
  expect([part().counts[Work.GATHERING], part().details![`${Detail.TIME_GATHERING}_10004`]]).toEqual([0, 300]);
  // After the last arrival nothing interrupts the team, so `until` is now the end of a full load.
  clock(march()!.until - server.now);
  expect(part().counts[Work.GATHERING]).toBe(1);
});

it('a team that arrives after the start of a new day gathers food, even if the limit of the day before was reached', () => {
  attributesOf(player)[LEVEL] = 20;
  // Sets the food gathered today to the most that level 20 allows, so that the limit is already
  // reached when the team leaves.
  attributesOf(player)[FOOD_GATHERED] = row('USERLV', 20)!.foodMax;
  dailyCountsOf(player, server.now).fieldFood = 1;
  const target = nearest(ElementType.RESOURCE, isFarm);
  send(target);
  const own = march()!;
  // Moves the arrival to one second after the start of the next game day. The limit must therefore
  // be judged at the arrival, with the counts of the new day, and not by the counts at the
  // departure.
  own.until = (gameDay(server.now) + 1) * DAY + GAME_DAY_START + 1;
  clock(own.until - server.now);
  expect(own.status).toBe(MarchStatus.COLLECTS);
});

it('a site can be gathered only after its research', () => {
  const farm = nearest(ElementType.RESOURCE, ({ id }) => id === 1106);
  expect(send(farm)).toBe(LOCKED_SITE_TEXT);
  // Enemies on a locked site can be attacked.
  const enemy = stranger(farm, MarchStatus.COLLECTS);
  enemy.power = 1;
  // The same order was refused above. It is accepted now because an enemy is on the site, and so
  // the order is an attack.
  send(farm);
  const own = Object.values(marchesOn(server)).find(({ leader }) => leader.uid === player.uid)!;
  clock(own.until - server.now);
  clock(5);
  // The winner goes home as well, with empty goods: a victory does not open a site whose research
  // is missing.
  expect([enemy.status, own.status, own.goods]).toEqual([MarchStatus.RETURNS, MarchStatus.RETURNS, '']);
  clock(own.until - server.now);
  // Follows the way from the site to its research: the site's row names a row of `TECH_PROGRESS`,
  // and the `parent` of that row is the key under which the player's research is stored.
  researchOf(player)[row('TECH_PROGRESS', siteRow(siteAt(server, farm)!).tid)!.parent] = { level: 2, end: 0, queue: 0 };
  expect(send(farm)).toBeUndefined();
});

it('a hunt costs stamina, removes the monster and unlocks the next level', () => {
  const target = nearest(ElementType.MONSTER, isWeakest);
  const stronger = nearest(ElementType.MONSTER, ({ id }) => id === 2002);
  expect(send(stronger)).toBe(Text.WEAKER_MONSTERS_FIRST);
  send(target);
  // A hunt costs 10 of the 100 stamina, and the player pays when the team leaves, not when it
  // fights.
  expect(countInBag(player, STAMINA)).toBe(90);
  clock(march()!.until - server.now);
  expect(march()!.fight).toMatchObject({ kind: 2, won: true });
  expect(sitesOf(server)[1000 * target.x + target.y]).toBeUndefined();
  clock(HOUR);
  expect(countInBag(player, HUNTED_LEVEL)).toBe(1);
  expect(send(stronger)).toBeUndefined();
});

it('the search prefers monsters to which no team goes, and otherwise returns the nearest', () => {
  const explore = () => {
    const request = { resourceType: ElementType.MONSTER, resourceLv: 1, requestNum: 1, ownHeroIdsStr: '' };
    const found = ask('ExploreQinHuangTreasure', request) as {
      endCoordinateInfo: { destinationCoordinateInfo: object };
    };
    return found.endCoordinateInfo.destinationCoordinateInfo;
  };
  const first = nearest(ElementType.MONSTER, (site) => siteRow(site).lv === 1);
  expect(explore()).toEqual(cell(first));
  send(first);
  expect(explore()).not.toEqual(cell(first));
  // With the other sites gone, the monster that already has a team on its way is the only one
  // left. The search must then return it rather than nothing.
  for (const key of Object.keys(sitesOf(server)).map(Number))
    if (key !== cellKey(first.x, first.y)) removeSite(server, key);
  expect(explore()).toEqual(cell(first));
});

it.each([
  ['full loads', false],
  ['small loads while players need the resources', true],
])('computer players gather %s', (_much, isWanted) => {
  const computerPlayer = playerWithTeam(FIRST_COMPUTER_PLAYER);
  teamsOf(computerPlayer)[CONQUEST] = groupsOf(computerPlayer).all[1].heroes;
  // The world of `beforeEach` knows only the two human players, so the lookup is replaced by one
  // that also finds the computer player.
  Object.assign(server, {
    playerByUid: (uid: number) => [player, rival, computerPlayer].find((one) => one.uid === uid) ?? null,
  });
  simulationOf(server).count = 1;
  // A player's team on its way to a resource is what makes the resources count as needed.
  if (isWanted) send(nearest(ElementType.RESOURCE));
  const farms = Object.keys(sitesOf(server)).filter((key) => siteKindOf(sitesOf(server)[key]) === ElementType.RESOURCE);
  for (const key of farms.slice(50)) removeSite(server, Number(key));
  // With this random number, computer players set out to gather.
  vi.spyOn(Math, 'random').mockReturnValue(0.9);
  clock(1);
  const [theirs] = Object.values(marchesOn(server)).filter(({ leader }) => leader.uid === computerPlayer.uid);
  // A new march of the same group shows the load that the team could carry, as the measure for the
  // load it really takes.
  const whole = newMarch(computerPlayer, groupsOf(computerPlayer).all[1], home, server.now).load;
  // A twentieth of the full load is expected while players need the resources. `toBeCloseTo`
  // compares two decimals, so 0.046 would pass and 0.06 would not.
  expect(theirs.load / whole).toBeCloseTo(isWanted ? 0.05 : 1);
});

it('monsters and resources come back after ten minutes, but ruins do not', () => {
  const all = [ElementType.MONSTER, ElementType.RESOURCE, ElementType.RUIN].map((kind) => nearest(kind));
  const ids = () => all.map((place) => siteAt(server, place)?.id);
  const [monster, farm] = ids();
  for (const { x, y } of all) removeSite(server, cellKey(x, y));
  // The time is now 12:09:59, and nothing may be back yet. Two seconds later, at 12:10:01, the
  // monster and the farm must be there again with the same ids as before.
  clock(598);
  expect(ids()).toEqual([undefined, undefined, undefined]);
  clock(2);
  expect(ids()).toEqual([monster, farm, undefined]);
});

it('missing ruins come back at midnight', () => {
  const gone = nearest(ElementType.RUIN);
  clock(11 * HOUR);
  removeSite(server, cellKey(gone.x, gone.y));
  clock(3598);
  expect(siteAt(server, gone)).toBeUndefined();
  clock(1);
  expect(siteAt(server, gone)).toBeDefined();
});

it('sites on bridges are removed at the next refill, unless a team goes there', () => {
  // Turns a running number into a cell of an area 400 wide and 500 high: number 401 becomes x 1, y
  // 1.
  const bridges = Array.from({ length: 200_000 }, (_, i) => ({ x: i % 400, y: Math.floor(i / 400) })).filter(isBridge);
  const [first, second] = bridges.filter((bridge) => canStand(bridge));
  for (const { x, y } of [first, second])
    addSite(server, cellKey(x, y), { ...siteAt(server, nearest(ElementType.RESOURCE))! });
  send(second);
  clock(12 * HOUR);
  expect([first, second].map((bridge) => !!siteAt(server, bridge))).toEqual([false, true]);
});

it('a hunt can be paid with stamina that has grown since the client last received it', () => {
  const target = nearest(ElementType.MONSTER, isWeakest);
  // Sets the stamina to exactly 5, whatever it was before. That is less than the 10 a hunt costs,
  // so the first order is refused.
  changeAttributes(new Context(server, player), { [STAMINA]: 5 - countInBag(player, STAMINA) });
  expect(send(target)).toBe(Text.NO_STAMINA);
  clock(1800);
  expect(send(target)).toBeUndefined();
  // In 1800 seconds 6 stamina have grown: 5 + 6 - 10 leaves 1.
  expect(countInBag(player, STAMINA)).toBe(1);
});

it('a team sent to another monster after the first has gone pays only once, and the client receives the right stamina', () => {
  send(nearest(ElementType.MONSTER, isWeakest));
  // The first hunt has been paid, but its monster is gone before the team arrives. `nearest` below
  // therefore finds a different one.
  removeSite(server, cellKey(march()!.target.x, march()!.target.y));
  const context = new Context(server, player);
  const destinationCoordinateInfo = cell(nearest(ElementType.MONSTER, isWeakest));
  const request = { groupUid: 1, destinationCoordinateInfo, status: Errand.GO, otherHeroIdsStr: '' };
  answerOf('ProtoQinHuangTreasure_TreasureCollectOrHuntReq', request, context);
  // The client keeps the value it receives last, so the last push counts. It must say 90: 80 would
  // mean that the player paid twice, and 100 that he paid nothing.
  const stamina = context.pushesBeforeReply.findLast(({ name }) => name === 'ProtoPlayer_PlayerSyncLocalAttrReq')!;
  expect(stamina.body).toMatchObject({ attrs: { [STAMINA]: 90 } });
  expect(countInBag(player, STAMINA)).toBe(90);
});

it('refuses orders that a team cannot carry out', () => {
  const water = { x: 0, y: 0 };
  // Goes down column 30 until it meets a cell on which no team can stand. The loop can also end at
  // the edge of its range without success, which the next line would show.
  for (let y = 100; y < 400 && canStand(water); y++) Object.assign(water, { x: 30, y });
  expect(canStand(water)).toBe(false);
  const near = { x: home.x + 5, y: home.y + 1 };
  // The orders are functions, so that they run one after the other in the loop below and a failure
  // is reported with the name of its case.
  const cases: [string, number, () => unknown][] = [
    ['a cell in the water', Text.NO_TARGET, () => send(water)],
    ['a cell outside the map', Text.NO_TARGET, () => send({ x: -1, y: 700 })],
    ['an ambush in a peaceful area', Text.PEACEFUL_START_AREA, () => send(near, { status: Errand.AMBUSH })],
    [
      'a plot that is not next to the own land',
      Text.PLOT_NOT_TAKEN,
      () => send({ x: 64, y: 288 }, { collectOrHuntType: 2 }),
    ],
    ['a march of another player', Text.NO_TARGET, () => ask('RecallMarch', { heroIdsStr: 'x' })],
  ];
  for (const [what, errno, attempt] of cases) expect(attempt(), what).toBe(errno);
  // None of the refused orders may leave a march behind.
  expect(march()).toBeUndefined();
});

/** Puts a team of another realm on a cell. */
function stranger(at: Point, status = MarchStatus.STATIONED): March {
  const [group] = Object.values(groupsOf(rival).all);
  const made = newMarch(rival, group, placeOfArea(homeOf(REALMS[1])), server.now);
  // The realm of the leader decides who is an enemy. The rival lives in the same world as the
  // player, and without this line his team would count as a friend.
  made.leader.server = REALMS[1];
  return saveMarch(server, made, { status, at: cellCentre(at.x, at.y), target: at });
}

it('a shared place shows what is really there', () => {
  const share = (lineId: number, lineValue: string) =>
    answerOf(
      'ProtoChat_ChatReq',
      { channelId: ChatTypeInterface.CHAT_TYPE_KFZC, text: 'A chest', lineId, lineValue, receiverUid: 0n },
      new Context(server, player),
    );
  const [monster, resource] = [ElementType.MONSTER, ElementType.RESOURCE].map((kind) => nearest(kind));
  const { name, lv } = siteRow(siteAt(server, monster)!);
  const value = `${monster.x},${monster.y}`;
  const [TARGET, MONSTER] = [2, 11];
  // The server writes the description itself from what stands on the cell, and drops the text "A
  // chest" that the client sent along.
  for (const line of [TARGET, MONSTER])
    expect(share(line, value)).toMatchObject({
      chatMessages: [{ text: '', lineValue: value, params: ['Lord 7', `[${value}] ${name} Lv.${lv}`] }],
    });
  // A resource announced as a monster and a cell outside the map are both refused, which shows as
  // a number instead of an answer.
  expect([share(MONSTER, `${resource.x},${resource.y}`), share(TARGET, '-1,5')]).toEqual([
    expect.any(Number),
    expect.any(Number),
  ]);
});

it('enemies fight when they meet, unless one of them is protected', () => {
  const at = { x: 64, y: 200 };
  while (!canStand(at)) at.x++;
  const enemy = stranger(at);
  enemy.power = 1;
  // While the protection lasts, the order itself is refused, so no team leaves.
  enemy.coverUntil = server.now + 60;
  expect(send(at)).toBe(Text.MARCH_PROTECTED);
  enemy.coverUntil = 0;
  send(at);
  const { key: heroIdsStr } = Object.values(marchesOn(server)).find(({ leader }) => leader.uid === player.uid)!;
  const banner = [...table('SHOP').values()].find(({ type }) => type === 108)!;
  bagOf(player)[parseRewards(banner.item)[0].id] = 1;
  const hoist = () => ask('UseProtectiveCover', { heroIdsStr, itemId: parseRewards(banner.item)[0].id });
  expect(
    [hoist(), countInBag(player, parseRewards(banner.item)[0].id)],
    'a team cannot be protected on its way to an attack',
  ).toEqual([NO_PROTECTION_TEXT, 1]);
  // Runs the server's steps without moving the time. The alarm must reach the attacked player
  // while the enemy is still on the way, and no one else.
  passSecond(server);
  expect(pushed.filter(({ name }) => name.includes('Alarm'))).toEqual([
    expect.objectContaining({ to: rival.uid, body: { alarmStatus: true } }),
  ]);
  const own = Object.values(marchesOn(server)).find(({ leader }) => leader.uid === player.uid)!;
  clock(own.until - server.now);
  expect([own.fight!.won, enemy.fight!.won]).toEqual([true, false]);
  // Each mail names the opponent of its receiver in the title and as the first value. The last
  // value is Lord 7 in both mails.
  expect(pushed.filter(({ name }) => name === 'ProtoMail_MailPushReq')).toMatchObject([
    { to: rival.uid, body: { mailType: 0, mail: { mailTitle: 'Lord 7', content: `Lord 7,${at.x},${at.y},Lord 7` } } },
    { to: player.uid, body: { mailType: 0, mail: { mailTitle: 'Lord 8', content: `Lord 8,${at.x},${at.y},Lord 7` } } },
  ]);
  // A fight has its result at once but lasts a few seconds, and only then do the teams go on. The
  // winner stays on the open ground, while the loser goes home.
  clock(5);
  expect(own.status).toBe(MarchStatus.STATIONED);
  expect(enemy.status).toBe(MarchStatus.RETURNS);
});

const openGround = (): Point => {
  const at = { x: 64, y: 200 };
  while (!canStand(at)) at.x++;
  return at;
};
const own = () => Object.values(marchesOn(server)).find(({ leader }) => leader.uid === player.uid)!;

it.each([
  ['at its own speed', 1, {}, false],
  ['with a paid speed-up', 2, {}, false],
  ['with a paid speed-up, even after a recall', 2, {}, true],
  ['to a legendary hero', 1, { legend: { type: 1, life: 1e9, wave: 1 } }, false],
])('a team that gets a new target continues from its position: %s', (_how, haste, site, isCalledBack) => {
  const other = nearest(ElementType.MONSTER, isWeakest);
  // Makes the monster a legendary hero if the case has a `legend`; otherwise nothing is added to
  // the site.
  Object.assign(siteAt(server, other)!, site);
  send(openGround());
  const { speed } = own();
  const drum = [...table('SHOP').values()].find(({ type }) => type === 106)!;
  bagOf(player)[parseRewards(drum.item)[0].id] = 1;
  clock(5);
  if (haste > 1) ask('SpeedMarching', { heroIdsStr: own().key, shopId: drum.id });
  clock(5);
  if (isCalledBack) ask('RecallMarch', { heroIdsStr: own().key });
  const before = placeAt(own(), server.now);
  expect(send(other)).toBeUndefined();
  // The new way must begin where the team was at that moment. If it began at home, the team would
  // jump back by ten seconds of marching.
  expect(distanceBetween(placeAt(own(), server.now), before)).toBeLessThan(1);
  // A march to a legendary hero has the fixed speed 300, whatever the team's own speed is. In the
  // other cases the paid factor stays: with a factor of 2 the team keeps twice its first speed,
  // even if it was recalled in between.
  expect(own().speed).toBe('legend' in site ? 300 : haste * speed);
});

it('a team that has searched a ruin then gathers at its normal speed', () => {
  const target = nearest(ElementType.RESOURCE);
  send(nearest(ElementType.RUIN));
  // Taken before the team reaches the ruin, so it is the normal rate. The search uses another one,
  // which must not remain when the team goes on to a resource.
  const { rate } = own();
  clock(own().until - server.now + 1);
  expect([own().status, own().rate === rate]).toEqual([MarchStatus.COLLECTS, false]);
  send(target);
  clock(own().until - server.now);
  expect(own()).toMatchObject({ status: MarchStatus.COLLECTS, rate });
});

it.each([
  ['comes home when its resource has gone', ElementType.RESOURCE, {}, MarchStatus.RETURNS],
  ['comes home when its monster has gone', ElementType.MONSTER, {}, MarchStatus.RETURNS],
  ['comes home when its enemy has gone', 0, {}, MarchStatus.RETURNS],
  ['stays on open ground', undefined, {}, MarchStatus.STATIONED],
  ['stays in ambush', undefined, { status: Errand.AMBUSH }, MarchStatus.AMBUSHES],
])('a team %s', (_what, kind, order, status) => {
  // The kinds 0 and undefined both lead to open ground; the next line puts an enemy there for 0
  // alone. Monsters are limited to id 2001, since the player may not attack stronger ones yet.
  const target = kind ? nearest(kind, ({ id }) => kind !== ElementType.MONSTER || id === 2001) : openGround();
  const enemy = kind === 0 ? stranger(target) : undefined;
  groupsOf(player).all[1].name = 'Van';
  expect(send(target, order)).toBeUndefined();
  // The target must disappear after the order. If it were gone before, the order would go to an
  // empty cell and the team would have no reason to turn back.
  if (kind) removeSite(server, cellKey(target.x, target.y));
  if (enemy) saveMarch(server, enemy, { target: { x: 1, y: 1 } });
  clock(own().until - server.now);
  expect(own().status).toBe(status);
  const cards = pushed.filter(
    ({ to, body }) => to === player.uid && (body as { noticeId?: number }).noticeId === TURNS_BACK_NOTICE,
  );
  expect(cards).toHaveLength(status === MarchStatus.RETURNS ? 1 : 0);
  // The hunt took 10 stamina at the start and has to return them. The other orders cost none, so
  // 100 is right for every case.
  expect(countInBag(player, STAMINA), 'the stamina of a hunt that does not take place is given back').toBe(100);
});

it('a team that wins against an ambush continues its pursuit', () => {
  const prey = stranger(openGround());
  // With speed 1 the prey hardly moves, so the pursuers can catch up, and with power 1 it loses.
  Object.assign(prey, { power: 1, speed: 1 });
  walk(server, prey, cellCentre(64, 280), server.now, { target: { x: 64, y: 280 } });
  // The key of the other march makes this a pursuit of that team, not a march to the given cell.
  send(home, { otherHeroIdsStr: prey.key });
  // A copy with its own key becomes a second, independent enemy. Without the copy, the prey itself
  // would turn into the ambush.
  const hidden = Object.assign(structuredClone(prey), { key: 'hidden', status: MarchStatus.AMBUSHES });
  saveMarch(server, hidden);
  clock(2);
  fight(server, hidden, own(), server.now, FightKind.FROM_AMBUSH);
  clock(5);
  expect(own()).toMatchObject({ status: MarchStatus.MOVES, follows: prey.key });
  // The prey keeps moving, so one jump to `until` need not end the pursuit. The loop stops at the
  // next fight, or after 20 steps. It also relies on the fight with the ambush being cleared from
  // the march by now.
  for (let i = 0; i < 20 && !own().fight; i++) clock(own().until - server.now);
  expect(own().fight).toMatchObject({ won: true, against: prey.key });
});

it('a team that has beaten another one returns home and does not take over its target', () => {
  const monster = nearest(ElementType.MONSTER, ({ id }) => id === 2005);
  const enemy = stranger({ x: 64, y: 200 });
  Object.assign(enemy, { power: 1, speed: 1 });
  walk(server, enemy, cellCentre(monster.x, monster.y), server.now, { target: monster });
  // The player could not hunt this monster yet. The order is accepted because it names the enemy's
  // march and so is an attack on that team.
  expect(send(monster, { otherHeroIdsStr: enemy.key })).toBeUndefined();
  const own = Object.values(marchesOn(server)).find(({ leader }) => leader.uid === player.uid)!;
  for (let i = 0; i < 20 && !own.fight; i++) clock(own.until - server.now);
  expect([own.fight?.won, own.fight?.against]).toEqual([true, enemy.key]);
  clock(5);
  // The victory was over the team only: no hunted level is counted, and the monster is still on
  // its cell.
  expect([own.status, countInBag(player, HUNTED_LEVEL), siteAt(server, monster)?.id]).toEqual([
    MarchStatus.RETURNS,
    0,
    2005,
  ]);
});

it('a team that is attacked during its fight with a monster still returns home with the loot', () => {
  send(nearest(ElementType.MONSTER, isWeakest));
  const own = march()!;
  own.power = 1e9;
  clock(own.until - server.now);
  // The goods are on the march as soon as the fight with the monster begins, so the second fight
  // could overwrite or lose them.
  expect([own.status, own.fight?.kind, own.goods !== '']).toEqual([MarchStatus.FIGHTS, FightKind.MONSTER, true]);
  fight(server, Object.assign(stranger(own.target), { power: 1 }), own, server.now);
  clock(5);
  expect(own.status).toBe(MarchStatus.RETURNS);
});

it('an error in the step of one team changes nothing and does not stop the other teams', () => {
  const errors: unknown[] = [];
  server.report = (error) => errors.push(error);
  const broken = stranger({ x: 64, y: 200 });
  // Without a home cell, the step that sends this team home fails one second from now.
  saveMarch(server, broken, {
    status: MarchStatus.FIGHTS,
    next: Next.GO_HOME,
    until: server.now + 1,
    homeCell: null as never,
  });
  const target = nearest(ElementType.RESOURCE);
  send(target);
  const own = Object.values(marchesOn(server)).find(({ leader }) => leader.uid === player.uid)!;
  clock(own.until - server.now);
  // The error is reported once, the broken march keeps the status it had before the step, and the
  // player's team still arrives in the same pass.
  expect([errors.length, broken.status, own.status]).toEqual([1, MarchStatus.FIGHTS, MarchStatus.COLLECTS]);
});

it('a team that arrives during a fight for its target waits and then fights the winner', () => {
  // The site needs enough goods for the team to be still gathering when both enemies have come.
  const target = nearest(ElementType.RESOURCE, (site) => site.left > 5000);
  send(target);
  const own = march()!;
  clock(own.until - server.now);
  // Places an enemy that is already at the target but arrives only after the given seconds, as its
  // way has no length. Both enemies come from the same group of the rival, so each gets a key of
  // its own from its power.
  const comes = (power: number, seconds: number) => {
    const enemy = stranger({ x: 1, y: 1 });
    Object.assign(enemy, { power, key: `${power}`, leader: { ...enemy.leader, name: `Foe ${power}` } });
    const place = cellCentre(target.x, target.y);
    const way = [place, place];
    return saveMarch(server, enemy, { status: MarchStatus.MOVES, target, way, until: server.now + seconds });
  };
  comes(1, 5);
  const strong = comes(1e9, 6);
  clock(7);
  // At second 7 the fight that began at second 5 still goes on. The strong enemy, due at second 6,
  // has to wait and so still counts as moving.
  expect([own.fight?.won, strong.status]).toEqual([true, MarchStatus.MOVES]);
  attributesOf(player)[GOLD] = 1000;
  const drum = [...table('SHOP').values()].find(({ type }) => type === 106)!;
  // A team that is waiting at its target cannot be hurried, and the refused purchase must not cost
  // any gold.
  expect(() => hasten(new Context(server, player), strong, drum.id)).toThrow(`refused with ${Text.NO_TARGET}`);
  expect(attributesOf(player)[GOLD]).toBe(1000);
  clock(3);
  // At second 10 the first fight is over, and the waiting enemy has fought the winner.
  expect([own.fight?.won, strong.fight?.won]).toEqual([false, true]);
  clock(5);
  expect([own.status, strong.status]).toEqual([MarchStatus.RETURNS, MarchStatus.COLLECTS]);
});

it("the owner of a raided cart is warned, and receives the result and the raider's name at once", () => {
  sendCart(server, player, Object.keys(heroesOf(player)).slice(0, 1), 1);
  const cart = march()!;
  cart.power = 1;
  const [group] = Object.values(groupsOf(rival).all);
  const raid = () => {
    const request = { groupUid: group.uid, otherHeroIdsStr: cart.key, destinationCoordinateInfo: cell(home) };
    return answerOf('ProtoQinHuangTreasure_TreasureCollectOrHuntReq', request, new Context(server, rival));
  };
  // The cart is still close to its home, where attacks are forbidden. After 300 seconds it has
  // left the peaceful area.
  expect(raid()).toBe(PEACEFUL_AREA_TEXT);
  clock(300);
  expect(raid()).toBeUndefined();
  const raider = Object.values(marchesOn(server)).find(({ leader }) => leader.uid === rival.uid)!;
  clock(1);
  expect(pushed.map(({ body }) => body)).toContainEqual({ noticeId: 1001, textParams: ['your Handcart'] });
  clock(raider.until - server.now);
  const lastPush = (part: string) => pushed.findLast(({ to, name }) => to === player.uid && name.includes(part))?.body;
  expect(pushed).toContainEqual(expect.objectContaining({ to: player.uid, body: { alarmStatus: true } }));
  // One raid leaves the cart nine tenths of its reward.
  expect(lastPush('RouteInfo')).toMatchObject({ escortMarchInfos: [{ kidnapEscortNum: 1, rewardRate: 0.9 }] });
  expect(lastPush('EventLog')).toMatchObject({
    eventLog: [{ battleResult: 0, content: expect.stringMatching(/^Lord 8,/) }],
  });
  expect(lastPush('MailPush')).toMatchObject({ mail: { mailTitle: 'Lord 8' } });
});

it('a team in ambush attacks enemies who pass', () => {
  const target = { x: 64, y: 250 };
  while (!canStand(target)) target.x++;
  send(target);
  const own = march()!;
  const { x, y } = own.way[own.way.length - 1];
  const enemy = stranger(target, MarchStatus.AMBUSHES);
  // The ambush lies 300 to the left of the last point of the way. Its own target is another cell,
  // so the team is not simply attacking the enemy at its destination.
  Object.assign(enemy, { power: 1e9, at: { x: x - 300, y }, target: { x: 1, y: 1 } });
  // Stops one second before the arrival, so a fight by now can only come from the ambush.
  clock(own.until - server.now - 1);
  expect([own.fight, enemy.fight]).toMatchObject([
    { kind: FightKind.AMBUSHED, won: false },
    { kind: FightKind.FROM_AMBUSH, won: true },
  ]);
  expect(own.team.every(({ health }) => health === 0)).toBe(true);
});

it('teams of one server search a ruin together, but not with enemies', () => {
  const ruin = nearest(ElementType.RUIN);
  const [group] = Object.values(groupsOf(rival).all);
  // This team keeps the realm of the rival's own world, unlike those of `stranger`, and so counts
  // as a friend.
  const friend = newMarch(rival, group, home, server.now);
  const until = server.now + 1e4;
  const searches = { status: MarchStatus.COLLECTS, at: cellCentre(ruin.x, ruin.y), target: ruin, until };
  saveMarch(server, friend, searches);
  expect(send(ruin, { seen: { resourceId: siteAt(server, ruin)!.id, heroIdsStr: '' } })).toBeUndefined();
  clock(own().until - server.now);
  // Only the player is entered in `opened`, since the friend's team was put on the ruin without
  // arriving there.
  expect([own().status, siteAt(server, ruin)!.opened]).toEqual([MarchStatus.COLLECTS, [player.uid]]);
  ask('RecallMarch', { heroIdsStr: own().key });
  clock(own().until - server.now);
  friend.leader.server = REALMS[1];
  // The ruin contains enemies, so entering it means a fight, which is forbidden so near home.
  expect(send(ruin)).toBe(PEACEFUL_AREA_TEXT);
});

it('a winning team on its return march uses no potions until it gets a new target', () => {
  preferencesOf(player)[Setting.useBloodBottleRate] = 9000;
  bagOf(player)[ItemId.BANDAGES] = 1;
  send(nearest(ElementType.MONSTER, isWeakest));
  // Strong enough to beat the monster, but not without losses: the health has to fall below the
  // 9000 of the setting, or no potion would be due at all.
  own().power = 60_000;
  clock(own().until - server.now + 5);
  const tired = healthOf(own());
  expect([tired < 9000, own().status, countInBag(player, ItemId.BANDAGES)]).toEqual([true, MarchStatus.RETURNS, 1]);
  send(nearest(ElementType.RESOURCE));
  expect([healthOf(own()) > tired, countInBag(player, ItemId.BANDAGES)]).toEqual([true, 0]);
});

it.each([
  ['not without the setting', {}, 0],
  ['not after a defeat, if the setting excludes it', { [Setting.useBloodBottleRate]: 4000 }, 0],
  [
    'after a defeat, if the setting includes it',
    { [Setting.useBloodBottleRate]: 4000, [Setting.useBloodBottleType]: 2 },
    5000,
  ],
])('a defeated team uses potions by itself: %s', (_when, settings, health) => {
  Object.assign(preferencesOf(player), settings);
  Object.assign(bagOf(player), { [ItemId.BANDAGES]: 1, [ItemId.SURGEONS_CASE]: 1 });
  const target = { x: 64, y: 250 };
  while (!canStand(target)) target.x++;
  send(target);
  const own = march()!;
  stranger(target).power = 1e9;
  clock(own.until - server.now);
  clock(5);
  expect(healthOf(own)).toBe(health);
  // Only the surgeon's case is used after the defeat; the bandages stay in the bag in all three
  // cases.
  expect([bagOf(player)[ItemId.BANDAGES], bagOf(player)[ItemId.SURGEONS_CASE] ?? 0]).toEqual([1, health ? 0 : 1]);
});

it('an order is refused if the client showed something else on the cell', () => {
  const target = { x: 64, y: 250 };
  // The cell must also be without a site, because the client below claims to have seen neither a
  // resource nor a team there.
  while (!canStand(target) || siteAt(server, target)) target.x++;
  const other = stranger(target);
  const plot = { resourceId: 0, heroIdsStr: '' };
  expect(send(target, { seen: plot })).toBe(Text.HAS_CHANGED);
  expect(send(target, { seen: { resourceId: 1101, heroIdsStr: other.key } })).toBe(Text.HAS_CHANGED);
  // Players do not see ambushes of enemies.
  other.status = MarchStatus.AMBUSHES;
  expect(send(target, { seen: plot })).toBeUndefined();
});

it("plots must be connected to the realm's land, and plots that lose the connection are lost", () => {
  preferencesOf(player)[Setting.defaultQHType] = 2;
  // The cell of the home area with the smallest y. The plots are taken upwards from it, so each
  // one touches the one before.
  const [top] = areaCells(home).sort((a, b) => a.y - b.y);
  // Inside this test, `row` gives a cell and hides the imported function that reads tables.
  const row = (n: number) => ({ x: top.x, y: top.y - n });
  server.world.slice('plots', () => ({}));
  for (const n of [1, 2, 3]) {
    const context = new Context(server, player);
    context.player.slice('bag', () => ({}) as Record<string, number>)[ItemId.BOUNDARY_FLAG] = 1;
    // For the last plot, the player drags his team to the cell. Such a request does not contain the order to take the
    // plot.
    expect(send(row(n), { collectOrHuntType: n === 3 ? 0 : 2 }), `plot ${n}`).toBeUndefined();
    clock(600);
  }
  const plots = () =>
    (
      ask('GetPlayerOccupySpaceInfo', {}) as {
        treasureOccupySpaceInfo: { occupySpaceInfoMap: Record<string, { x: number[] }> }[];
      }
    ).treasureOccupySpaceInfo[0].occupySpaceInfoMap;
  // The map is keyed by y, and JavaScript lists such number keys in ascending order, so the plot
  // farthest up comes first.
  expect(Object.keys(plots()).map(Number)).toEqual([3, 2, 1].map((n) => row(n).y));
  const legion = foundLegion(server, player, { name: 'Wolves', tag: 'WLV', flag: '1100:1:#ffffff' });
  const ranked = () => legionRanking(new Context(server, player), 202, 9)?.templateRank;
  expect(ranked()).toMatchObject([{ param: expect.stringMatching(/^Wolves:.*:1$/), addData: String(legion.uid) }]);
  clock(7 * DAY);
  const prizes = mailboxOf(player, server.now).mails.filter(({ title }) => title === 'Plot Ranking');
  expect(prizes).toMatchObject([{ text: '1', rewards: awardFor(139, 1)!.reward }]);
  // Gives up only the plot next to the home. The other two were connected through it and are lost
  // as well, which also empties the ranking.
  expect(ask('GiveUpTreasureOccupySpace', { coordinateInfo: [cell(row(1))] })).toMatchObject({ serverId: OWN_REALM });
  expect([plots(), ranked()]).toEqual([{}, []]);
});

it('when hardly any land is free, all plots are freed on the next day, and their holders still get the weekly prize', () => {
  const [top] = areaCells(home).sort((a, b) => a.y - b.y);
  const rows: Rows = new Map();
  // Marks as taken each cell below `last` on which a team can stand, enters the player as the
  // holder of one of them, and lets a day pass. It returns the holders that remain: with 100 rows
  // the player keeps his plot, with 190 the land is freed.
  const fill = (last: number) => {
    for (let x = 0; x < 128; x++) for (let y = 0; y < last; y++) if (canStand({ x, y })) setPlot(rows, x, y, true);
    const taken = { rows: Object.fromEntries(rows), takers: { [cellKey(top.x, top.y - 1)]: player.uid }, changed: 0 };
    Object.assign(
      server.world.slice('plots', () => ({})),
      { [OWN_REALM]: taken },
    );
    clock(DAY);
    // Reads the slice again instead of using `taken`, because the server may have put a new object
    // in its place.
    const { takers } = server.world.slice('plots', () => ({}) as Record<number, typeof taken>)[OWN_REALM];
    return Object.values(takers);
  };
  const letters = (title: string) => mailboxOf(player, server.now).mails.filter((mail) => mail.title === title);
  expect(fill(100)).toEqual([player.uid]);
  expect(fill(190)).toEqual([]);
  expect(letters('The land is free again').length).toBe(1);
  // Another realm takes plots before the ranking.
  const [some] = areaCells(placeOfArea(homeOf(REALMS[1]))).sort((a, b) => a.y - b.y);
  occupy(server, { target: { x: some.x, y: some.y - 1 }, leader: { server: REALMS[1], uid: 0 } });
  // Two weeks contain the weekly ranking more than once. Still, the player gets just one prize,
  // for the week in which he held his plot.
  for (let day = 0; day < 14; day++) clock(DAY);
  expect(letters('Plot Ranking').map(({ text }) => text)).toEqual(['1']);
});

it('a plot taken from another realm is held for half a day', () => {
  const [{ x, y }] = areaCells(home).sort((a, b) => a.y - b.y);
  const rows: Rows = new Map();
  setPlot(rows, x, y - 1, true);
  const theirs = { rows: Object.fromEntries(rows), takers: {}, changed: 0 };
  Object.assign(
    server.world.slice('plots', () => ({})),
    { [REALMS[1]]: theirs },
  );
  bagOf(player)[ItemId.BOUNDARY_FLAG] = 1;
  // Players who have the map open receive changes of plots.
  ask('GetAllMarchRouteInfo', {});
  send({ x, y: y - 1 }, { collectOrHuntType: 2 });
  // The flag is used up when the plot is taken, not when the team leaves.
  expect(countInBag(player, ItemId.BOUNDARY_FLAG)).toBe(1);
  clock(600);
  const held = () =>
    (ask('GetTreasureOccupySpaceInfo', {}) as { treasureOccupySpaceInfo: object[] }).treasureOccupySpaceInfo[0];
  // A text such as "64_199", as in the messages of plots. It hides the imported `cellKey`, whose
  // keys are numbers.
  const cellKey = `${x}_${y - 1}`;
  expect(held()).toMatchObject({ occupyTemporaryCoordinateInfoMap: { [cellKey]: expect.any(Number) } });
  expect(countInBag(player, ItemId.BOUNDARY_FLAG)).toBe(0);
  clock(12 * HOUR);
  expect(held()).toMatchObject({ occupyTemporaryCoordinateInfoMap: {} });
  const { body } = pushed.findLast(({ name }) => name.includes('UpdateOccupySpace'))!;
  // A time of 0 tells clients who have the map open that the plot is no longer held.
  expect(body).toMatchObject({ occupyTemporaryCoordinateInfoMap: { [cellKey]: 0 } });
  const mayGiveUp = pushed.findLast(({ to, name }) => to === player.uid && name.includes('GetPlayerOccupySpace'))!;
  expect(mayGiveUp.body).toEqual({ treasureOccupySpaceInfo: [expect.objectContaining({ occupySpaceInfoMap: {} })] });
});

it('shows a summoned monster only to the player who has summoned it', () => {
  const HORN = 30112;
  const WHISTLE = 30161;
  Object.assign(bagOf(player), { [HORN]: 5, [WHISTLE]: 1 });
  // The level is the middle part of the text, as in "0:3:0" for level 3. Level 0 sends an empty
  // text, for an item without a choice of level.
  const blow = (level: number, itemId = HORN) => {
    const itemInfo = [{ itemId, num: 1n, buyNum: 0, shopId: 0 }];
    const use = { itemInfo, itemDefStr: level ? `0:${level}:0` : '' };
    return answerOf('ProtoItem_ItemUseItemReq', use, new Context(server, player));
  };
  const called = () => {
    const answer = ask('GetSpecialQinHuangTreasureInfo', {}) as {
      specialQinHuangTreasureInfo: { treasureType: number; destinationInfo: object[] }[];
    };
    return answer.specialQinHuangTreasureInfo.find(({ treasureType }) => treasureType === 3)!.destinationInfo;
  };
  expect(blow(11)).toBeTypeOf('number');
  blow(3);
  expect(called()).toMatchObject([{ itemId: HORN, npcLv: 3 }]);
  // One of five horns is gone: the refused call for level 11 has cost nothing.
  expect(countInBag(player, HORN)).toBe(4);
  for (const level of [5, 2, 4]) {
    // A second between the calls gives the monsters different times, so the expected order, newest
    // first, is certain.
    clock(1);
    blow(level);
  }
  expect(called()).toMatchObject([4, 2, 5, 3].map((npcLv) => ({ npcLv })));
  blow(0, WHISTLE);
  expect(called()).toContainEqual(expect.objectContaining({ itemId: WHISTLE, npcLv: 1 }));
  player = rival;
  expect(called()).toEqual([]);
});

it('the finder of a tracked monster receives its health after a fight with another player', () => {
  const target = nearest(ElementType.MONSTER, isWeakest);
  const key = cellKey(target.x, target.y);
  const monster = { name: 'Raider', leader: 1, level: 1, power: 1e6, quality: 1, drop: '', since: 0 };
  // Connects the two sides of a tracked monster: the site names its finder here, and the finder's
  // slot below names the cell.
  Object.assign(siteAt(server, target)!, {
    quarry: { ...monster, finder: rival.uid, legion: 0, slot: 0, helpers: [] },
  });
  hunterOf(rival).slots = [{ ...monster, status: 11, cell: key }];
  send(target);
  // Half the power of the monster: enough to hurt it, but not to remove it, so that there is a
  // remaining health to report.
  march()!.power = 5e5;
  clock(march()!.until - server.now);
  const news = pushed.find(({ to, name }) => to === rival.uid && name.includes('HunterReturnMonster'));
  const { health } = siteAt(server, target)!;
  expect(health).toBeLessThan(7000);
  expect(news?.body).toMatchObject({ monsterHunter: { wildMonsterHPRate: String(health), factionHelpNum: 1 } });
});

it('a summoned monster is reserved for its player for ten minutes', () => {
  const monster = nearest(ElementType.MONSTER, isWeakest);
  Object.assign(siteAt(server, monster)!, { called: { by: rival.uid, item: ItemId.HUNTING_HORN, at: server.now } });
  // The refusal comes before the payment, so the stamina is still 100.
  expect([send(monster), countInBag(player, STAMINA)]).toEqual([RESERVED_TEXT, 100]);
  clock(600);
  expect(send(monster)).toBeUndefined();
});
