/*
 * Sends shop requests to a test world and checks the answers together with what the player then
 * owns. Every test starts with a new player and server on a Monday morning, and moves time by
 * changing `server.now`. Where a test needs certain goods in the market, it first lets a request
 * create the shelf and then overwrites the list of goods, since a refresh draws others. Expected
 * amounts follow from the silver and gold that the setup hands out.
 */
import { beforeEach, expect, it } from 'vitest';
import { DAY, HOUR } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import { STAGES, stageOf } from '../../src/pve/trials/trialRules';
import type { Init } from '../../src/proto/codec';
import type { Request, RequestName } from '../../src/proto/Proto';
import { ItemId, PlanId } from '../../src/core/testing/ids';
import { REFUSED } from '../../src/proto/errorNumbers';
import { startedByHand } from '../core/byHand';
import { attributesOf, GOLD, LEVEL, SILVER } from '../player/attributes';
import { Context } from '../core/Context';
import { endlessTrialOf } from '../modes/endlessTrial';
import { heroTrialsOf as trials } from '../modes/heroTrials';
import '../modes/jointAssault';
import { jointAssaultOf as assaults } from '../modes/jointAssaultRooms';
import './shop';
import '../modes/treasureHunt';
import { treasureHuntOf } from '../modes/treasureHuntRun';
import type { Player } from '../core/Player';
import { bagOf, countInBag } from '../player/rewards';
import { newPlayer } from '../testing/newPlayer';
import { answerOf } from '../testing/answerOf';
import { type TestServer, worldOf } from '../testing/worldOf';

/** Types of shops. */
const MARKET = 8;
const TROOPS = 22;
const GEMS = 11;
const CARAVAN = 16;
/** Goods: ids in the table `SHOP`. */
const FIELD_MANUAL = 8002;
const WAR_MEDAL = 8006;
/** Goods of which a player can buy only three in all. */
const RARE = 8014;
const SHIELD_STANDARD = 22001;
/**
 * An item in the bag, not goods of a shop: a discounted purchase takes one per piece.
 */
const PAY_CARD = 20106;
/** A Monday at ten, an hour after the first free refresh of the day. */
const MORNING = 4 * DAY + 10 * HOUR;

let player: Player;
let server: TestServer;

beforeEach(() => {
  player = newPlayer(7);
  server = worldOf(() => [player], { now: MORNING });
  Object.assign(attributesOf(player), { [SILVER]: 1_000_000, [GOLD]: 1000, [LEVEL]: 4 });
});

type Name = Extract<RequestName, `ProtoShop_${string}`>;

/**
 * A refusal comes back as a plain value instead of an exception, so tests compare it with `toBe`.
 */
const ask = <N extends Name>(name: N, request?: Init<Request<N>>) =>
  answerOf(name, request, new Context(server, player));

const look = (shopType: number) => ask('ProtoShop_ShopGetShopInfoReq', { shopType: [shopType] }).shopGetShopInfo[0];
const buy = (shopType: number, shopId: number, buyTimes = 1, flowerCard = 0) =>
  ask('ProtoShop_ShopBuyShopItemReq', { shopType, shopId, buyTimes, flowerCard });
const refresh = () => ask('ProtoShop_ShopRefreshShopReq', { shopType: MARKET });
/**
 * The stored shelf itself, so writing to `goods` changes what the market offers. It exists only
 * after a request has opened the market, which is why tests call `look(MARKET)` first.
 */
const shelf = () =>
  player.slice<{ shelves: Record<number, { goods: number[] }> }>('shops', () => ({ shelves: {} })).shelves[MARKET];

it('offers goods that the player may buy; goods without a limit are sold once per refresh', () => {
  expect(look(MARKET).PlayerShopItemInfo).toHaveLength(8);
  shelf().goods = [FIELD_MANUAL, WAR_MEDAL];
  expect(buy(MARKET, FIELD_MANUAL, 2)).toBe(Text.SOLD_OUT);
  expect(buy(MARKET, FIELD_MANUAL)).toMatchObject({
    nowBuyTimes: 1,
    playerShopItemInfo: { shopId: FIELD_MANUAL, status: 1 },
  });
  // The refused purchases cost nothing: 1,000,000 - 982,000 leaves 18,000 silver for the one piece
  // sold.
  expect([buy(MARKET, FIELD_MANUAL), countInBag(player, ItemId.FIELD_MANUAL), attributesOf(player)[SILVER]]).toEqual([
    Text.SOLD_OUT,
    15,
    982_000,
  ]);
  expect(buy(MARKET, 8001)).toBe(REFUSED);
  refresh();
  shelf().goods = [FIELD_MANUAL];
  expect(buy(MARKET, FIELD_MANUAL)).toMatchObject({ nowBuyTimes: 1 });
});

it('a refresh does not reset the limits of the day', () => {
  look(MARKET);
  shelf().goods = [WAR_MEDAL];
  buy(MARKET, WAR_MEDAL, 2);
  refresh();
  shelf().goods = [WAR_MEDAL];
  // Three a day are allowed, so two more after the first two are too many. The refresh was the
  // free one, so the 60 gold spent are two medals at 30 each.
  expect([
    buy(MARKET, WAR_MEDAL, 2),
    look(MARKET).PlayerShopItemInfo[0].todayTimes,
    attributesOf(player)[GOLD],
  ]).toEqual([Text.SOLD_OUT, 2, 940]);
  // Tuesday of the same week: the day's count starts again, while the week's goes on from 2 to 5.
  server.now += DAY;
  expect(buy(MARKET, WAR_MEDAL, 3)).toMatchObject({
    playerShopItemInfo: { todayTimes: 3, weekTimes: 5, historyTimes: 5 },
  });
  server.now += 7 * DAY;
  expect(look(MARKET).PlayerShopItemInfo[0]).toMatchObject({ todayTimes: 0, weekTimes: 0, historyTimes: 5 });
});

it('does not offer goods that the player can never buy again', () => {
  attributesOf(player)[GOLD] = 100_000;
  look(MARKET);
  shelf().goods = [RARE];
  buy(MARKET, RARE, 3);
  // A single draw shows only part of the goods, so one without the rare goods would prove little.
  for (let i = 0; i < 40; i++) {
    refresh();
    expect(shelf().goods).not.toContain(RARE);
  }
});

it('one refresh is free after each reset hour; each further one costs more', () => {
  expect(look(MARKET).freeTimes).toBe(1);
  for (let i = 0; i < 3; i++) refresh();
  // The first of the three refreshes is free; the other two cost 50 gold together.
  expect([look(MARKET), attributesOf(player)[GOLD]]).toMatchObject([{ freeTimes: 0, costTimes: 2 }, 950]);
  // A reset hour has passed by two in the afternoon, so this refresh is free again and the number
  // of paid ones stays at 2.
  server.now = MORNING + 4 * HOUR;
  refresh();
  expect([look(MARKET), attributesOf(player)[GOLD]]).toMatchObject([{ freeTimes: 0, costTimes: 2 }, 950]);
  attributesOf(player)[GOLD] = 39;
  expect(refresh()).toBe(Text.NOT_ENOUGH);
});

it('shops with fixed lists sell only their own goods, and only when they are open', () => {
  expect(buy(TROOPS, SHIELD_STANDARD, 5)).toMatchObject({ nowBuyTimes: 5 });
  expect(look(TROOPS).PlayerShopItemInfo).toMatchObject([{ shopId: SHIELD_STANDARD, todayTimes: 5 }]);
  // In order: the limit of five is used up, the goods belong to another shop, no pay card activity
  // runs, and the count is zero.
  expect([
    buy(TROOPS, SHIELD_STANDARD),
    buy(TROOPS, FIELD_MANUAL),
    buy(TROOPS, 22002, 1, 1),
    buy(TROOPS, 22002, 0),
  ]).toEqual([Text.SOLD_OUT, REFUSED, Text.IS_OVER, REFUSED]);
  expect(buy(GEMS, 11001)).toBe(Text.NOT_OPEN);
});

it("a shop with changing goods sells today's goods until the next day", () => {
  attributesOf(player)[LEVEL] = 7;
  const first = look(CARAVAN);
  // The goods of a day share a `tab`, which goes 1, 2, 3, 1. With tab 3, 16031 is sold and 16011
  // refused. The day ends at five in the morning, not at midnight.
  expect([
    buy(CARAVAN, 16001 + 10 * first.tab),
    buy(CARAVAN, 16001 + 10 * ((first.tab % 3) + 1)),
    first.cycle,
  ]).toMatchObject([{ nowBuyTimes: 1 }, REFUSED, 5 * DAY + 5 * HOUR]);
  server.now = first.cycle;
  expect(look(CARAVAN)).toMatchObject({ tab: (first.tab % 3) + 1, cycle: first.cycle + DAY });
});

it('a pay card reduces the price by a fifth while its activity runs', () => {
  look(MARKET);
  shelf().goods = [WAR_MEDAL];
  bagOf(player)[PAY_CARD] = 2;
  expect(buy(MARKET, WAR_MEDAL, 1, 1)).toBe(Text.IS_OVER);
  startedByHand(server)[PlanId.PAY_CARDS] = server.now;
  expect(buy(MARKET, WAR_MEDAL, 2, 1)).toMatchObject({ nowBuyTimes: 2 });
  // Two medals cost 60 gold, less a fifth is 48, so 952 remain. The limit of three would allow
  // another, but no card is left to pay with.
  expect([attributesOf(player)[GOLD], countInBag(player, PAY_CARD)]).toEqual([952, 0]);
  expect(buy(MARKET, WAR_MEDAL, 1, 1)).toBe(Text.NOT_ENOUGH);
});

// The last column holds functions because the table is built before `beforeEach` has created the
// player.
it.each([
  ['trials', 14_003, () => (trials(player).stars[stageOf(1, STAGES)] = 1)],
  ['endless', 20_005, () => (endlessTrialOf(player).high = 10)],
  ['assaults', 13_003, () => (assaults(player).passed = 2)],
  ['hunt', 21_003, () => (treasureHuntOf({ player, now: server.now }).cleared = 1)],
])('sells some goods only after enough progress: %s', (_mode, shopId, reach) => {
  attributesOf(player)[LEVEL] = 60;
  // Level and medals are set before the first attempt, so that only the progress differs between
  // the refusal and the sale.
  for (const medal of [20_811, 20_812, 20_814, 20_815]) bagOf(player)[medal] = 1000;
  // The thousands of an id give its shop: 14003 belongs to shop 14.
  const shopType = Math.floor(shopId / 1000);
  expect(buy(shopType, shopId)).toEqual(expect.any(Number));
  reach();
  expect(buy(shopType, shopId)).toMatchObject({ nowBuyTimes: 1 });
});
