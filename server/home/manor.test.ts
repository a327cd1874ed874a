/*
 * Plays requests of one test player against a city and checks the replies, his attributes and his
 * bag. `city` gives each test a fresh player and helpers that share his state, and tests change
 * `own`, the bag or the plots directly to set up a situation. Time passes only when a test sets
 * `server.now`, which counts seconds. Nothing completes by itself then: the next request settles
 * what has become due, so a test moves the clock first, asks, and only then reads levels or
 * points. The imports without names load the modules whose requests are sent here.
 */
import { expect, it } from 'vitest';
import { DAY, HOUR } from '../../src/core/day';
import {
  attributesOf,
  FOOD,
  GOLD,
  LEVEL,
  PROSPERITY,
  PROSPERITY_POINTS as POINTS,
  SILVER,
  TERRITORY,
} from '../player/attributes';
import { ItemId } from '../../src/core/testing/ids';
import { privilegeOf } from '../shop/cards';
import { landsOf, researchOf } from './city';
import '../items/itemUse';
import { skinsOf } from './skins';
import './levy';
import './manor';
import './manorHarvest';
import './prosperity';
import './research';
import type { Player } from '../core/Player';
import { heroesOf } from '../heroes/heroes';
import { Deed, deedCountsOf } from '../tasks/deeds';
import { testPlayer } from '../testing/testPlayer';
import { bagOf } from '../player/rewards';
import { Text } from '../../src/core/texts';

/**
 * Each one saves 300 seconds of construction, so two of them move an end by 600.
 */
const HOURGLASS = 30118;
/** Id of the hourglass in the table `SHOP`. */
const SOLD_AS = 29001;
/**
 * Each one brings 8 hours of automatic building.
 */
const FOREMAN = 30140;
/** Id of the contract with the foreman in the table `SHOP`. */
const CONTRACTS = 32001;
/** Research that shortens construction. */
const BUILDERS = 10401;
/**
 * The same number identifies the look and the item in the bag that activates it.
 */
const AUTUMN = 30151;
const DESERT = 30152;

/**
 * The amounts and times expected in the tests start from here: time 1000 and 10,000 each of food
 * and wood. No hero is stationed, because a hero who knows farms would raise production and change
 * the harvests.
 */
function city() {
  const { player, server, ask } = testPlayer({ level: 20, now: 1000 });
  const own = attributesOf(player);
  Object.assign(own, { [FOOD]: 10_000, [ItemId.WOOD]: 10_000 });
  for (const hero of Object.values(heroesOf(player))) hero.stationed = [0, 0, 0, 0];
  // The reply describes the plot just after construction began, so `level` is still the old one,
  // and 0 for a new building.
  const build = (manorId: number, buildId: number, buildLv: number) =>
    ask('ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq', { manorId, buildId, buildLv }).playerManor;
  // Asking for a plot also completes buildings that are due, so this can change levels and
  // prosperity points.
  const seen = (manorId: number) => ask('ProtoManor_ManorGetOneBuildInfoReq', { manorId }).playerManor;
  return { player, server, own, ask, build, seen };
}

it('buildings take time and resources, one at a time; farms produce and are harvested', () => {
  const { player, server, own, ask, build, seen } = city();
  expect(() => build(2, 2, 2)).toThrow(`refused with ${Text.CONDITIONS_NOT_MET}`); // refused: the hall must be raised first
  expect(() => build(26, 15, 1)).toThrow(`refused with ${Text.CONDITIONS_NOT_MET}`); // the plot is still closed
  // Raising the hall to level 2 takes 60 seconds, 1000 + 60 = 1060, and costs 800 of the 10,000
  // food.
  expect(build(1, 1, 2)).toMatchObject({ level: 1, upgradeEndTime: 1060 });
  expect(own[FOOD]).toBe(9200);
  // Plot 24 is open already, so this request passes the checks of the plot and fails only for want
  // of an idle queue.
  expect(() => build(24, 15, 1)).toThrow(`refused with ${Text.LIMIT_REACHED}`); // the builders are busy
  server.now = 1061;
  expect(seen(1)).toMatchObject({ level: 2, upgradeEndTime: 0 });
  expect(own[POINTS]).toBe(20);
  // The same request as at the start now succeeds, since the hall's level 2 has opened plot 26.
  expect(build(26, 15, 1).level).toBe(0);

  const before = own[FOOD];
  server.now = 1600;
  // The farm makes 0.5 food a second, and 600 seconds have passed since time 1000: 600 * 0.5 =
  // 300. The fields are plot, amount, critical and seconds.
  expect(ask('ProtoManor_ManorAcqSilverFoodAndResourcesReq', { manorId: 23 }).acqInfo).toEqual(['23_300_0_600']);
  expect(own[FOOD]).toBe(before + 300);
  expect(() => ask('ProtoManor_ManorAcqSilverFoodAndResourcesReq', { manorId: 23 })).toThrow('refused');

  // What does not fit into the warehouse stays on the plot.
  server.now = 2200;
  // The warehouse holds 200,000, so there is room for 100 of the 300 food. These 100 are worth 200
  // seconds; the other 400 stay on the plot, whose last harvest becomes 2200 - 400 = 1800.
  own[FOOD] = 199_900;
  expect(ask('ProtoManor_ManorAcqSilverFoodAndResourcesReq', { manorId: 23 }).acqInfo).toEqual(['23_100_0_200']);
  server.now += 600;
  expect(() => ask('ProtoManor_ManorAcqSilverFoodAndResourcesReq', { manorId: 23 }), 'no room at all').toThrow(
    'refused',
  );
  // The refused harvest took nothing from the plot. Back at 2200 with an empty warehouse, the
  // remaining 400 seconds give 200 food.
  server.now -= 600;
  own[FOOD] = 0;
  // Read before the harvest of 400 seconds, which is the one that counts below.
  const counted = deedCountsOf(player)[Deed.HARVESTED];
  expect(ask('ProtoManor_ManorAcqSilverFoodAndResourcesReq', { manorId: 23 }).acqInfo).toEqual(['23_200_0_400']);
  // Tiny harvests do not count for tasks: with an almost full warehouse, players could repeat them without end.
  server.now += 600;
  // Each round has room for 1 food, which uses up 2 seconds. Twenty rounds take only 40 of the 600
  // seconds, so the plot stays ready for harvest throughout, yet none of them counts.
  for (let i = 0; i < 20; i++) {
    own[FOOD] = 199_999;
    ask('ProtoManor_ManorAcqSilverFoodAndResourcesReq', { manorId: 23 });
  }
  expect(deedCountsOf(player)[Deed.HARVESTED]).toBe(counted + 1);
});

// What a plot has given is remembered beyond the removal of its building, and also applies to
// another kind: the first building gives 10 points, the later ones add 0 and the total stays 10.
it('rebuilding on a cleared plot does not give its prosperity again', () => {
  const { server, own, build, ask, seen } = city();
  const raise = (level: number, kind = 14) => {
    build(24, kind, level);
    // Long enough for the construction to be over, so that the following request completes it.
    server.now += 1000;
    return [seen(24).addProsperity, own[POINTS]];
  };
  expect(raise(1)).toEqual([10, 10]);
  for (const kind of [14, 15]) {
    ask('ProtoManor_ManorRemoveBuildReq', { manorId: 24 });
    expect(raise(1, kind)).toEqual([0, 10]);
  }
});

it('the glory privilege shortens construction during its single trial; once bought, it also opens a second queue', () => {
  const { player, server, ask, build } = city();
  ask('ProtoActivity_ActivityFreeGloryPrivilegeReq');
  // The trial takes a fifth off the 60 seconds: 1000 + 48 = 1048.
  expect(build(1, 1, 2).upgradeEndTime).toBe(1048);
  expect(() => build(24, 15, 1)).toThrow(`refused with ${Text.LIMIT_REACHED}`);
  // `bought` holds the time at which the bought privilege ends. One hour later, at 4600, it is
  // over, and the used trial cannot be repeated.
  privilegeOf(player).bought = 2000;
  expect(build(24, 15, 1).level).toBe(0);
  server.now += HOUR;
  expect(ask('ProtoActivity_ActivityPrivilegeInfoReq')).toMatchObject({ freeState: 3, invalidTime: 0 });
  expect(() => ask('ProtoActivity_ActivityFreeGloryPrivilegeReq')).toThrow('refused');
});

it('construction is shortened by items, which can be bought, and completed for gold or free of charge near its end', () => {
  const { player, server, own, ask, build, seen } = city();
  Object.assign(own, { [FOOD]: 1e6, [ItemId.WOOD]: 1e6, [ItemId.STONE]: 1e6, [GOLD]: 100 });
  for (const level of [2, 3, 4]) {
    build(1, 1, level);
    server.now += 1000;
  }
  const end = build(1, 1, 5).upgradeEndTime;
  const speedUp = (itemId: number, itemNum: number, shopId = SOLD_AS) =>
    ask('ProtoManor_ManorSpeedBuildUpgradeReq', { manorId: 1, itemId, itemNum, shopId }).playerManor.upgradeEndTime;
  bagOf(player)[HOURGLASS] = 1;
  // Without an item the request asks for free completion, which is granted only in the last
  // seconds of construction.
  expect(() => speedUp(0, 0)).toThrow(`refused with ${Text.CONDITIONS_NOT_MET}`); // too early to complete it free of charge
  expect(() => speedUp(HOURGLASS, 2, 25001)).toThrow('refused'); // refused: this shop row sells silver, not hourglasses
  expect(() => speedUp(HOURGLASS, 2 ** 32 - 2)).toThrow('refused'); // -2, as it arrives at the server
  // One hourglass comes from the bag and the missing one is bought for 5 gold, which leaves 95.
  expect(speedUp(HOURGLASS, 2)).toBe(end - 600);
  expect([bagOf(player)[HOURGLASS], own[GOLD]]).toEqual([undefined, 95]);

  // Must be taken before the request, which ends the construction. The last 300 seconds are free
  // and each further minute begun costs 1 gold: 900 seconds left would cost 10. The resources were
  // paid at the start and are not charged again.
  const left = end - 600 - server.now;
  ask('ProtoManor_ManorImmediateBuildOrUpGradeBuildReq', { manorId: 1, buildId: 1, buildLv: 5 });
  expect([seen(1).level, own[GOLD]]).toEqual([5, 95 - Math.ceil((left - 300) / 60)]);
  // The building has already reached this level. The request is refused, so that it does not begin the next level.
  expect(() => ask('ProtoManor_ManorImmediateBuildOrUpGradeBuildReq', { manorId: 1, buildId: 1, buildLv: 5 })).toThrow(
    `refused with ${Text.CONDITIONS_NOT_MET}`,
  );
  server.now = build(2, 2, 2).upgradeEndTime - 30;
  ask('ProtoManor_ManorSpeedBuildUpgradeReq', { manorId: 2 });
  expect(seen(2).level).toBe(2);
  // Less time is left than the items could save, so only the necessary ones are used.
  server.now = build(1, 1, 6).upgradeEndTime - 400;
  // With 400 seconds left, two hourglasses of 300 are enough, so 7 of the 9 remain.
  bagOf(player)[HOURGLASS] = 9;
  speedUp(HOURGLASS, 9);
  expect([seen(1).level, bagOf(player)[HOURGLASS]]).toEqual([6, 7]);
});

it('research strengthens the city, and continues while the player is offline', () => {
  const { player, server, own, ask } = city();
  const research = (techId: number, techLv: number) =>
    ask('ProtoManor_ManorTechUpgradeReq', { techId, techLv }).manorTechInfo;
  expect(() => research(10201, 1)).toThrow(`refused with ${Text.CONDITIONS_NOT_MET}`); // another technology is needed first
  expect(() => research(20101, 1)).toThrow(`refused with ${Text.CONDITIONS_NOT_MET}`); // its technology tree is not open yet
  const { techUpGradeEndTime } = research(10101, 1);
  expect(techUpGradeEndTime).toBeGreaterThan(server.now);
  expect(() => research(10101, 1)).toThrow(`refused with ${Text.CONDITIONS_NOT_MET}`);
  // The research ended a day ago, and the next request still completes it.
  server.now = techUpGradeEndTime + DAY;
  expect(ask('ProtoManor_ManorGetTechInfoReq')).toMatchObject({
    manorTechInfos: [{ techId: 10101, techLv: 1, techUpGradeEndTime: 0 }],
  });
  expect(own[POINTS]).toBe(5);
  // `mfoodPer` counts ten-thousandths: 300 raises the farm's 0.5 food a second by 3%, to 0.515.
  // The stationed hero below adds 200 more.
  expect(ask('ProtoPropertyS_PropertySGetInfoReq')).toMatchObject({
    propertySInfo: { totalAttr: { mfood: 0.515, mfoodPer: 300 } },
  });
  Object.values(heroesOf(player))[0].stationed[0] = 1;
  expect(ask('ProtoPropertyS_PropertySGetInfoReq'), 'with a hero who knows farms').toMatchObject({
    propertySInfo: { totalAttr: { mfoodPer: 500 } },
  });
});

it('prosperity and territory can be raised when their conditions are met', () => {
  const { server, own, ask, build } = city();
  // One point below the 60 that the next prosperity level needs.
  Object.assign(own, { [ItemId.WOOD]: 1e6, [ItemId.STONE]: 1e6, [POINTS]: 59 });
  expect(() => ask('ProtoManor_ManorUpGradeProsperityReq')).toThrow('refused');
  own[POINTS] = 60;
  ask('ProtoManor_ManorUpGradeProsperityReq');
  expect(own[PROSPERITY]).toBe(2);
  expect(() => ask('ProtoManor_ManorUpGradeManorLvReq')).toThrow('refused');
  build(1, 1, 2);
  server.now += 100;
  ask('ProtoManor_ManorUpGradeManorLvReq');
  expect([own[TERRITORY], own[ItemId.WOOD]]).toEqual([2, 1e6 - 800 - 8000]);
});

it('food is levied three times a day for free, then for gold as often as the VIP level allows', () => {
  const { server, own, ask } = city();
  const levy = () => ask('ProtoPlayer_PlayerLevySilverFoodReq', { type: 'lfood' }).LevyResourcesInfo[0];
  Object.assign(own, { [FOOD]: 0, [GOLD]: 100, [LEVEL]: 4 });
  expect(levy).toThrow('refused'); // refused: the player's level is too low
  own[LEVEL] = 5;
  // The reply already includes the levy just made. The price stays 10, that of the first paid
  // levy, until one has been paid for.
  for (const left of [2, 1, 0]) expect(levy()).toMatchObject({ resourcesFreeTimes: left, resourcesCost: 10 });
  levy();
  levy();
  // The two paid levies cost 10 and 20. A third is beyond what this VIP level allows.
  expect(own[GOLD]).toBe(70);
  expect(levy).toThrow('refused');
  // Only a lower bound can be checked, because chance decides whether a levy is multiplied.
  expect(own[FOOD]).toBeGreaterThanOrEqual(5 * 1800);
  server.now += DAY;
  expect(levy().resourcesFreeTimes).toBe(2);
  // Every object inherits `toString`, so a plain lookup in the table of levies would find
  // something for this type.
  expect(() => ask('ProtoPlayer_PlayerLevySilverFoodReq', { type: 'toString' })).toThrow('refused');
});

it('automatic building continues while the player is offline, until something is missing', () => {
  const { player, server, own, ask, build } = city();
  const state = () => ask('ProtoManor_ManorAutoMaticSucceedReq');
  Object.assign(own, { [FOOD]: 8000, [ItemId.WOOD]: 8000, [ItemId.STONE]: 900 });
  bagOf(player)[FOREMAN] = 10;
  const hire = (num: number, buyNum = 0) =>
    ask('ProtoItem_ItemUseItemReq', { itemInfo: [{ itemId: FOREMAN, num, buyNum, shopId: CONTRACTS }] });
  // Ten contracts would bring 80 hours.
  expect(() => hire(10)).toThrow('refused'); // refused: ten items bring more time than the limit
  hire(1);
  expect(state().automaticBuildTime).toBe(1000 + 8 * HOUR);
  build(24, 15, 1); // the player starts this building himself, so it is not logged
  expect(state().buildLogStr).toBe('');
  server.now += 15;
  build(1, 1, 2);
  server.now += 7 * HOUR;
  // An entry lists plot, building, obstacle, current level and next level. An obstacle of 0 means
  // that construction began.
  const log = state()
    .buildLogStr.split(',')
    .map((entry) => entry.split(':').map(Number));
  expect(log.slice(0, 2)).toEqual([
    [1, 1, 0, 1, 2],
    [2, 2, 0, 1, 2],
  ]);
  expect(log.at(-1)![2]).toBe(1); // the obstacle: resources are missing
  expect(Math.min(own[FOOD], own[ItemId.WOOD])).toBeGreaterThanOrEqual(0);
  const [land, kind, , level] = log.at(-1)!;
  // The last entry is still the automatic choice and still lacks resources, so asking for it is
  // refused without a text.
  expect(() => build(land, kind, level + 1)).toThrow('refused with 0');
  // Nine hours have passed since the contract for eight began.
  server.now += 2 * HOUR;
  expect(state().automaticBuildTime).toBe(0);
  own[GOLD] = 1e6;
  hire(0, 10); // items that are bought with the request may exceed the limit
  expect(state().automaticBuildTime).toBe(server.now + 80 * HOUR);
});

// In both cases the speed of construction changes within the 35 hours: the privilege ends after
// 25, the research at time 20,000. A single late request must therefore settle events in the order
// of their times, or buildings begun after the change would get wrong ends.
it.each([
  ['a privilege that expires', (player: Player) => (privilegeOf(player).bought = 1000 + 25 * HOUR)],
  [
    'research that shortens construction',
    (player: Player) => (researchOf(player)[BUILDERS] = { level: 9, end: 20_000, queue: 1 }),
  ],
])('automatic building gives the same result however often the player looks, also with %s', (_what, prepare) => {
  const cityAfter = (looks: number) => {
    const { player, server, own, ask, build } = city();
    Object.assign(own, {
      [LEVEL]: 60,
      [SILVER]: 1e9,
      [FOOD]: 1e9,
      [ItemId.WOOD]: 1e9,
      [ItemId.STONE]: 1e9,
      [ItemId.IRON]: 1e9,
    });
    // Nine contracts last 72 hours, more than the 35 that are played, and resources are plentiful,
    // so neither stops the building early.
    bagOf(player)[FOREMAN] = 9;
    ask('ProtoItem_ItemUseItemReq', { itemInfo: [{ itemId: FOREMAN, num: 9, buyNum: 0, shopId: CONTRACTS }] });
    prepare(player);
    build(1, 1, 2);
    for (let look = 0; look < looks; look++) {
      server.now += (35 * HOUR) / looks;
      ask('ProtoManor_ManorGetManorInfoReq');
    }
    return Object.values(landsOf(player)).map(({ level, end }) => [level, end]);
  };
  expect(cityAfter(1)).toEqual(cityAfter(35));
});

it('logs what prevents automatic building, although the request is refused', () => {
  const { player, own, ask, build } = city();
  bagOf(player)[FOREMAN] = 1;
  ask('ProtoItem_ItemUseItemReq', { itemInfo: [{ itemId: FOREMAN, num: 1n, buyNum: 0, shopId: CONTRACTS }] });
  // Food is now the obstacle, which the log shows as the 1 in its third field.
  own[FOOD] = 0;
  expect(() => build(1, 1, 2)).toThrow('refused with 0');
  expect(ask('ProtoManor_ManorAutoMaticSucceedReq')).toMatchObject({ buildLogStr: '1:1:1:1:2' });
});

it('a city look must be activated with its item before it can be used', () => {
  const { player, ask } = city();
  const wear = (skinId: number) => ask('ProtoPlayer_PlayerSetBuildingSkinReq', { skinId });
  const activate = () => ask('ProtoPlayer_PlayerActivateBuildingSkinReq', { skinId: AUTUMN });
  expect(() => wear(AUTUMN)).toThrow('refused');
  expect(activate).toThrow(`refused with ${Text.NOT_ENOUGH}`);
  bagOf(player)[AUTUMN] = 1;
  activate();
  wear(AUTUMN);
  expect(ask('ProtoManor_ManorGetManorInfoReq')).toMatchObject({ buildingSkinId: AUTUMN });
});

it('treasure sites can be built only during a season, and only on their own plots in the desert', () => {
  const { player, server, build } = city();
  // The hall's level decides which plots are open, so it is set directly instead of being built.
  landsOf(player)[1].level = 3;
  const SILVER_WORKS = 21;
  const FARM = 14;
  const ORDINARY = 24;
  const SEASONAL = 30;
  expect(() => build(ORDINARY, SILVER_WORKS, 1)).toThrow(`refused with ${Text.CONDITIONS_NOT_MET}`);
  Object.assign(server, { season: { issue: 1, start: 0, end: 5000 } });
  // Without the desert look a seasonal plot accepts a farm. The clock moves to its end so that the
  // queue is idle again; otherwise the last request would be refused for that reason.
  server.now = build(SEASONAL + 1, FARM, 1).upgradeEndTime;
  Object.assign(skinsOf(player), { worn: DESERT });
  expect(() => build(SEASONAL, FARM, 1)).toThrow(`refused with ${Text.CONDITIONS_NOT_MET}`);
  expect(build(SEASONAL, SILVER_WORKS, 1).level).toBe(0);
});
