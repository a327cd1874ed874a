import { beforeEach, expect, it } from 'vitest';
import { DAY, HOUR } from '../../src/core/day';
import { ItemId, PlanId } from '../../src/core/testing/ids';
import { startedByHand } from '../core/byHand';
import { attributesOf, LEVEL } from '../player/attributes';
import { Context } from '../core/Context';
import { countDeed, Deed } from '../tasks/deeds';
import './activities';
import './festival';
import './memoryGame';
import '../heroes/heroRequests';
import { Player } from '../core/Player';
import { bagOf } from '../player/rewards';
import { type TestServer, worldOf } from '../testing/worldOf';
import { replyTo } from '../testing/answerOf';

const COIN = 20115;

let server: TestServer;
let player: Player;

const context = () => new Context(server, player);
const activities = () => replyTo('ProtoActivity_ActivityGetAllActivityInfoReq', {}, context()).activitys;
const started = (plan: number) => {
  startedByHand(server)[plan] = server.now;
  return activities().find((one) => one.planid === plan)!.activityId;
};
const claim = (activityId: number, awardId: number) =>
  replyTo('ProtoActivity_ActivityGetActivityRewardReq', { activityId, awardId }, context());

beforeEach(() => {
  player = new Player({ uid: 1, account: 'a', created: 0, slices: {} }, () => {});
  attributesOf(player)[LEVEL] = 20;
  const now = 20_000 * DAY + 12 * HOUR;
  server = worldOf(() => [player], { now, openedAt: now });
});

it('deeds bring coins, ten times a day each', () => {
  const win = (times: number) => Array.from({ length: times }, () => countDeed(context(), Deed.BATTLE_WON));
  win(1);
  expect(bagOf(player)[COIN]).toBeUndefined();
  started(PlanId.FESTIVAL_DEEDS);
  win(12);
  expect(bagOf(player)[COIN]).toBe(20);
  server.now += DAY;
  win(1);
  expect(bagOf(player)[COIN]).toBe(22);
});

it("several exchanges can be made at once, within the coins and the offer's limit", () => {
  const id = started(PlanId.FESTIVAL_TRADE);
  bagOf(player)[COIN] = 65;
  claim(id, 1003);
  expect([bagOf(player)[COIN], bagOf(player)[ItemId.FIELD_MANUAL]]).toEqual([35, 3]);
  for (const award of [1000, 1003, 2002, 9001]) expect(() => claim(id, award), `award ${award}`).toThrow('refused');
  server.now += DAY;
  claim(id, 1003);
  expect(bagOf(player)[COIN]).toBe(5);
});

it('the game of pairs pays each prize once a day and gets a new board after each game', () => {
  const id = started(PlanId.FESTIVAL_PAIRS);
  const told = () => activities().find((one) => one.activityId === id)!.selfInfo!.otherInfo as Record<string, unknown>;
  const first = told().refTime;
  claim(id, 101);
  expect(bagOf(player)[COIN]).toBe(20);
  expect(told()).toMatchObject({ every: 1, perfect: 0 });
  expect(told().refTime).not.toEqual(first);
  claim(id, 100);
  claim(id, 100);
  expect(bagOf(player)[COIN]).toBe(35);
  server.now += DAY;
  expect(told()).toMatchObject({ every: 0, perfect: 0 });
});

it.each([
  ['a day leaves the next one its prize', 17 * HOUR, 40],
  ['the festival pays once', 7 * DAY, 20],
])('whoever is playing pairs at the end of %s', (_what, length, coins) => {
  const id = started(PlanId.FESTIVAL_PAIRS);
  server.now += length - 30;
  activities();
  server.now += 60;
  for (let game = 0; game < 2; game++) {
    claim(id, 101);
    activities();
  }
  expect(bagOf(player)[COIN]).toBe(coins);
  server.now += 3 * DAY;
  if (length > DAY) expect(() => claim(id, 101)).toThrow('refused');
});

it('the game of pairs can be shown on the day before it begins', () => {
  startedByHand(server)[PlanId.FESTIVAL_PAIRS] = server.now + DAY - 60;
  expect(activities().find((one) => one.planid === PlanId.FESTIVAL_PAIRS)).toBeDefined();
});
