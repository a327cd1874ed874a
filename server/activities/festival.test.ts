/*
 * Plays through a festival on an in-memory player: coins for deeds, exchange of coins, and the
 * game of pairs. Each test starts one plan by hand, sends requests through `ask`, and checks the
 * coins in the bag. Time passes only when a test moves `server.now`, which is how daily limits and
 * the end of a run are reached.
 */
import { beforeEach, expect, it } from 'vitest';
import { DAY, HOUR } from '../../src/core/day';
import { ItemId, PlanId } from '../../src/core/testing/ids';
import { startedByHand } from '../core/byHand';
import { countDeed, Deed } from '../tasks/deeds';
import './activities';
import './festival';
import './memoryGame';
import '../heroes/heroRequests';
import { bagOf } from '../player/rewards';
import { testPlayer } from '../testing/testPlayer';

/** Prizes of the game of pairs. */
const WON_IN_FEW_TURNS = 100;
const WON_IN_MANY_TURNS = 101;

/**
 * Replaced before each test; the helpers below read `ask` and `server` when called, so they use
 * the current player.
 */
let { player, server, context, ask } = testPlayer();

const activities = () => ask('ProtoActivity_ActivityGetAllActivityInfoReq').activitys;
/** Starts an activity and returns its id. */
const start = (plan: number) => {
  startedByHand(server)[plan] = server.now;
  return activities().find((one) => one.planid === plan)!.activityId;
};
const claim = (activityId: number, awardId: number) =>
  ask('ProtoActivity_ActivityGetActivityRewardReq', { activityId, awardId });

beforeEach(() => {
  const now = 20_000 * DAY + 12 * HOUR;
  ({ player, server, context, ask } = testPlayer({ level: 20, now, openedAt: now }));
});

it('deeds bring coins, ten times a day each', () => {
  const win = (times: number) => Array.from({ length: times }, () => countDeed(context(), Deed.BATTLE_WON));
  win(1);
  expect(bagOf(player)[ItemId.FESTIVAL_COIN]).toBeUndefined();
  start(PlanId.FESTIVAL_DEEDS);
  // Two coins per win, and only ten of the twelve wins count: 10 * 2 = 20.
  win(12);
  expect(bagOf(player)[ItemId.FESTIVAL_COIN]).toBe(20);
  server.now += DAY;
  win(1);
  expect(bagOf(player)[ItemId.FESTIVAL_COIN]).toBe(22);
});

it("several exchanges can be made at once, within the coins and the offer's limit", () => {
  const id = start(PlanId.FESTIVAL_TRADE);
  bagOf(player)[ItemId.FESTIVAL_COIN] = 65;
  claim(id, 1003);
  expect([bagOf(player)[ItemId.FESTIVAL_COIN], bagOf(player)[ItemId.FIELD_MANUAL]]).toEqual([35, 3]);
  // 1000 asks for zero exchanges. 1003 fails on the offer's limit, not on coins: 35 would cover
  // the price of 30, as the same claim shows a day later.
  for (const award of [1000, 1003, 2002, 9001]) expect(() => claim(id, award), `award ${award}`).toThrow('refused');
  server.now += DAY;
  claim(id, 1003);
  expect(bagOf(player)[ItemId.FESTIVAL_COIN]).toBe(5);
});

it('the game of pairs pays each prize once a day and gets a new board after each game', () => {
  const id = start(PlanId.FESTIVAL_PAIRS);
  const shown = () => activities().find((one) => one.activityId === id)!.selfInfo!.otherInfo as Record<string, unknown>;
  const first = shown().refTime;
  claim(id, WON_IN_MANY_TURNS);
  expect(bagOf(player)[ItemId.FESTIVAL_COIN]).toBe(20);
  expect(shown()).toMatchObject({ every: 1, perfect: 0 });
  expect(shown().refTime).not.toEqual(first);
  claim(id, WON_IN_FEW_TURNS);
  // A repeated claim is accepted but pays nothing: 20 + 15 = 35.
  claim(id, WON_IN_FEW_TURNS);
  expect(bagOf(player)[ItemId.FESTIVAL_COIN]).toBe(35);
  server.now += DAY;
  expect(shown()).toMatchObject({ every: 0, perfect: 0 });
});

// The run starts at 12:00, so 17 hours later it is 05:00, when a new game day begins.
it.each([
  ['a day gets the prizes of both days', 17 * HOUR, 40],
  ['the festival gets one prize', 7 * DAY, 20],
])('a player who plays pairs at the end of %s', (_what, length, coins) => {
  const id = start(PlanId.FESTIVAL_PAIRS);
  // The board is shown 30 seconds before the boundary, and the prizes are claimed 30 seconds after
  // it.
  server.now += length - 30;
  activities();
  server.now += 60;
  for (let game = 0; game < 2; game++) {
    claim(id, WON_IN_MANY_TURNS);
    activities();
  }
  expect(bagOf(player)[ItemId.FESTIVAL_COIN]).toBe(coins);
  server.now += 3 * DAY;
  if (length > DAY) expect(() => claim(id, WON_IN_MANY_TURNS)).toThrow('refused');
});

it('the game of pairs can be shown on the day before it begins', () => {
  startedByHand(server)[PlanId.FESTIVAL_PAIRS] = server.now + DAY - 60;
  expect(activities().find((one) => one.planid === PlanId.FESTIVAL_PAIRS)).toBeDefined();
});
