/*
 * Runs the inn's request handlers, registered by importing `./inn`, against a new player before
 * each test. Tests change the player's gold, bag and recruits directly, then send requests through
 * `ask`, which builds a new context from the current `now`. State carries over between requests
 * within a test, so their order matters.
 */
import { beforeEach, expect, it } from 'vitest';
import { DAY } from '../../src/core/day';
import { readOffers } from '../../src/recruit/innRules';
import type { RequestName } from '../../src/proto/Proto';
import { attributesOf, GOLD, VIP_LEVEL } from '../player/attributes';
import { Context } from '../core/Context';
import './inn';
import type { Player } from '../core/Player';
import { recruitsOf } from './recruits';
import { bagOf } from '../player/rewards';
import { newPlayer } from '../testing/newPlayer';
import { answerOf } from '../testing/answerOf';
import { worldOf } from '../testing/worldOf';

/** Item that pays for a feast. */
const VOUCHER = 20164;

let player: Player;
let now = 0;

beforeEach(() => {
  now = 1_700_000_000;
  player = newPlayer(7);
  Object.assign(attributesOf(player), { [GOLD]: 10_000, [VIP_LEVEL]: 0 });
  recruitsOf(player).count = 10;
});

/**
 * Merges the fields of several replies. Each request fills only some of them: a lock, for example,
 * returns just `innHeroStr`.
 */
interface Answer {
  innHeroStr: string;
  leftRefreshTimes: number;
  refreshTimes: number;
  freeTimes: number;
  innFeteTimes: number;
  Item: { id: number; num: number }[];
}

/** Returns the reply, or the text id of a refusal. */
const ask = (name: string, request: object = {}) =>
  answerOf(
    `ProtoHero_${name}` as RequestName,
    request,
    new Context(
      worldOf(() => [player], { now, openedAt: now - 27 * DAY }),
      player,
    ),
  ) as Answer & number;

const lock = (lockHeroIndex: number, lockStatus = 1) => ask('HeroSetInnHeroStatusReq', { lockHeroIndex, lockStatus });
const refresh = () => {
  const before = attributesOf(player)[GOLD];
  return {
    ...(ask('HeroRefreshInnHeroReq', { lockHeroDefIds: [] }) as Answer),
    paid: before - attributesOf(player)[GOLD],
  };
};

it('keeps up to two locked heroes, and takes gold after the free changes', () => {
  const first = readOffers(ask('HeroGetInnInfoReq').innHeroStr);
  expect(new Set(first.map(([hero]) => hero)).size).toBe(3);
  lock(0);
  lock(2);
  // Places 0 and 2 already hold the two allowed locks, so this one is refused with a text id.
  expect(lock(1)).toEqual(expect.any(Number));
  const paid = Array.from({ length: 5 }, refresh);
  expect(paid.map((one) => one.paid)).toEqual([0, 0, 0, 50, 55]);
  // The middle place is the only unlocked one, so each refresh must change its hero while the
  // others stay.
  let replaced = first[1][0];
  for (const { innHeroStr } of paid) {
    const offers = readOffers(innHeroStr);
    expect(offers[1][0]).not.toBe(replaced);
    replaced = offers[1][0];
    expect([offers[0], offers[2], new Set(offers.map(([hero]) => hero)).size]).toEqual([
      [first[0][0], 1],
      [first[2][0], 1],
      3,
    ]);
  }
  attributesOf(player)[GOLD] = 59;
  expect(ask('HeroRefreshInnHeroReq')).toEqual(expect.any(Number));
});

it('gives a free feast each day, then takes vouchers, then gold as often as the VIP level allows', () => {
  bagOf(player)[VOUCHER] = 1;
  const feast = () => ask('HeroFeteInnReq');
  const free = feast();
  expect([
    free.freeTimes,
    free.innFeteTimes,
    bagOf(player)[VOUCHER],
    free.Item.every(({ id, num }) => (bagOf(player)[id] ?? attributesOf(player)[id]) >= num),
  ]).toEqual([0, 0, 1, true]);
  // The free feast moved `freeAt` a day ahead, so this one takes the voucher. Only feasts for gold
  // raise `innFeteTimes`.
  expect([feast().innFeteTimes, bagOf(player)[VOUCHER], attributesOf(player)[GOLD]]).toEqual([0, undefined, 10_000]);
  // Elements are evaluated in order: two feasts at 100 gold each, then a refusal that takes
  // nothing, leaving 9800.
  expect([feast().innFeteTimes, feast().innFeteTimes, feast(), attributesOf(player)[GOLD]]).toEqual([
    1,
    2,
    expect.any(Number),
    9800,
  ]);
  // Lands exactly on `freeAt`, which already counts as free.
  now += DAY;
  expect(feast().innFeteTimes).toBe(0);
});

it('is closed below its recruit level, but already shows its heroes', () => {
  // The feast checks the recruit level, but the info request skips that check and still draws
  // three heroes.
  recruitsOf(player).count = 0;
  expect([ask('HeroFeteInnReq'), readOffers(ask('HeroGetInnInfoReq').innHeroStr).length]).toEqual([
    expect.any(Number),
    3,
  ]);
});
