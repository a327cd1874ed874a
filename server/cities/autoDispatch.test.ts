/*
 * Checks the automatic orders of troop groups from the outside: requests go in through `ask`, time
 * moves through `pass`, and the assertions read the group, the player's bag and the store of
 * unclaimed goods. Each test starts with a fresh player and server, which the helpers share
 * through two module variables. The usual course is to give orders, let seconds run so that they
 * take effect, then disturb them with a war, a cancellation or a lost goal. The imports without
 * names are needed for their effect, since request handlers and the rules for each kind of orders
 * are registered when a module loads.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { AutoState } from '../../src/citywar/AutoState';
import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { HeroState } from '../../src/citywar/HeroState';
import { DAY, HOUR } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import { CityState, Side } from '../../src/worldmap/cityRules';
import { attributesOf, FOOD, GOLD, LEVEL, SILVER, VIP_LEVEL } from '../player/attributes';
import { cityById } from './cities';
import { beginWar, endWar, handOver } from './cityWars';
import { joinWar } from './troopMoves';
import './cityBattles';
import { Context } from '../core/Context';
import '../field/autoMarches';
import './autoWars';
import './barracksRequests';
import './cityBattleRequests';
import '../troops/groupRequests';
import '../troops/warRequests';
import '../legion/legion';
import '../player/signRequests';
import './territory';
import { MarchStatus } from '../../src/fieldmap/rules';
import { marchesOn } from '../field/marches';
import { addSite, removeSite } from '../field/sites';
import { placeOfArea } from '../field/land';
import { homeOf, OWN_REALM } from '../field/realms';
import { cellKey } from '../../src/fieldmap/grid';
import { ItemId } from '../../src/core/testing/ids';
import { groupsOf, newGroup } from '../troops/groups';
import { heroesOf } from '../heroes/heroes';
import { type Legion, legionOf } from '../legion/legions';
import type { Player } from '../core/Player';
import { countInBag } from '../player/rewards';
import { passSecond } from '../core/seconds';
import { newPlayer } from '../testing/newPlayer';
import { type Ask, answerOf } from '../testing/answerOf';
import { type TestServer, worldOf } from '../testing/worldOf';

const CITY = 1;
/** Id of a monster that a player has tracked. */
const TRACKED_OUTLAW = 4001;
/** After this time a waiting group is paid. */
const SECONDS_PER_PAY = 600;
const STAGES_PER_CITY = 6;
let player: Player;
let server: TestServer;

/**
 * Builds a new context for each request from the present `server` and `player`, so it keeps
 * working after `beforeEach` has replaced them. A refused request comes back as a number, the id
 * of a text, and an accepted one as an object.
 */
const ask: Ask = (name, request) => answerOf(name, request, new Context(server, player));
/**
 * Looks the group up again at each call, so that an assertion sees its present state and not that
 * of an earlier moment.
 */
const group = () => groupsOf(player).all[1];
/**
 * Moves the clock and runs the server's work once per step. With the default step, 600 seconds
 * mean 600 runs, while `pass(DAY, DAY)` makes one jump with a single run, like a server that
 * starts again after a pause. The end is fixed beforehand, so a step that does not divide
 * `seconds` overshoots it.
 */
const pass = (seconds: number, step = 1) => {
  for (const end = server.now + seconds; server.now < end;) {
    server.now += step;
    passSecond(server);
  }
};
/**
 * Orders always go to group 1. The state must fit the request, because the server refuses a
 * `groupSet` whose `autoState` belongs to the other kind.
 */
const order = (state: AutoState, groupSet: object, delGroupUids: number[] = []) =>
  ask(state === AutoState.CITY ? 'ProtoGroups_GroupsAutoCitySetReq' : 'ProtoGroups_GroupsAutoQHSetReq', {
    groupUids: [1],
    delGroupUids,
    groupSet: { autoState: state, ...groupSet },
  });
/**
 * With `havePlayerSet` at 0 the group may also wait in a city that its legion does not own, which
 * matters in the tests where the player has no legion.
 */
const waitInCity = { cityIds: [CITY], fireSet: 1, havePlayerSet: 0, playerMinSet: 1 };
/** Gathers silver and wood at sites of level 3, also after a failed march. */
const gather = { monsterLvStr: '-1', resourceLvStr: '3:3', resourceStr: `${SILVER},${ItemId.WOOD}`, failContinue: 1 };
/** Goods that groups with automatic orders have collected for the player. */
const collected = () => ask('ProtoGroups_GroupsGetAllGroupsReq');

beforeEach(() => {
  player = newPlayer(7);
  server = worldOf(() => [player], { now: 1_700_049_600 });
  // The tests rely on these amounts: the gold pays for a slot, and the food feeds the group when
  // it sets out.
  Object.assign(attributesOf(player), { [LEVEL]: 24, [GOLD]: 1000, [VIP_LEVEL]: 2, [FOOD]: 1e6 });
  player.slice('campaign', () => ({
    [CITY]: { stars: Array(STAGES_PER_CITY).fill(3), heroStars: [], passedAt: 1, taken: [], step: false },
  }));
  // The group needs six entries in its list of heroes: the first five heroes of the new player,
  // and -1 for the last.
  const team = Object.keys(heroesOf(player)).slice(0, 5);
  groupsOf(player).all[1] = Object.assign(newGroup(player, 1), { name: 'Van', heroes: `${team.join(',')},-1` });
});

it('keeps a group in its city until its minutes are over, and pays it every ten minutes, also while the server was stopped', () => {
  expect(order(AutoState.CITY, { num: 30, citySet: waitInCity })).toMatchObject({ result: 1 });
  expect([group().state, collected().rewards]).toEqual([HeroState.CITY_AUTO, '']);
  const food = countInBag(player, FOOD);
  pass(SECONDS_PER_PAY);
  const firstPay = collected().rewards;
  expect([firstPay, countInBag(player, FOOD) < food]).toEqual([expect.stringMatching(/^3:10002:\d+/), true]);
  // The server was stopped for a day, so the group's orders for 30 minutes are over.
  pass(DAY, DAY);
  // One run after the long jump must make up for the two outstanding turns and also end the
  // orders.
  expect([group().state, group().auto, collected().autoGroupCityLog.length]).toEqual([HeroState.NORMAL, null, 4]);
  const silver = countInBag(player, SILVER);
  expect(ask('ProtoGroups_GroupsReceiveAutoGroupAwardReq', { type: AutoState.CITY })).toMatchObject({
    type: AutoState.CITY,
  });
  // Orders for 30 minutes hold three turns of ten minutes, so a first pay of 100 silver would mean
  // 300 here. The silver was counted just before the claim, which shows that the pay stays out of
  // the bag until then.
  expect(countInBag(player, SILVER)).toBe(silver + 3 * Number(/10002:(\d+)/.exec(firstPay)![1]));
  expect(collected().rewards).toBe('');
});

it('starts only with a possible city, a free slot and food; slots can be bought only in their order', () => {
  // A result of 0 means that the plan for this kind of orders has refused them. The fixture has
  // campaign progress for `CITY` but none for city 9.
  expect(order(AutoState.CITY, { num: 30, citySet: { ...waitInCity, cityIds: [9] } })).toMatchObject({ result: 0 });
  // Here the group may wait only in cities of its own legion, and the player has founded none.
  expect(order(AutoState.CITY, { num: 30, citySet: { ...waitInCity, havePlayerSet: 1 } })).toMatchObject({ result: 0 });
  attributesOf(player)[FOOD] = 0;
  expect(order(AutoState.CITY, { num: 30, citySet: waitInCity })).toMatchObject({ result: 0 });
  const unlock = (slot: number) =>
    ask('ProtoPlayer_PlayerGetComRwdSignReq', { key: 'autoGroupUnLock', value: `${slot}` });
  // The entries are evaluated from left to right, so slot 3 is asked for while slot 2 is still
  // locked, and is refused. Slot 2 is then sold for 200 of the 1000 gold, and the refusal has cost
  // nothing.
  expect([typeof unlock(3), typeof unlock(2), countInBag(player, GOLD)]).toEqual(['number', 'object', 800]);
});

it('sends a waiting group to the war of its legion, and back to its city afterwards', () => {
  ask('ProtoFaction_FactionCreateReq', { name: 'Wolves', iconName: 'WLV', iconStr: '1100:1:#ffffff' });
  const city = cityById(server, CITY)!;
  // The group must win its duels: a defeated group returns home at once.
  const luck = vi.spyOn(Math, 'random').mockReturnValue(0);
  // The truce for the war between servers lasts one more minute.
  Object.assign(server, { season: { issue: 1, start: server.now - DAY, end: server.now + DAY } });
  server.now += 8 * HOUR + 2340;
  order(AutoState.CITY, { num: 480, citySet: waitInCity });
  beginWar(server, city, legionOf({ server, player })!.uid);
  // Two seconds of the last minute of truce pass, so the group must still wait although the war
  // has begun. The 70 seconds below then go 12 seconds beyond the truce.
  pass(2);
  expect(group().state).toBe(HeroState.CITY_AUTO);
  pass(70);
  expect([group().state, group().place[2], city.troops.length]).toEqual([HeroState.CITY_WAR, Side.ATTACK, 1]);
  luck.mockRestore();
  endWar(server, city, true);
  pass(2);
  expect([group().state, city.state]).toEqual([HeroState.CITY_AUTO, CityState.PROTECTED]);
  // The group is no longer in a battle, so cancelling calls it home within the request and no
  // second has to pass.
  ask('ProtoGroups_GroupsCancelAutoGroupsReq', { groupUids: [1] });
  expect([group().state, group().auto]).toEqual([HeroState.NORMAL, null]);
});

it('lets a group that gets its orders during a war finish that war before it waits in the city', () => {
  ask('ProtoFaction_FactionCreateReq', { name: 'Wolves', iconName: 'WLV', iconStr: '1100:1:#ffffff' });
  const city = cityById(server, CITY)!;
  const luck = vi.spyOn(Math, 'random').mockReturnValue(0);
  ask('ProtoCityWar_CityWarEnterReq', { cityId: CITY });
  ask('ProtoCityWar_CityWarDispatchGroupReq', { patchType: Side.ATTACK, groupUid: 1 });
  pass(2);
  order(AutoState.CITY, { num: 480, citySet: waitInCity });
  pass(2);
  // The count of troops matters as much as the state: the orders must not make the group join the
  // same war a second time.
  expect([group().state, city.troops.length]).toEqual([HeroState.CITY_WAR, 1]);
  ask('ProtoGroups_GroupsCancelAutoGroupsReq', { groupUids: [1] });
  // Cancelling takes the orders away at once but leaves the group in its battle, so orders for the
  // field map are refused with the text for a fighting team.
  expect([group().auto, order(AutoState.RMAP, { num: 4, qhSet: gather })]).toEqual([null, Text.TEAM_FIGHTS]);
  expect([group().state, city.troops.length], 'the group fights on without orders').toEqual([HeroState.CITY_WAR, 1]);
  // The cancellation has marked the group to go home after the war. New orders for cities must
  // prevail over that, so it has to end up waiting in a city.
  order(AutoState.CITY, { num: 480, citySet: waitInCity });
  luck.mockRestore();
  endWar(server, city, true);
  pass(SECONDS_PER_PAY);
  expect(group().state).toBe(HeroState.CITY_AUTO);
});

it('lets a group whose orders are cancelled during a fight withdraw at once or return home after the war', () => {
  ask('ProtoFaction_FactionCreateReq', { name: 'Wolves', iconName: 'WLV', iconStr: '1100:1:#ffffff' });
  const city = cityById(server, CITY)!;
  handOver(server, city, legionOf({ server, player })!.uid);
  city.level = 1e6;
  order(AutoState.CITY, { num: 480, citySet: waitInCity });
  const cancelInWar = () => {
    joinWar(server, city, { uid: 9 } as Legion, { player: 0, group: 0, side: Side.ATTACK, power: 1 });
    pass(5);
    expect(group().second).toBe(HeroCityWarState.COMBAT);
    ask('ProtoGroups_GroupsCancelAutoGroupsReq', { groupUids: [1] });
    expect(group().state).toBe(HeroState.CITY_WAR);
  };
  cancelInWar();
  // The end of the war itself sends the group home, so the state is checked without letting a
  // second pass.
  endWar(server, city, false);
  expect(group().state).toBe(HeroState.NORMAL);
  order(AutoState.CITY, { num: 480, citySet: waitInCity });
  cancelInWar();
  // The player need not wait for the end of the war: calling the group back takes it out of the
  // fight immediately.
  ask('ProtoGroups_GroupsSetBackReq', { groupUid: 1 });
  expect(group().state).toBe(HeroState.NORMAL);
});

it('sends a waiting group into battle before a city without guards is lost', () => {
  ask('ProtoFaction_FactionCreateReq', { name: 'Wolves', iconName: 'WLV', iconStr: '1100:1:#ffffff' });
  const city = cityById(server, CITY)!;
  handOver(server, city, legionOf({ server, player })!.uid);
  // Without a garrison the waiting group is all that can hold the city, so it would be lost if the
  // group joined too late.
  city.garrison = 0;
  order(AutoState.CITY, { num: 30, citySet: waitInCity });
  joinWar(server, city, { uid: 9 } as Legion, { player: 0, group: 0, side: Side.ATTACK, power: 1 });
  // The group joins at once, so it does not matter whether wars or automatic orders run first in the next second.
  expect(group().state).toBe(HeroState.CITY_WAR);
  pass(5);
  expect([group().state, city.state]).toEqual([HeroState.CITY_WAR, CityState.FOUGHT_FOR]);
});

it('keeps a group in a war after its minutes are over, and sends it home when the war ends', () => {
  ask('ProtoFaction_FactionCreateReq', { name: 'Wolves', iconName: 'WLV', iconStr: '1100:1:#ffffff' });
  const city = cityById(server, CITY)!;
  handOver(server, city, legionOf({ server, player })!.uid);
  order(AutoState.CITY, { num: 10, citySet: waitInCity });
  // Ten minutes of orders are 600 seconds, so 20 are left when the war begins. The 60 seconds that
  // follow run 40 beyond the end of the orders.
  pass(SECONDS_PER_PAY - 20);
  beginWar(server, city, 0);
  city.army = { id: 1, at: server.now, defenders: {}, more: 1 };
  pass(60);
  // `left` is 0 but `auto` is still set: the orders have run out and wait for the end of the war
  // before they are removed.
  expect([group().state, group().auto?.left]).toEqual([HeroState.CITY_WAR, 0]);
  const earned = collected().rewards;
  pass(SECONDS_PER_PAY);
  // A further ten minutes would be worth another pay under running orders. The rewards must stay
  // the same, since the group now stays just for the war.
  expect([group().state, collected().rewards]).toEqual([HeroState.CITY_WAR, earned]);
  endWar(server, city, false);
  pass(1);
  expect([group().state, group().auto]).toEqual([HeroState.NORMAL, null]);
});

it('feeds a group once for the barracks, and lets it go from there to a war and to the field map', () => {
  ask('ProtoFaction_FactionCreateReq', { name: 'Wolves', iconName: 'WLV', iconStr: '1100:1:#ffffff' });
  const before = countInBag(player, FOOD);
  ask('ProtoFaction_FactionAssembleArmyReq', { groupUid: 1 });
  const food = countInBag(player, FOOD);
  expect(food).toBeLessThan(before);
  expect(group().state).toBe(HeroState.CAMP);
  ask('ProtoCityWar_CityWarEnterReq', { cityId: CITY });
  const sent = ask('ProtoCityWar_CityWarDispatchGroupReq', { patchType: Side.ATTACK, groupUid: 1 });
  const isThere = [expect.objectContaining({ cityId: CITY }), HeroState.CITY_WAR, food];
  // The food is the same as after the move to the barracks, so the group was not fed again for the
  // war.
  expect([sent, group().state, countInBag(player, FOOD)]).toEqual(isThere);
  const orders = { resourceStr: '-1', resourceLvStr: '-1', monsterLvStr: '1:1', failContinue: 0 };
  // No second has passed since the group was sent to the war, and it may still leave. In the test
  // above where the fight had gone on for some seconds, such orders were refused.
  expect(order(AutoState.RMAP, { num: 1, qhSet: orders })).toMatchObject({ result: 1 });
  expect(group()).toMatchObject({ state: HeroState.NORMAL, auto: { state: AutoState.RMAP } });
});

it('gathers on the field map in one march after another, and keeps the goods until they are claimed', () => {
  pass(1);
  expect(order(AutoState.RMAP, { num: 2, qhSet: gather })).toMatchObject({ result: 1 });
  pass(2);
  // `left` is lowered when a march starts, not when it ends, so 1 of 2 remains while the first is
  // under way.
  expect(group()).toMatchObject({ state: HeroState.RMAP, auto: { left: 1, most: 2 } });
  const silver = countInBag(player, SILVER);
  // Each round jumps 300 seconds with one run of the server. The limit of 400 rounds, 120,000
  // seconds in all, makes the test fail instead of looping forever if the orders never end.
  for (let i = 0; i < 400 && group().auto; i++) pass(300, 300);
  expect([group().state, group().auto, countInBag(player, SILVER)]).toEqual([HeroState.NORMAL, null, silver]);
  expect(collected().qHRewardStr).toMatch(/^3:1000[24]:\d+/);
});

it('attacks only monsters that every player may attack, even if others are nearer', () => {
  pass(1);
  const { x, y } = placeOfArea(homeOf(OWN_REALM));
  const tracked = { finder: 8, legion: 0, slot: 0, since: server.now, helpers: [] };
  // Puts four monsters found by another player into the cells right beside the player's home, from
  // `x + 1` to `x + 4`, so that a choice by distance alone would pick one of them.
  for (let i = 1; i < 5; i++)
    addSite(server, cellKey(x + i, y), {
      ...{ id: TRACKED_OUTLAW, left: 0, health: 10_000, opened: [] },
      quarry: { ...tracked, finderName: '', name: '', leader: 1, level: 1, power: 1, quality: 1, drop: '' },
    });
  order(AutoState.RMAP, { num: 1, qhSet: { ...gather, resourceLvStr: '-1', monsterLvStr: '1:1' } });
  pass(2);
  expect(group()).toMatchObject({ state: HeroState.RMAP, auto: { left: 0 } });
});

/**
 * Searches anew at each call, because a march changes its status and is followed by another. It
 * gives undefined when the player has no march.
 */
const march = () => Object.values(marchesOn(server)).find(({ leader }) => leader.uid === player.uid)!;

it('shows the expected goods from the start of a march until the group is called home', () => {
  const sentGoods: string[] = [];
  const push = (name: string, body: { qHExpectedRewardStr: string }) =>
    void (name === 'ProtoGroups_GroupsUpdateAutoInfoReq' && sentGoods.push(body.qHExpectedRewardStr));
  // The recording client has to be in place before the orders are given, or the message sent at
  // the start of the march would be missed.
  Object.assign(server, { everyone: [{ player, push }] });
  pass(1);
  order(AutoState.RMAP, { num: 2, qhSet: gather });
  pass(1);
  expect(sentGoods.at(-1)).toMatch(/^3:1000[24]:\d+$/);
  ask('ProtoGroups_GroupsRecallQHMarchReq', { groupUids: [1], type: 1 });
  expect(sentGoods.at(-1)).toBe('');
});

it('brings gathered goods home before the group waits in a city', () => {
  pass(1);
  order(AutoState.RMAP, { num: 2, qhSet: gather });
  pass(2);
  // `until` can lie between two whole seconds, so the wait is rounded up to be sure that the group
  // has arrived.
  pass(Math.ceil(march().until - server.now));
  pass(60);
  expect(march().status).toBe(MarchStatus.COLLECTS);
  const before = countInBag(player, SILVER) + countInBag(player, ItemId.WOOD);
  // Orders of the other kind first cancel those for the field map, which calls the group home. It
  // therefore stays on the map with its march returning, although the new orders have been
  // accepted.
  expect(order(AutoState.CITY, { num: 30, citySet: waitInCity })).toMatchObject({ result: 1 });
  expect([group().state, march().status]).toEqual([HeroState.RMAP, MarchStatus.RETURNS]);
  // Goods and time of arrival are read now, since the march may be gone once the group is home.
  const { goods, until } = march();
  pass(Math.ceil(until - server.now) + 1);
  // The march no longer belongs to orders for the field map, so its goods go into the bag and not
  // into the store. For goods such as `3:10002:120` the third part, 120, is the amount. Silver and
  // wood are added up because the site may give either.
  expect(countInBag(player, SILVER) + countInBag(player, ItemId.WOOD) - before).toBe(Number(goods.split(':')[2]));
  // All 30 minutes are left, so the way home has not used up the time in the city.
  expect(group()).toMatchObject({ state: HeroState.CITY_AUTO, auto: { left: 30 } });
  pass(SECONDS_PER_PAY);
  expect(collected().rewards).toMatch(/^3:10002:/);
});

it('returns home when another player has taken the goal, and starts the next march', () => {
  pass(1);
  order(AutoState.RMAP, { num: 2, qhSet: gather });
  pass(2);
  const { target, until } = march();
  // Takes the site away while the group is still on its way, as if somebody else had emptied it
  // first.
  removeSite(server, cellKey(target.x, target.y));
  pass(Math.ceil(until - server.now) + 2);
  expect(march().status).toBe(MarchStatus.RETURNS);
  pass(Math.ceil(march().until - server.now) + 2);
  // The failed march has used up one of the two, and starting the next brings `left` to 0. The
  // orders go on because one march was left and `gather` allows them to continue after a failure.
  expect([group().auto?.left, march().status]).toEqual([0, MarchStatus.MOVES]);
});
