/*
 * Follows offered packs from the report of a shortage to their sale or expiry, through the same
 * requests that a client sends. Each test begins with a new player and server, and moves
 * `server.now` forward to let offers expire. Orders are placed and settled in separate steps, so
 * the tests can change the state of an offer between the two.
 */
import { beforeEach, expect, it } from 'vitest';
import { DAY, HOUR } from '../../src/core/day';
import { ItemId } from '../../src/core/testing/ids';
import { Text } from '../../src/core/texts';
import { attributesOf, GOLD, LEVEL } from '../player/attributes';
import { Context } from '../core/Context';
import './payGifts';
import './recharge';
import { addFollowingChanges } from '../core/handlers';
import { openOrder, settleOrder } from './payments';
import type { Player } from '../core/Player';
import { countInBag } from '../player/rewards';
import { newPlayer } from '../testing/newPlayer';
import { answerOf } from '../testing/answerOf';
import { type TestServer, worldOf } from '../testing/worldOf';

const { WOOD, FIELD_MANUAL: MANUAL } = ItemId;

let player: Player;
let server: TestServer;

beforeEach(() => {
  player = newPlayer(7);
  attributesOf(player)[LEVEL] = 15;
  server = worldOf(() => [player], { now: 40 * DAY + 6 * HOUR, forDevelopers: true });
});

const context = () => new Context(server, player);
const groups = () => answerOf('ProtoActivity_ActivityGetAllPayGiftReq', {}, context()).infos;
const reportShortage = (itemId: number) => answerOf('ProtoActivity_ActivityLackOfResourceReq', { itemId }, context());
/**
 * Returns the number of the refusal text, or the id of the order if it was accepted.
 */
const order = (id: number, ext: string) => {
  const answer = answerOf('ProtoPlayer_PlayerRechargeReq', { id, ext }, context());
  return typeof answer === 'number' ? answer : (answer as { params: string[] }).params[0];
};

it('offers a pack at the first shortage of a day, and removes it when it expires', () => {
  reportShortage(WOOD);
  reportShortage(WOOD);
  expect(groups().map(({ id }) => id)).toEqual([2]);
  // The last second of the offer, which lasts 8 hours. The next step goes one second past its end.
  server.now += 8 * HOUR - 1;
  expect(groups()).toHaveLength(1);
  server.now += 2;
  expect(groups()).toEqual([]);
  // The offer is gone, but the day's count still prevents a second one until the next day.
  reportShortage(WOOD);
  expect(groups()).toEqual([]);
  server.now += DAY;
  reportShortage(WOOD);
  expect(groups()).toHaveLength(1);
});

it('sells a pack once and only while it is offered, with one choice from each of its boxes', () => {
  // Brings the offers for the player's level, among them the welcome offer that is ordered below.
  addFollowingChanges(context());
  reportShortage(WOOD);
  const { uid } = groups().find(({ id }) => id === 2)!.infos[0];
  const wood = countInBag(player, WOOD);
  // Refused are no choice at all, a reward that the box does not contain, and two choices for a
  // single box.
  expect(
    ['', `_3:${GOLD}:999999`, `_3:${MANUAL}:5,3:${MANUAL}:5`].map((choice) => order(2302, `${uid}${choice}`)),
  ).toEqual(Array(3).fill(Text.CHOOSE_FROM_BOXES));
  // This product exists, but belongs to another pack than the `uid`.
  expect(order(2301, `${uid}_3:${MANUAL}:5`)).toBe(Text.NOT_OPEN);
  // Both orders are accepted, because the pack counts as bought only when one of them is paid. The
  // second payment then finds it sold and must bring nothing.
  const [first, second] = [1, 2].map(() => String(order(2302, `${uid}_3:${MANUAL}:5`)));
  expect([first, second].map((id) => settleOrder(server, id))).toEqual([true, false]);
  // The fixed wood and the chosen manuals have each come once, despite two orders.
  expect([countInBag(player, WOOD) - wood, countInBag(player, MANUAL)]).toEqual([60_000, 5]);
  // The welcome offer is still open. An order that is paid after its end brings nothing.
  const late = String(order(2301, String(groups()[0].infos[0].uid)));
  server.now += 24 * HOUR - 1;
  const gold = attributesOf(player)[GOLD];
  expect(openOrder(server, late)).toBeNull();
  expect(settleOrder(server, late)).toBe(false);
  expect(attributesOf(player)[GOLD]).toBe(gold);
});
