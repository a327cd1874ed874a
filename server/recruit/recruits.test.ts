/*
 * These tests send recruiting requests through the registered handlers and compare replies,
 * refusals and what the player then holds. Importing the request modules is enough to register
 * their handlers. Before each test, a new player and a fixed clock are set up, and each request
 * reads both at the moment it is sent. Tests therefore move time on by changing `now`, and reach
 * later stages by writing to the bag or the stored recruiting state. Where chance matters,
 * `Math.random` is replaced.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DAY } from '../../src/core/day';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Text } from '../../src/core/texts';
import { PubTab } from '../../src/recruit/PubTab';
import type { Init } from '../../src/proto/codec';
import type { Request, RequestName } from '../../src/proto/Proto';
import { HeroId, ItemId } from '../../src/core/testing/ids';
import { REFUSED } from '../../src/proto/errorNumbers';
import { attributesOf, GOLD, LEVEL } from '../player/attributes';
import { Context } from '../core/Context';
import '../heroes/heroRequests';
import './recruitRequests';
import '../troops/troopRequests';
import { heroById } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { recruitsOf } from './recruits';
import { bagOf } from '../player/rewards';
import { row } from '../core/tables';
import { newPlayer } from '../testing/newPlayer';
import { answerOf } from '../testing/answerOf';
import { worldOf } from '../testing/worldOf';
import { testPlayer } from '../testing/testPlayer';

const { TAVERN_WINE: WINE, GOLDEN_INVITATION: TOKEN } = ItemId;
const SENIOR = 1;

let player: Player;
let now = 0;
let context: Context;

beforeEach(() => {
  // The fraction matters: handlers must round times up before storing them, because the replies
  // convert them with `BigInt`, which throws on a fraction.
  now = 1_700_000_000.4;
  player = newPlayer(7);
  Object.assign(attributesOf(player), { [GOLD]: 10_000, [LEVEL]: 20 });
});

afterEach(() => vi.restoreAllMocks());

/** Returns the reply, or the text id of a refusal. */
function ask<N extends RequestName>(name: N, request?: Init<Request<N>>) {
  // A new context for each request makes changes to `now` and `player` within a test take effect.
  context = new Context(
    worldOf(() => [player], { now }),
    player,
  );
  return answerOf(name, request, context);
}

const one = (type = SENIOR) => ask('ProtoHero_HeroGoldOneRecruitReq', { type });
const ten = (type = SENIOR) => ask('ProtoHero_HeroGoldTenRecruitReq', { type });
/**
 * Troop types and items count as grade 0.
 */
const gradeOf = ({ itemType, itemId }: { itemType: number; itemId: number }) =>
  itemType === GameDataConfig.COST_TYPE_HERO ? row('HERO', itemId)!.potential : 0;

it('gives a new player free draws, then takes wine or tokens', () => {
  // The second draw is no longer free, and without a token it returns the number of a refusal.
  expect([one().rewardInfo?.length, one()]).toEqual([1, expect.any(Number)]);
  // 5 is the price of one draw in wine, not a number of draws. The handler finds the count by
  // comparing prices.
  const common = () => ask('ProtoHero_HeroGetGenRecruitReq', { recruitNum: 5 });
  expect([common().rewardInfo?.length, common()]).toEqual([1, expect.any(Number)]);
  Object.assign(bagOf(player), { [WINE]: 5, [TOKEN]: 1 });
  expect([common().rewardInfo?.length, one().rewardInfo?.length, bagOf(player)[WINE], bagOf(player)[TOKEN]]).toEqual([
    1,
    1,
    undefined,
    undefined,
  ]);
  // The bag has no wine left, so only a new free draw can succeed. It was last free at
  // 1,700,000,000.4, rounded up, so the wait may be at most 699 seconds.
  now += 700;
  expect(common().rewardInfo).toHaveLength(1);
});

it('first draws a good hero, but none who is an enemy in the first cities', () => {
  const random = vi.spyOn(Math, 'random');
  // The rolls run from 0 to 0.95, each with a new player, so every draw is a first one and free.
  const drawn = Array.from({ length: 20 }, (_, i) => {
    player = newPlayer(7);
    random.mockReturnValue(i / 20);
    const [first] = one().rewardInfo;
    expect(gradeOf(first)).toBeGreaterThanOrEqual(4);
    return first.itemId;
  });
  expect([drawn.includes(HeroId.WEI_LAN), drawn.includes(HeroId.BRANNOC), new Set(drawn).size > 4]).toEqual([
    false,
    false,
    true,
  ]);
});

it('draws the guaranteed grade, wishes first, and gives souls for a hero whom the player has', () => {
  vi.spyOn(Math, 'random').mockReturnValue(0.999);
  bagOf(player)[TOKEN] = 100;
  const grades = ten().rewardInfo.map(gradeOf);
  expect(grades).toEqual([0, 0, 0, 0, 0, 0, 0, 0, 0, 4]);
  expect(ask('ProtoHero_HeroSetWishReq', { type: SENIOR, wishHeroStr: `0:${HeroId.GAVRO}:0` }).wishHeroStr).toBe(
    `0:${HeroId.GAVRO}:0`,
  );
  expect(heroById(player, HeroId.GAVRO)).toBeUndefined();
  const second = ten().rewardInfo;
  expect([second[9], !!heroById(player, HeroId.GAVRO)]).toEqual([
    expect.objectContaining({ itemId: HeroId.GAVRO, owned: 0 }),
    true,
  ]);
  // The text says state 0, but the handler keeps the stored state of an unchanged wish. The wish
  // stays fulfilled, so the third ten bring another hero.
  ask('ProtoHero_HeroSetWishReq', { type: SENIOR, wishHeroStr: `0:${HeroId.GAVRO}:0` });
  const third = ten().rewardInfo;
  expect([third[9].owned, gradeOf(third[9])]).toEqual([0, 5]);
  expect(ten().rewardInfo[9]).toMatchObject({ itemId: HeroId.GAVRO, owned: 1 });
  // The pool has no hero of the best grade yet, so the player gets one of the next lower grade.
  recruitsOf(player).totals[PubTab.Senior] = 99;
  expect(gradeOf(one().rewardInfo[0])).toBe(5);
});

// The first two cases name the same hero and differ only in the place.
it.each([
  ['a place that is not open yet', `1:${HeroId.BRANNOC}:0`],
  ['a hero of another box', `0:${HeroId.BRANNOC}:0`],
  ['a hero whose city is not cleared', `0:${HeroId.YUAN_LI}:0`],
])('refuses a wish for %s', (_what, wishHeroStr) => {
  recruitsOf(player).totals[PubTab.Senior] = 10;
  expect(ask('ProtoHero_HeroSetWishReq', { type: SENIOR, wishHeroStr })).toBe(REFUSED);
});

it('sells the first token of a day at a lower price, and rewards each recruit level once', () => {
  const spent = (num: number) => {
    const before = attributesOf(player)[GOLD];
    ask('ProtoHero_HeroBuyRecruitItemReq', { type: SENIOR, num });
    return before - attributesOf(player)[GOLD];
  };
  // The entries run in order: 100 for the first token, 200 for the second, then 10 × 200.
  expect([spent(1), spent(1), spent(10), bagOf(player)[TOKEN]]).toEqual([100, 200, 2000, 12]);
  now += DAY;
  // On the next day the lower price applies once within the ten: 100 + 9 × 200 = 1900.
  expect(spent(10)).toBe(1900);
  const claim = (type: number) => ask('ProtoPlayer_PlayerRecruitLevelRewardReq', { type });
  // Level 1 is reached without any draws, so one claim succeeds, and the next needs level 2.
  expect([claim(1).rewards, claim(1)]).toEqual([expect.stringContaining(`3:${TOKEN}:`), REFUSED]);
  recruitsOf(player).count = 10;
  expect(claim(1).rewards).toBeTruthy();
});

it('lets the player choose a hero of the best grade at some recruit levels', () => {
  const choose = (heroDefId: number) => ask('ProtoHero_HeroOptionalHeroReq', { heroDefId });
  expect(choose(HeroId.FARROKH)).toBe(REFUSED);
  recruitsOf(player).count = 60;
  // The first refusal cannot come from a lack of choices, since the next request still finds one
  // open.
  expect([choose(HeroId.LEANDROS), choose(HeroId.FARROKH), choose(HeroId.ZAHIRA)]).toEqual([
    REFUSED,
    { heroDefId: HeroId.FARROKH },
    REFUSED,
  ]);
  vi.spyOn(Math, 'random').mockReturnValue(0);
  bagOf(player)[TOKEN] = 1;
  // This rules out a free draw, so the token pays.
  recruitsOf(player).freeAt[PubTab.Senior] = Math.ceil(now) + 1;
  expect(one().rewardInfo[0].itemId).toBe(HeroId.FARROKH);
});

it('refuses draws in the pool of an event that is over', () => {
  const LIMITED = 5;
  const { player: guest, ask: request } = testPlayer({ level: 30 });
  bagOf(guest)[ItemId.INVITATION_OF_LEGENDS] = 10;
  // Unlike `ask` above, this helper throws on a refusal.
  expect(() => request('ProtoHero_HeroGoldOneRecruitReq', { type: LIMITED })).toThrow(`refused with ${Text.IS_OVER}`);
  // The pool is checked before payment, so a refusal costs nothing.
  expect(bagOf(guest)[ItemId.INVITATION_OF_LEGENDS]).toBe(10);
});
