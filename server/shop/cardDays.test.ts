/*
 * These tests check the mails that make up for daily card rewards which a player did not claim.
 * Each one buys cards through the normal order steps, moves the server clock by whole days and
 * logs the player in again. The rewards of the new mails then show which days were paid. `CARDS`
 * lets the same sequence run for every kind of card, with only the way to buy it, the way to claim
 * it and its number of days being different.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { DAY, HOUR } from '../../src/core/day';
import { daysLeft } from '../../src/shop/recharge/cardRules';
import { ItemId, PlanId, ProductId } from '../../src/core/testing/ids';
import { addFollowingChanges, sendAtLogin } from '../core/handlers';
import '../activities/activities';
import { runningActivities } from '../activities/schedule';
import { multiplyRewards } from '../player/rewards';
import '../recruit/recruitPasses';
import { mailboxOf } from '../social/mailbox';
import '../tasks/tasks';
import { testPlayer } from '../testing/testPlayer';
import { boughtProducts, openOrder, placeOrder, settleOrder } from './payments';
import './privilege';
import './recharge';

function newOwner() {
  const { player, server, context, ask } = testPlayer({ level: 20 });
  // A product that belongs to an activity is ordered with the id of the activity's current run,
  // which is looked up by its plan.
  const buy = (product: number, plan = 0) => {
    const run = runningActivities(context()).find((one) => one.plan.id === plan);
    const { order } = placeOrder(context(), product, run ? String(run.activityId) : '');
    expect(openOrder(server, order.id) && settleOrder(server, order.id)).toBe(true);
  };
  const letters = () =>
    mailboxOf(player, server.now).mails.filter(({ title }) => title === 'What you had still to claim');
  /** Moves the clock by `days`, logs the player in and returns the rewards of the new mails. */
  const comeAfter = (days: number) => {
    const before = letters().length;
    server.now += days * DAY;
    // Logs in twice on the same day. A second login that paid again would show up as an additional
    // mail in the result.
    for (let times = 0; times < 2; times++) {
      const login = context();
      sendAtLogin(login);
      addFollowingChanges(login);
    }
    return letters()
      .slice(before)
      .map(({ rewards }) => rewards);
  };
  return { player, server, ask, buy, comeAfter };
}
type Owner = ReturnType<typeof newOwner>;

const task = (id: number) => (owner: Owner) =>
  owner.ask('ProtoMission_MissionAcqMissionRewardReq', { mtype: 1, mId: [id] });
const pass = (type: number) => (owner: Owner) => owner.ask('ProtoActivity_ActivityRecruitSubscribeRewardReq', { type });
/** Cards with the number of days for which they pay. */
const CARDS: [name: string, buy: (owner: Owner) => void, take: (owner: Owner) => void, days: number][] = [
  ['week card', ({ buy }) => buy(ProductId.WEEK_CARD), task(ProductId.WEEK_CARD), 7],
  ['month card', ({ buy }) => buy(ProductId.MONTH_CARD), task(ProductId.MONTH_CARD), 30],
  ['life card', ({ buy }) => buy(ProductId.LIFE_CARD), task(ProductId.LIFE_CARD), Infinity],
  [
    'privileges',
    ({ buy }) => buy(ProductId.PRIVILEGES, PlanId.PRIVILEGES),
    ({ ask }) => ask('ProtoActivity_ActivityPrivilegeReceiveReq', { type: 2 }),
    30,
  ],
  ['recruit pass', ({ buy }) => buy(ProductId.RECRUIT_PASS), pass(1), 30],
  ['grand recruit pass', ({ buy }) => buy(ProductId.GRAND_RECRUIT_PASS), pass(2), 30],
];

// Counting the day of purchase as day 1, its reward is claimed by hand, so the login on day 2
// finds nothing missed. Day 3 brings the mail for day 2, which serves as the measure for one day.
it.each(CARDS)('%s: one mail contains the rewards of the missed days and of no others', (_name, buy, take, days) => {
  const owner = newOwner();
  expect(owner.comeAfter(3)).toEqual([]);
  buy(owner);
  take(owner);
  expect(owner.comeAfter(1)).toEqual([]);
  const [ofDay, ...others] = owner.comeAfter(1);
  expect(others).toEqual([]);
  // This login is on day 7 and pays for days 3 to 6.
  expect(owner.comeAfter(4)).toEqual([multiplyRewards(ofDay!, 4)]);
  // Six days are paid by now, so a week card has 1 day left and a month card 24. The life card
  // pays for all 100 days.
  expect(owner.comeAfter(100)).toEqual([multiplyRewards(ofDay!, Math.min(days - 6, 100))]);
  // The rest is about a card that has run out, which a life card never does.
  if (days === Infinity) return;
  expect(owner.comeAfter(100)).toEqual([]);
  buy(owner);
  // The new card was bought 100 days after the previous login, and only its first day is missed.
  // The long gap before it must not be paid.
  expect(owner.comeAfter(1), 'no rewards for the days between two cards').toEqual([ofDay]);
});

it('a card ends at the beginning of a game day, after the last day that it pays for', () => {
  const { player, server, ask, buy } = newOwner();
  buy(ProductId.WEEK_CARD);
  buy(ProductId.PRIVILEGES, PlanId.PRIVILEGES);
  const left = () => [
    daysLeft(boughtProducts(player)[ProductId.WEEK_CARD].expire, server.now),
    ask('ProtoActivity_ActivityPrivilegeInfoReq').open,
  ];
  expect(left()).toEqual([7, 1]);
  // Purchase at ten in the morning: check the last second of a game day and the first of the next.
  const lastSecond = 19 * HOUR - 1;
  // Nineteen hours after the purchase at ten it is five in the morning, when a game day begins.
  // Six days later, one second earlier, is the end of the week card's seventh day.
  server.now += 6 * DAY + lastSecond;
  expect(left()).toEqual([1, 1]);
  server.now++;
  expect(left()).toEqual([0, 1]);
  // Together with the steps before, this is 29 days and 19 hours after the purchase, less one
  // second: the end of the thirtieth day of the privileges.
  server.now += 23 * DAY - 1;
  expect(left()).toEqual([0, 1]);
  server.now++;
  expect(left()).toEqual([0, 0]);
});

it('the common box of both passes comes only for days on which the player had both', () => {
  // Fixes the random choices, so that the content of opened boxes is the same in each run.
  vi.spyOn(Math, 'random').mockReturnValue(0);
  onTestFinished(() => void vi.restoreAllMocks());
  const owner = newOwner();
  owner.buy(ProductId.RECRUIT_PASS);
  expect(owner.comeAfter(25).join()).not.toContain(':70001:');
  // The first pass was bought 25 days ago and still pays for days 26 to 30. Only on these five
  // days does the player have both passes, although the mail covers a longer time.
  owner.buy(ProductId.GRAND_RECRUIT_PASS);
  expect(owner.comeAfter(60).join()).toContain(`3:${ItemId.SOUL_OF_LEANDROS}:25`);
});

it('an account from an older version gets rewards from the day of its next login on', () => {
  const owner = newOwner();
  for (const [, buy, take] of CARDS) {
    buy(owner);
    owner.comeAfter(1);
    take(owner);
  }
  // Removes the stored state about paid days, as in an account that never had it, while the
  // purchases remain.
  delete owner.player.slices.cardDays;
  // The first login, on the same day, and the one a day later bring nothing. Days before the first
  // login must not be paid afterwards.
  for (const days of [0, 1]) expect(owner.comeAfter(days)).toEqual([]);
  // All cards that still pay share one mail.
  expect(owner.comeAfter(1)).toHaveLength(1);
});
