/*
 * Lets players with different seeds buy, pay, claim and wait at random, and compares what each has
 * paid for with what has reached him. Each run starts the discounts at a random time, performs 40
 * random deeds and then jumps ahead, so that packs he has not claimed come by mail. Both counts
 * are in packs, one number for each entry of `PACKS`. A seed whose counts differ makes the test
 * fail, and its result shows both.
 */
import { expect, it } from 'vitest';
import { DAY, HOUR } from '../../src/core/day';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { seeded } from '../../src/core/seeded';
import { splitList } from '../../src/core/splitList';
import { ItemId, PlanId } from '../../src/core/testing/ids';
import '../activities/activities';
import { runningActivities } from '../activities/schedule';
import { startedByHand } from '../core/byHand';
import { addFollowingChanges, sendAtLogin } from '../core/handlers';
import { Refusal } from '../core/Refusal';
import { table } from '../core/tables';
import { bagOf } from '../player/rewards';
import { mailboxOf } from '../social/mailbox';
import { testPlayer } from '../testing/testPlayer';
import './discounts';
import { placeOrder, settleOrder } from './payments';

/**
 * Stands for the card in the `ext` of an order. In a claim the same 0 asks for all packs.
 */
const CARD = 0;
const CARD_DAYS = 7;
/** For each pack, an item that no other pack contains. */
const PACKS = [
  { id: 1, item: ItemId.DRILL_NOTES, count: 5 },
  { id: 2, item: ItemId.FIELD_MANUAL, count: 5 },
  { id: 3, item: ItemId.WAR_MEDAL, count: 5 },
  { id: 4, item: ItemId.GOLDEN_INVITATION, count: 2 },
];

/**
 * Gives undefined for a refused request, which is a normal outcome of a random deed. Other errors
 * must still fail the test.
 */
const unlessRefused = <T>(act: () => T): T | undefined => {
  try {
    return act();
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
  }
};

/** Lets a player buy and claim at random. Returns how many of each pack he has paid for and received. */
function buyAtRandom(seed: number) {
  const random = seeded(seed);
  const oneOf = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)];
  const { player, server, context, ask } = testPlayer({ level: 20 });
  // The first running activity is used below, so no other plan may come before the discounts.
  for (const { id } of table('ACTIVITY_PLAN').values()) startedByHand(server)[id] = 0;
  server.now += Math.floor(random() * DAY);
  startedByHand(server)[PlanId.DISCOUNTS] = server.now;
  const { activityId } = runningActivities(context())[0];
  const come = () => {
    const login = context();
    sendAtLogin(login);
    ask('ProtoActivity_ActivityGetAllActivityInfoReq');
    addFollowingChanges(login);
  };
  const orders: { id: string; row: number }[] = [];
  const paid = PACKS.map(() => 0);
  const deeds = [
    () => {
      // The card is listed twice, so it is chosen in two of six cases and each pack in one of six.
      const row = oneOf([CARD, CARD, 1, 2, 3, 4]);
      const product =
        row === CARD ? GameDataConfig.RECHARGE_ID_2060060 : table('PAY_DISCOUNT').get(String(row))!.rechargeid;
      const order = unlessRefused(() => placeOrder(context(), product, `${activityId}_${row}`).order);
      if (order) orders.push({ id: order.id, row });
    },
    () => {
      // Orders are paid in random order, perhaps days after they were placed. With no open order,
      // `splice` returns an empty list and nothing happens.
      const [order] = orders.splice(Math.floor(random() * orders.length), 1);
      if (!order || !settleOrder(server, order.id)) return;
      // A card counts as 7 of each pack, a single pack as 1 of its own kind. An order that can no
      // longer be settled counts for nothing.
      for (const [at, { id }] of PACKS.entries()) paid[at] += order.row === CARD ? CARD_DAYS : Number(order.row === id);
    },
    () =>
      unlessRefused(() =>
        ask('ProtoActivity_ActivityGetActivityRewardReq', { activityId, awardId: oneOf([CARD, 1, 2, 3, 4]) }),
      ),
    () => void (server.now += oneOf([60, 600, 5 * HOUR, DAY, 3 * DAY])),
    come,
  ];
  for (let i = 0; i < 40; i++) oneOf(deeds)();
  server.now += 60 * DAY;
  come();
  come();
  const letters = mailboxOf(player, server.now)
    .mails.filter(({ title }) => title === 'What you had still to claim')
    .flatMap(({ rewards }) => splitList(rewards).map((one) => one.split(':').map(Number)));
  const came = PACKS.map(({ item, count }) => {
    // No deed takes rewards out of a mail, so adding mails and bag counts nothing twice.
    const byMail = letters.filter(([, id]) => id === item).reduce((sum, [, , pieces]) => sum + pieces, 0);
    // Example: 10 drill notes in the bag and 25 in mails are 35 pieces, or 7 packs of 5.
    return ((bagOf(player)[item] ?? 0) + byMail) / count;
  });
  return { seed, paid, came };
}

it('the player gets exactly the packs that he paid for, in whatever order he buys packs and cards and claims rewards', () => {
  const all = Array.from({ length: 100 }, (_one, seed) => buyAtRandom(seed));
  // Makes sure that enough runs go beyond the packs of a single card. Otherwise the comparison
  // below could pass with hardly anything bought.
  expect(all.filter(({ paid }) => Math.max(...paid) > CARD_DAYS).length).toBeGreaterThan(20);
  expect(all.filter(({ paid, came }) => String(paid) !== String(came))).toEqual([]);
});
