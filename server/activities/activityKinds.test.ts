/*
 * Checks the rules of many kinds of activities through the requests that a client sends: what can
 * be claimed, bought or mailed, and when. Most tests start a plan by hand, let `deed` or `buy` do
 * what a row requires, and then compare the listed state, the bag, the gold or the mailbox. The
 * tables KINDS and UNCLAIMED run one scenario over many activities, and the tests after them cover
 * rules of single ones. `player` and `server` are shared variables that `beforeEach` replaces, so
 * the helpers must read them when they are called.
 */
import { beforeEach, expect, it } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { DAY, HOUR } from '../../src/core/day';
import { PlatformType } from '../../src/core/PlatformType';
import { Setting } from '../../src/core/settings';
import { HeadFrame } from '../../src/core/HeadFrame';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Request, RequestName } from '../../src/proto/Proto';
import { HeroId, ItemId, PlanId, ProductId } from '../../src/core/testing/ids';
import { ENDED_BY_HAND, startedByHand } from '../core/byHand';
import { isRunning, runningActivities } from './schedule';
import { NO_END } from './planTimes';
import { progressOfAllRuns } from './state';
import { addMessage } from './activityMessages';
import { attributesOf, GOLD, SILVER } from '../player/attributes';
import { countVictory } from '../battle/battles';
import { Context } from '../core/Context';
import { countDeed, Deed } from '../tasks/deeds';
import './activities';
import './activityRules';
import './dayRewards';
import './coinGame';
import '../heroes/awakening';
import { openStages } from '../campaign/campaign';
import '../cities/cityGlory';
import './diligence';
import './festival';
import './memoryGame';
import './firstDays';
import '../heroes/heroRequests';
import '../legion/legionContestRequests';
import './monsterRewards';
import '../heroes/lineups';
import '../shop/discounts';
import '../shop/offers';
import './preheat';
import '../shop/privilege';
import '../shop/recharge';
import '../recruit/recruitPasses';
import '../recruit/recruitRequests';
import '../recruit/recruitWheel';
import './returning';
import '../season/seasonPreview';
import './chosenPacks';
import './heroSouls';
import './surveys';
import './treasureDig';
import '../troops/troopRequests';
import './warOrder';
import { addFollowingChanges, sendAtLogin } from '../core/handlers';
import { foundLegion } from '../legion/membership';
import { openOrder, placeOrder, settleOrder } from '../shop/payments';
import { bonusesOf } from '../player/bonuses';
import { framesOf } from '../player/frames';
import { passSecond } from '../core/seconds';
import { claimSign } from '../player/signs';
import { profileOf } from '../player/profile';
import { bagOf, give } from '../player/rewards';
import { row, setting, table } from '../core/tables';
import { mailboxOf } from '../social/mailbox';
import { testPlayer } from '../testing/testPlayer';
import { type Answer, replyTo } from '../testing/answerOf';

/** `type` of plans that the calendar starts. */
const BY_CALENDAR = 6;
/** `single` of activities that are parts of a festival. */
const PART = 12;
/**
 * Day 20,000 since 1970 is a Friday, on which the test of the weekly packs relies.
 */
const NOON = 20_000 * DAY + 12 * HOUR;
/**
 * One entry of the list that clients receive, derived from the reply so that it follows the
 * protocol.
 */
type Base = Answer<'ProtoActivity_ActivityGetAllActivityInfoReq'>['activitys'][number];

let { player, server } = testPlayer();
let pushed: Context['pushesBeforeReply'];

/**
 * Unlike a plain call, this also adds the following changes and keeps the pushed messages when the
 * request is refused, because both happen in `finally`. The exception still reaches the caller.
 */
function ask<N extends RequestName>(name: N, request?: Init<Request<N>>): Answer<N> {
  const context = new Context(server, player);
  try {
    return replyTo(name, request, context);
  } finally {
    addFollowingChanges(context);
    pushed = context.pushes;
  }
}

/**
 * Tests also call this just as a visit of the player: rewards that he has missed are expected in
 * his mailbox after it.
 */
const activities = () => ask('ProtoActivity_ActivityGetAllActivityInfoReq').activitys;
/**
 * Starts the plan at the present time, or starts it anew if it has run before. The result is
 * undefined if the activity is not offered to this player, although the type does not say so; the
 * test of returning players uses this.
 */
const started = (plan: number): Base => {
  startedByHand(server)[plan] = server.now;
  return activities().find(({ planid }) => planid === plan)!;
};
/**
 * The state of one row. In these tests `status` 0 means that the requirement is not met, 1 that
 * the row can be claimed, and 2 that it was claimed. Throws if the plan is not listed.
 */
const stateOf = (plan: number, row: number) =>
  activities().find(({ planid }) => planid === plan)!.selfInfo!.detailInfos[row];
const claim = (activityId: number, awardId: number) =>
  ask('ProtoActivity_ActivityGetActivityRewardReq', { activityId, awardId });

/**
 * Orders a product and pays for it. `ext` says for which row of which activity: "activity_row" or
 * "activity_row_chosen contents".
 */
function buy(product: number, ext: string, between = () => {}): void {
  // Ordering checks whether the product is offered, so a refusal is thrown here, before anything
  // is paid.
  const { order } = placeOrder(new Context(server, player), product, ext);
  // Runs while the order is placed but not paid. Tests change the featured hero here, to show that
  // the order keeps what was promised.
  between();
  expect(openOrder(server, order.id)).not.toBeNull();
  expect(settleOrder(server, order.id)).toBe(true);
}
const joinLegion = () => foundLegion(server, player, { name: 'Wolves', tag: 'WLV', flag: '' });
/**
 * Reports the deed directly to the counters, without playing a battle or making a payment.
 */
const deed = (kind: Deed, times: number) => countDeed(new Context(server, player), kind, times);

beforeEach(() => {
  ({ player, server } = testPlayer({ uid: 1, level: 20, now: NOON, openedAt: NOON }));
  // A known amount, from which the later checks of prices start, such as 4900 after buying three
  // levels.
  attributesOf(player)[GOLD] = 5000;
});

/**
 * A case for each kind of activity: its id in `ACTIVITY_PLAN`, a row that can be claimed, and `move`, which does what
 * this row requires.
 */
const KINDS: [name: string, plan: number, row: number, move: (activityId: number) => void][] = [
  ['recharge targets', PlanId.RECHARGE_TARGETS, 1, () => deed(Deed.PAID, 6)],
  ['gold spent', PlanId.GOLD_SPENT, 1, () => deed(Deed.SPENT, 100)],
  ['recharge of a day', PlanId.RECHARGE_OF_DAY, 1, () => deed(Deed.PAID, 6)],
  ['recharge tiers', PlanId.RECHARGE_TIERS, 1, () => deed(Deed.PAID, 30)],
  ['days in a row', PlanId.PAYMENT_DAYS, 1, () => deed(Deed.PAID, 6)],
  ['a payment every day', PlanId.DAILY_PAYMENT, 1, () => deed(Deed.PAID, 6)],
  ['a payment every day, after servers were merged', PlanId.DAILY_PAYMENT_AFTER_MERGE, 1, () => deed(Deed.PAID, 6)],
  ['recharge of a day, after servers were merged', PlanId.RECHARGE_OF_DAY_AFTER_MERGE, 1, () => deed(Deed.PAID, 6)],
  ['the growth fund', PlanId.GROWTH_FUND, 10, (id) => buy(ProductId.GROWTH_FUND, String(id))],
  ['a sold pack', PlanId.WEEKLY_PACKS, 11001, (id) => buy(ProductId.PACK_FOR_6, `${id}_11001`)],
  ['a pack in its time', PlanId.TIMED_PACKS, 1, (id) => buy(ProductId.PACK_FOR_30, `${id}_1`)],
  [
    'a pack with choices',
    PlanId.TIMED_PACKS,
    2,
    (id) => buy(ProductId.PACK_FOR_68, `${id}_2_3:${ItemId.SOUL_OF_ALDRIC}:10,3:${ItemId.FIELD_MANUAL}:5`),
  ],
  ['a chest before the season', PlanId.SEASON_PREVIEW, 5, (id) => buy(ProductId.SEASON_CHEST, `${id}_5`)],
  ['the rebate of a day', PlanId.DAILY_REBATE, 1, (id) => buy(ProductId.PACK_FOR_6, `${id}_1`)],
  ['a step of the discount', PlanId.DISCOUNTS, 1, (id) => buy(ProductId.PACK_FOR_6, `${id}_1`)],
  ['a task of the war order', PlanId.WAR_ORDER, 4, () => deed(Deed.BATTLE_WON, 10)],
  ['the first recharge', PlanId.FIRST_RECHARGE, 1, () => deed(Deed.PAID, 6)],
  ['a mission of the first days', PlanId.FIRST_DAYS, 11002, () => deed(Deed.BATTLE_WON, 8)],
  ['a mission before a season', PlanId.SEASON_PREPARATION, 11001, () => deed(Deed.BATTLE_WON, 10)],
  ['a chest before a season', PlanId.SEASON_PREPARATION, 14003, (id) => buy(ProductId.PACK_FOR_6, `${id}_14003`)],
  ['a mission of the awakening', PlanId.AWAKENING, 11101, () => deed(Deed.HERO_TAUGHT, 20)],
  [
    'the points of the awakening',
    PlanId.AWAKENING,
    20001,
    (id) => {
      // The points come from claimed missions, not from the deeds themselves. Sixty deeds complete
      // both missions, and claiming them makes the row of points claimable.
      deed(Deed.HERO_TAUGHT, 60);
      for (const mission of [11101, 11103]) claim(id, mission);
    },
  ],
  ['a city on the road of conquest', PlanId.ROAD_OF_CONQUEST, 1, () => openStages(player, 3, 0)],
  ['a goal of the legion', PlanId.LEGION_WORK, 1, () => (joinLegion(), deed(Deed.EARNED_POINTS, 100))],
  ['a goal of its battles', PlanId.LEGION_VICTORIES, 1, () => (joinLegion(), deed(Deed.BATTLE_WON, 20))],
  ['own points for the legion', PlanId.LEGION_POINTS, 11, () => deed(Deed.EARNED_POINTS, 100)],
  ['a gift of the call of heroes', PlanId.CALL_OF_HEROES, 4, (id) => buy(ProductId.PACK_FOR_6, `${id}_4`)],
  ['glory of a city', PlanId.CITY_GLORY, 201, () => openStages(player, 2, 0)],
  ['a box of the shop', PlanId.HALF_PRICE_MARKET, 11, (id) => (deed(Deed.PAID, 6), claim(id, 2))],
];

// The steps depend on each other: the row is refused before its requirement is met, pays once
// after it, and is refused again after the activity has ended. A new kind of activity needs only
// another entry in KINDS.
it.each(KINDS)('%s: appears, counts its deed, pays once, and ends', (_name, plan, row, move) => {
  const { activityId } = started(plan);
  expect(() => claim(activityId, row)).toThrow('refused');
  move(activityId);
  expect(stateOf(plan, row)).toMatchObject({ status: 1 });
  // Bag and attributes are kept as text, because the objects themselves change when something is
  // paid out and would then be equal to themselves.
  const before = JSON.stringify([bagOf(player), attributesOf(player)]);
  claim(activityId, row);
  expect(JSON.stringify([bagOf(player), attributesOf(player)])).not.toBe(before);
  // `pushed` still belongs to the claim, the latest request. This must be read before the next
  // claim replaces it.
  const update = pushed.find(({ name }) => name === 'ProtoActivity_ActivityUpdateItemReq');
  expect(update?.body).toMatchObject({ awardIds: String(row) });
  // The second tap, or a request that is sent again, brings nothing.
  const after = JSON.stringify([bagOf(player), attributesOf(player)]);
  expect(() => claim(activityId, row)).toThrow('refused');
  expect(JSON.stringify([bagOf(player), attributesOf(player)])).toBe(after);
  // A start at 0, in 1970, is so long ago that the plan no longer runs, and the entry keeps the
  // calendar from starting it.
  startedByHand(server)[plan] = 0;
  expect(activities().some(({ planid }) => planid === plan)).toBe(false);
  expect(() => claim(activityId, row)).toThrow('refused');
});

/**
 * Ends a run in the same way as the test above. The player notices at his next visit, so tests
 * call `activities` afterwards.
 */
const end = (plan: number) => {
  startedByHand(server)[plan] = 0;
};
/**
 * Finds the mails of an activity by its name in their text, and returns the reward string of each,
 * so that both the contents and the number of mails can be compared.
 */
const inMail = (plan: number) =>
  mailboxOf(player, server.now)
    .mails.filter(({ text }) => text.includes(row('ACTIVITY_PLAN', plan)!.name))
    .map(({ rewards }) => rewards);

/**
 * Rewards that the player has paid for or earned, but not claimed: plan, purchase, function that lets the time pass,
 * and the rewards that are mailed then.
 */
const UNCLAIMED: [name: string, plan: number, pay: (id: number) => void, pass: () => void, mail: string][] = [
  [
    'a pack whose sale is over',
    PlanId.TIMED_PACKS,
    (id) => buy(ProductId.PACK_FOR_30, `${id}_1`),
    () => (server.now += 3 * DAY),
    `3:${ItemId.SOUL_OF_RAGNHILD}:10,3:${ItemId.FIELD_MANUAL}:10,3:${ItemId.WAR_MEDAL}:3`,
  ],
  [
    'a pack with choices',
    PlanId.TIMED_PACKS,
    (id) => buy(ProductId.PACK_FOR_68, `${id}_2_3:${ItemId.SOUL_OF_ALDRIC}:10,3:${ItemId.FIELD_MANUAL}:5`),
    () => end(PlanId.TIMED_PACKS),
    `3:${GOLD}:300,3:${ItemId.SOUL_OF_ALDRIC}:10,3:${ItemId.FIELD_MANUAL}:5`,
  ],
  [
    'the rebate of a day',
    PlanId.DAILY_REBATE,
    (id) => buy(ProductId.PACK_FOR_6, `${id}_1`),
    () => ((server.now += DAY), started(PlanId.DAILY_REBATE)),
    `3:${GOLD}:60,3:${ItemId.DRILL_NOTES}:3`,
  ],
  [
    'a level of the war order',
    PlanId.WAR_ORDER,
    (id) => (buy(ProductId.WAR_ORDER, String(id)), deed(Deed.BATTLE_WON, 10), claim(id, 4)),
    () => end(PlanId.WAR_ORDER),
    `3:${SILVER}:8000,3:${ItemId.FIELD_MANUAL}:5`,
  ],
  [
    'the days that a card has left',
    PlanId.DISCOUNTS,
    (id) => ((server.now += 5 * DAY), buy(ProductId.DISCOUNT_CARD, `${id}_0`), claim(id, 0)),
    () => (server.now += 30 * DAY),
    `3:${GOLD}:6960,3:${ItemId.DRILL_NOTES}:30,3:${ItemId.FIELD_MANUAL}:30,3:${ItemId.WAR_MEDAL}:30,3:${ItemId.GOLDEN_INVITATION}:12`,
  ],
  [
    'a pack of yesterday, beside that of the card',
    PlanId.DISCOUNTS,
    (id) => buy(ProductId.PACK_FOR_6, `${id}_1`),
    () => (server.now += DAY),
    row('PAY_DISCOUNT', 1)!.rewards,
  ],
  [
    'what the last day has brought',
    PlanId.RECHARGE_OF_DAY,
    () => deed(Deed.PAID, 6),
    () => (server.now = NOON + row('ACTIVITY_PLAN', PlanId.RECHARGE_OF_DAY)!.time),
    `3:${GOLD}:60`,
  ],
];
// The purchase is made through the activity's id, then time passes or the run ends. What the
// player did not claim must arrive as one mail with exactly the listed rewards.
it.each(UNCLAIMED)('mails what was paid for and not claimed: %s', (_name, plan, pay, pass, mail) => {
  const { activityId } = started(plan);
  pay(activityId);
  activities();
  // Nothing may be mailed as long as the player can still claim it himself.
  expect(inMail(plan)).toEqual([]);
  pass();
  // Two visits: the first one finds the missed rewards, and the second must not mail them again.
  activities();
  activities();
  expect(inMail(plan)).toEqual([mail]);
});

it('still shows the choices for one pack after another is claimed', () => {
  const { activityId } = started(PlanId.CHOSEN_PACKS);
  buy(ProductId.PACK_FOR_6, `${activityId}_1_3:${ItemId.WAR_CHRONICLE}:2`);
  buy(ProductId.PACK_FOR_12, `${activityId}_2_3:${ItemId.SOUL_OF_ALDRIC}:10,3:${ItemId.FIELD_MANUAL}:5`);
  activities();
  claim(activityId, 1);
  // A message about granted rewards uses the text `rewards` for them and so overwrites the
  // player's choices on the client. The last message must therefore contain the choices again, for
  // both packs and joined by "|".
  const last = pushed.filter(({ name }) => name === 'ProtoActivity_ActivityUpdateItemReq').at(-1);
  expect(last?.body).toMatchObject({
    tempStr: { rewards: `1_3:${ItemId.WAR_CHRONICLE}:2|2_3:${ItemId.SOUL_OF_ALDRIC}:10,3:${ItemId.FIELD_MANUAL}:5` },
  });
});

it('sells a weekly pack again from Monday on', () => {
  const WEEKLY_PACK = 12001;
  const { activityId } = started(PlanId.WEEKLY_PACKS);
  buy(ProductId.PACK_FOR_30, `${activityId}_${WEEKLY_PACK}`);
  claim(activityId, WEEKLY_PACK);
  const onDay = (later: number) => {
    // Sets the time from NOON instead of adding to it, so the days passed to `onDay` are absolute
    // and must be given in ascending order to let time run forward.
    server.now = NOON + later * DAY;
    return stateOf(PlanId.WEEKLY_PACKS, WEEKLY_PACK).status;
  };
  // Two days after Friday is still the same week, so the pack stays claimed. On the third day,
  // Monday, its status is 0 and it can be bought again.
  expect([0, 2, 3].map(onDay), 'Friday, Sunday and Monday').toEqual([2, 2, 0]);
});

it('sells nothing that is not offered, and nothing twice', () => {
  const { activityId } = started(PlanId.TIMED_PACKS);
  const order = (product: number, ext: string) => placeOrder(new Context(server, player), product, ext);
  // In order: the product of another price, an unknown row, an unknown activity, a pack without
  // its choices, and a choice that is not offered.
  for (const [product, ext] of [
    [ProductId.PACK_FOR_6, `${activityId}_1`],
    [ProductId.PACK_FOR_30, `${activityId}_99`],
    [ProductId.PACK_FOR_30, '0_1'],
    [ProductId.PACK_FOR_68, `${activityId}_2`],
    [ProductId.PACK_FOR_68, `${activityId}_2_3:${ItemId.SOUL_OF_ALDRIC}:10,3:${GOLD}:9999`],
    // The sale of this pack has not begun.
    [ProductId.PACK_FOR_12, `${activityId}_3`],
  ] as const)
    expect(() => order(product, ext), `${product} ${ext}`).toThrow('refused');
  buy(ProductId.PACK_FOR_30, `${activityId}_1`);
  // The pack is paid but not claimed yet. That already counts as sold.
  expect(() => order(ProductId.PACK_FOR_30, `${activityId}_1`)).toThrow('refused');
});

it('shows the next day of payments only after the previous one was reached', () => {
  started(PlanId.PAYMENT_DAYS);
  // Keys that are whole numbers are listed in ascending order, so the first one is the lowest row
  // shown, which is the present day.
  const day = () =>
    Object.keys(activities().find(({ planid }) => planid === PlanId.PAYMENT_DAYS)!.selfInfo!.detailInfos).map(
      Number,
    )[0];
  server.now += DAY;
  // A day without a payment does not move the list on: it is the second day of the activity, but
  // still day 1 of payments.
  expect(day()).toBe(1);
  deed(Deed.PAID, 6);
  const { activityId } = activities().find(({ planid }) => planid === PlanId.PAYMENT_DAYS)!;
  claim(activityId, 1);
  // Row 5 can already be claimed after one paid day, while row 6 is still refused on the next day,
  // before another payment.
  claim(activityId, 5);
  expect(day()).toBe(1);
  server.now += DAY;
  expect(day()).toBe(2);
  expect(() => claim(activityId, 6)).toThrow('refused');
});

it.each([
  [
    PlanId.PAYMENT_DAYS,
    4,
    [
      `3:${GOLD}:60,3:${ItemId.DRILL_NOTES}:5`,
      `3:${SILVER}:10000,3:${ItemId.FIELD_MANUAL}:3,3:${ItemId.WAR_CHRONICLE}:2,3:${GOLD}:60,3:${ItemId.WAR_MEDAL}:2`,
    ],
  ],
  [PlanId.DAILY_PAYMENT, 5, [`3:${GOLD}:60,3:${SILVER}:10000`, `3:${GOLD}:60,3:${ItemId.WAR_MEDAL}:2`]],
])('shows the present day and mails rewards that were not claimed on their day (plan %i)', (plan, last, mails) => {
  const { activityId } = started(plan);
  // Keeps the rows up to `last`, which belong to single days. Further rows of the plan would
  // disturb the comparison.
  const days = () =>
    Object.entries(activities().find(({ planid }) => planid === plan)!.selfInfo!.detailInfos)
      .filter(([id]) => Number(id) <= last)
      .map(([id, { status }]) => [Number(id), status]);
  // Pays and visits twice on the same day, so the test fails if a second payment counts as another
  // day.
  const payTwice = () => [1, 2].forEach(() => (deed(Deed.PAID, 6), activities()));
  payTwice();
  expect(days()).toEqual([[1, 1]]);
  server.now += DAY;
  // The unclaimed reward of the first day has been mailed, and the list has moved on to day 2.
  expect([days(), inMail(plan)]).toEqual([[[2, 0]], [mails[0]]]);
  payTwice();
  claim(activityId, 2);
  expect(days()).toEqual([[2, 2]]);
  // Two days pass, one of them without a payment, and the list shows day 3 and not day 4.
  server.now += 2 * DAY;
  expect(days()).toEqual([[3, 0]]);
  payTwice();
  server.now += DAY;
  end(plan);
  activities();
  // Two mails in all, for days 1 and 3. The reward of day 2 was claimed and must not be among
  // them.
  expect(inMail(plan)).toEqual(mails);
});

it.each([PlanId.PAYMENT_DAYS, PlanId.RECHARGE_OF_DAY, PlanId.DAILY_PAYMENT])(
  'counts no payment before the activity begins (plan %i)',
  (plan) => {
    const first = () => activities().find(({ planid }) => planid === plan)?.selfInfo!.detailInfos[1];
    // Goes forward in half days until the calendar lists the activity with its first row. The
    // payment that follows has to come before the start, while the activity is announced.
    while (!first()) server.now += DAY / 2;
    deed(Deed.PAID, 6);
    // A visit between the payment and the start. It must not turn the early payment into progress.
    first();
    server.now += DAY;
    expect([first(), inMail(plan)]).toMatchObject([{ status: 0 }, []]);
  },
);

it('counts only money paid after the activity has begun, also while the player is disconnected', () => {
  const begins = NOON + 600;
  // A start in the future: the activity is announced for ten minutes before it begins.
  startedByHand(server)[PlanId.RECHARGE_TIERS] = begins;
  const count = () => Number(stateOf(PlanId.RECHARGE_TIERS, 1).proc);
  expect(count()).toBe(0);
  buy(ProductId.GOLD_FOR_68, '');
  server.now = begins + 600;
  // The first visit after the start comes ten minutes late, and still the payment made during the
  // announcement is left out.
  expect(count()).toBe(0);
  buy(ProductId.GOLD_FOR_68, '');
  // Only the second payment of 68 counts. With the first one this would be 136.
  expect(count()).toBe(68);
});

it('mails an unclaimed daily gift, if it was offered', () => {
  // Buys a pack, lets a day pass and returns how many mails about the gift there are in total. The
  // first call happens without the daily gift on offer and must add none, so 1 after the second
  // call is a single new mail.
  const payOneDay = () => {
    buy(ProductId.PACK_FOR_68, `${started(PlanId.DISCOUNTS).activityId}_4`);
    server.now += DAY;
    ask('ProtoActivity_ActivityDailyGiftReq');
    return mailboxOf(player, server.now).mails.filter(({ text }) => text.includes('Gift of the day')).length;
  };
  expect(payOneDay()).toBe(0);
  started(PlanId.DAILY_GIFT);
  expect(payOneDay()).toBe(1);
});

it('the player may choose one pack for each amount that he has paid', () => {
  const { activityId } = started(PlanId.RECHARGE_CHOICE);
  // 250 is enough for two choices. Rows 1 and 3 use them up, so row 2 is refused although it was
  // not claimed before.
  deed(Deed.PAID, 250);
  claim(activityId, 1);
  claim(activityId, 3);
  expect(() => claim(activityId, 2)).toThrow('refused');
  expect([bagOf(player)[ItemId.SOUL_OF_BRANNOC], bagOf(player)[ItemId.FIELD_MANUAL]]).toEqual([10, 20]);
});

// The limit of 100 is shared by the rows. Two claims of the largest row take 40 each and leave 20,
// a third would exceed that, and rows 12 and 11 together take exactly the rest.
it('limits how many souls of a hero are sold, and shows how many are left', () => {
  const { activityId } = started(PlanId.HERO_SOULS);
  const LARGEST = 13;
  expect(stateOf(PlanId.HERO_SOULS, 1)).toMatchObject({ leftnum: 100 });
  claim(activityId, LARGEST);
  claim(activityId, LARGEST);
  expect(stateOf(PlanId.HERO_SOULS, 1)).toMatchObject({ leftnum: 20 });
  expect(() => claim(activityId, LARGEST)).toThrow('refused');
  // Row 12 fits into the remaining 20 once. What is left after it is too little for a second time,
  // but enough for row 11.
  claim(activityId, 12);
  expect(() => claim(activityId, 12)).toThrow('refused');
  claim(activityId, 11);
  expect([stateOf(PlanId.HERO_SOULS, 1), bagOf(player)[ItemId.SOUL_OF_LEANDROS]]).toMatchObject([{ status: 2 }, 100]);
});

it('a survey pays once; other activities are refused as surveys, and other rows as recommended teams', () => {
  // Returns a function, so that `toThrow` can call it. The survey is started inside, and the
  // report names both its plan and the id of its run.
  const answerSurvey = (plan: number) => () => {
    const report = JSON.stringify({ season: plan, actId: started(plan).activityId });
    return claimSign('diaocha', report, new Context(server, player));
  };
  expect(answerSurvey(26)).toThrow('refused');
  expect(answerSurvey(PlanId.SURVEY)()).toMatchObject({ playRwd: expect.any(String) });
  // The same survey again: the answer has been paid for, so it is refused.
  expect(answerSurvey(PlanId.SURVEY)).toThrow('refused');
  expect(() => ask('ProtoMission_MissionGetRecommendRewardReq', { commendId: 31, type: 2 })).toThrow('refused');
});

it('sells goods for points until goods or points run out', () => {
  const { activityId } = started(PlanId.POINTS_SHOP);
  // 130 points pay for two of these goods, and the third claim is refused. Each brings five, hence
  // 10 in the bag.
  deed(Deed.SPENT, 130);
  claim(activityId, 11);
  claim(activityId, 11);
  expect(() => claim(activityId, 11)).toThrow('refused');
  expect(bagOf(player)[ItemId.DRILL_NOTES]).toBe(10);
});

it('gifts of cards and passes can be claimed once a day, and only by their owners', () => {
  const privilege = started(PlanId.PRIVILEGES);
  const passes = started(PlanId.RECRUIT_PASSES);
  const gift = () => ask('ProtoActivity_ActivityPrivilegeReceiveReq', { type: 2 });
  const recruits = () => ask('ProtoActivity_ActivityRecruitSubscribeRewardReq', { type: 1 });
  // Without a purchase neither gift is available, even though both activities run.
  for (const take of [gift, recruits]) expect(take).toThrow('refused');
  buy(ProductId.PRIVILEGES, String(privilege.activityId));
  buy(ProductId.RECRUIT_PASS, String(passes.activityId));
  for (const take of [gift, recruits]) {
    take();
    expect(take).toThrow('refused');
  }
  server.now += DAY;
  for (const take of [gift, recruits]) take();
  // Long enough for both the card and the pass to expire, so that the next purchase begins a new
  // period.
  server.now += 40 * DAY;
  for (const take of [gift, recruits]) expect(take).toThrow('refused');
  buy(ProductId.RECRUIT_PASS, String(passes.activityId));
  // The day of the purchase counts as the first, so 29 days later is the thirtieth and last day.
  // One more day is too late, also for a purchase made at noon.
  server.now += 29 * DAY;
  recruits();
  server.now += DAY;
  expect(recruits, 'thirty days, also after a purchase at noon').toThrow('refused');
  // After the period has ended the pass can be bought again, and its gift is available on the same
  // day.
  buy(ProductId.RECRUIT_PASS, String(passes.activityId));
  recruits();
});

it.each([
  ['from midnight', PlanId.SIGN_IN],
  ['from five in the morning', PlanId.FESTIVAL_SIGN_IN],
])("today's sign-in reward is free in an activity whose days count %s", (_when, plan) => {
  const shown = () => activities().find(({ planid }) => planid === plan);
  // Waits in steps of an hour until the calendar lists the activity, so the test does not depend
  // on its date.
  while (!shown()) server.now += HOUR;
  const { activityId, startTime } = shown()!;
  // `startTime` is in milliseconds and may lie within a day. Rounding it down to whole days gives
  // the point from which `signAt` counts.
  const midnight = Math.floor(Number(startTime) / 1000 / DAY) * DAY;
  // Sets the clock to an hour of a day, claims a row, and returns the gold that this has cost. The
  // result is negative if the reward itself contains gold.
  const signAt = (day: number, hour: number, row: number) => {
    server.now = midnight + (day - 1) * DAY + hour * HOUR;
    const before = attributesOf(player)[GOLD];
    claim(activityId, row);
    return before - attributesOf(player)[GOLD];
  };
  expect(signAt(1, 6, 1)).toBe(0);
  // At four in the morning the previous day still counts. So row 2 is refused at 4:00 on day 2 but
  // free at 5:00, and row 3 is still free at 4:00 on day 4.
  expect(() => signAt(2, 4, 2)).toThrow('refused');
  expect([signAt(2, 5, 2), signAt(4, 4, 3), signAt(7, 23, 7)]).toEqual([0, 0, 0]);
  // 5.001 hours is 3.6 seconds after five. A player who taps just after the change of day must not
  // pay for the reward of the day before.
  expect(signAt(7, 5.001, 6), "yesterday's reward, claimed seconds after the day began").toBeLessThanOrEqual(0);
  // Row 4 is three days late on day 7, so it costs gold.
  expect(signAt(7, 23, 4)).toBeGreaterThan(0);
});

// Compares two tables and returns names, so a failure tells which definitions have no plan.
it('every defined activity has a plan', () => {
  const planned = new Set([...table('ACTIVITY_PLAN').values()].map(({ define }) => define));
  const withoutPlan = [...table('ACTIVITY_DEFINE').values()]
    .filter(({ id }) => !planned.has(id))
    .map(({ name }) => name);
  expect(withoutPlan).toEqual([]);
});

it('a running war order counts all deeds of the day on which the player first sees it', () => {
  // The order has been running for a day before the player sees it, and the deed comes before his
  // first visit too.
  startedByHand(server)[PlanId.WAR_ORDER] = server.now - DAY;
  deed(Deed.CAME, 1);
  expect(stateOf(PlanId.WAR_ORDER, 1)).toMatchObject({ status: 1 });
});

it('a war order rises by experience or gold, and its second line of rewards is only for buyers', () => {
  const { activityId } = started(PlanId.WAR_ORDER);
  const take = (awardId: number) =>
    ask('ProtoActivity_ActivityWarOrderGetRewardReq', { activityId, awardId }).rewardStr;
  const state = () => activities().find(({ planid }) => planid === PlanId.WAR_ORDER)!.selfInfo!;
  deed(Deed.BATTLE_WON, 10);
  // Claiming the mission brings the experience: the order is at level 1 with 5 left over.
  claim(activityId, 4);
  expect(state().otherInfo).toMatchObject({ level: 1, exp: 5, isBuy: 0 });
  expect(() => take(11)).toThrow('refused');
  expect(take(10)).toBe(`3:${SILVER}:3000`);
  expect(() => take(10)).toThrow('refused');
  // Three levels for 100 gold: from level 1 to 4, and from 5000 gold to 4900.
  ask('ProtoActivity_ActivityWarOrderBuyLvReq', { activityId, level: 3 });
  expect([state().otherInfo.level, attributesOf(player)[GOLD]]).toEqual([4, 4900]);
  expect(() => ask('ProtoActivity_ActivityWarOrderBuyLvReq', { activityId, level: 18 })).toThrow('refused');
  buy(ProductId.WAR_ORDER_WITH_LEVELS, String(activityId));
  // This product adds 20 levels to the 4 that the player has, and opens the second line of
  // rewards.
  expect(state().otherInfo).toMatchObject({ level: 24, isBuy: 1 });
  // 0 takes whatever can be claimed. Afterwards there are 48 records, which is 24 levels with two
  // lines each, including the one claimed earlier.
  take(0);
  expect(state().selfRecord).toHaveLength(48);
  expect(() => take(0)).toThrow('refused');
});

// Its product brings 10 levels, where that of the war order brings 20, so the number must not be
// shared between the two.
it('the crown order is sold with its own number of levels', () => {
  const { activityId } = started(PlanId.CROWN_ORDER);
  buy(ProductId.CROWN_ORDER, String(activityId));
  expect(activities().find(({ planid }) => planid === PlanId.CROWN_ORDER)!.selfInfo!.otherInfo).toMatchObject({
    level: 10,
    isBuy: 1,
  });
});

it('a war order with levels is not sold to players who have all levels, but earlier orders are delivered', () => {
  const { activityId } = started(PlanId.WAR_ORDER);
  const order = (product: number) => placeOrder(new Context(server, player), product, String(activityId));
  // Placed while the player still lacks levels, so this order is valid and must be delivered
  // later.
  const placed = order(ProductId.WAR_ORDER_WITH_LEVELS).order;
  // Progress is kept by plan id. Setting the level directly saves the test from earning 25 levels.
  progressOfAllRuns(player)[PlanId.WAR_ORDER].counters.level = 25;
  expect(() => order(ProductId.WAR_ORDER_WITH_LEVELS)).toThrow('refused');
  // The order without levels is still accepted, as it opens the second line of rewards.
  order(ProductId.WAR_ORDER);
  expect(settleOrder(server, placed.id)).toBe(true);
  // The levels of the delivered order are not added on top of 25, but the purchase itself counts.
  expect(progressOfAllRuns(player)[PlanId.WAR_ORDER].counters).toMatchObject({ level: 25, isBuy: 1 });
});

it('each prize of a treasure chapter is found once, and the best one opens the next chapter', () => {
  const { activityId } = started(PlanId.TREASURE_DIG);
  const floor = () => activities().find(({ planid }) => planid === PlanId.TREASURE_DIG)!.selfInfo!.otherInfo.floor;
  // Spot 1 of the second chapter, 10000 + 100 × 2 + 1, is closed until the best prize of the first
  // is found.
  expect(() => claim(activityId, 10201)).toThrow('refused');
  // Ids of spots: 10000 + 100 × chapter + number.
  for (let spot = 10101; spot <= 10110; spot++) claim(activityId, spot);
  // Ten digs have taken 200 of the 5000 gold, and `floor` has risen to 1.
  expect([floor(), bagOf(player)[ItemId.GOLDEN_INVITATION], attributesOf(player)[GOLD]]).toEqual([1, 2, 4800]);
  // A spot that was already dug, one beyond the ten of its chapter, and one in a chapter that is
  // not open.
  for (const spot of [10101, 10111, 10301]) expect(() => claim(activityId, spot)).toThrow('refused');
  claim(activityId, 10201);
});

it('rewards repeated deeds, one stage after the other', () => {
  const take = (tid: number, tp: number) => ask('ProtoPlayer_CultivateGetReq', { tid, tp }).cultivateInfos;
  expect(() => take(111, 1)).toThrow('refused');
  deed(Deed.BATTLE_WON, 200);
  expect(take(111, 1)).toMatchObject({ '1:1': { buy: false, award: '100000' } });
  // The stage that was just taken, its second reward, which must be bought first, and a stage
  // whose predecessors are not finished.
  for (const [tid, tp] of [
    [111, 1],
    [111, 2],
    [121, 1],
  ])
    expect(() => take(tid, tp)).toThrow('refused');
  buy(5311, '111');
  expect(take(111, 2)).toMatchObject({ '1:1': { buy: true, award: '300000' } });
  // Finishes the remaining stages of the first group. Only then does 121 open, and the key of the
  // reply changes from "1:1" to "1:2".
  for (let tid = 112; tid <= 116; tid++) take(tid, 1);
  expect(take(121, 1)).toMatchObject({ '1:2': { award: '100000' } });

  const win = (type: number) => countVictory(new Context(server, player), type);
  // Five victories of one type are not enough. Five of the other type complete the goal, so both
  // count together.
  for (let times = 0; times < 5; times++) win(BattleType.COMBAT_TYPE_FB_YXYZ);
  expect(() => take(511, 1)).toThrow('refused');
  for (let times = 0; times < 5; times++) win(BattleType.COMBAT_TYPE_FB_WJSL);
  expect(take(511, 1)).toMatchObject({ '5:1': { award: '100000' } });
});

it('sends the amount paid even if nothing else has changed', () => {
  const { activityId } = started(PlanId.RECHARGE_CHOICE);
  deed(Deed.PAID, 60);
  // This request changes nothing itself. It gives the server an occasion to send the new amount,
  // which is part of the texts and not of the rows.
  ask('ProtoActivity_ActivityGetResultInfoReq', { activityId });
  const body = expect.objectContaining({ activityId, tempStr: { value: '60' } });
  expect(pushed).toContainEqual({ name: 'ProtoActivity_ActivityUpdateItemReq', body });
});

it('messages of a running call of heroes stay when a player returns who took part in an earlier one', () => {
  started(PlanId.CALL_OF_HEROES);
  // Progress in the first run, which the player leaves behind without claiming what it brought.
  progressOfAllRuns(player)[PlanId.CALL_OF_HEROES].counters.draws = 50;
  server.now += 56 * DAY;
  startedByHand(server)[PlanId.CALL_OF_HEROES] = server.now;
  const context = new Context(server, player);
  const run = runningActivities(context).find(({ plan }) => plan.id === PlanId.CALL_OF_HEROES)!;
  // Added before the player visits the new run. His visit closes the old run, and that must not
  // remove messages of the new one.
  addMessage(context, run, 'record', `Anna,${ItemId.FIELD_MANUAL},2`);
  const { resultInfo } = activities().find(({ planid }) => planid === PlanId.CALL_OF_HEROES)!;
  // Shows that the visit has indeed closed the old run, as its rewards are mailed. Without this
  // the last check would prove little.
  expect(JSON.stringify(mailboxOf(player, server.now))).toContain('Call of Heroes');
  expect(resultInfo!.record).toEqual([`Anna,${ItemId.FIELD_MANUAL},2`]);
});

it('players who return after a long time get a rebate for what they had paid', () => {
  // A login is what tells the server how long the player was away, so each absence below ends with
  // a visit.
  const visit = () => sendAtLogin(new Context(server, player));
  /** Requests the state of the rebate, the rebate or the gift. */
  const [STATE, REBATE, GIFT] = [1, 2, 3];
  const back = (type: number) => ask('ProtoPlayer_PlayerDealRechargeRebateReq', { type });
  deed(Deed.PAID, 128);
  visit();
  server.now += 2 * DAY;
  visit();
  // Two days away do not count as a return: there is no rebate, the event is not listed, and a
  // claim is refused.
  expect(back(STATE).rebateStatus).toBe('-1');
  expect(started(PlanId.WELCOME_BACK)).toBeUndefined();
  expect(() => back(REBATE)).toThrow('refused');
  server.now += 20 * DAY;
  visit();
  // Starts the event at a later time, looks whether it is listed, and sets the clock back. The
  // start remains in the future until the next call replaces it.
  const isGreeted = (daysLater: number) => {
    server.now += daysLater * DAY;
    const event = started(PlanId.WELCOME_BACK);
    server.now -= daysLater * DAY;
    return !!event;
  };
  expect([isGreeted(0), isGreeted(70)], 'until he has claimed everything').toEqual([true, true]);
  // The rebate is twice the amount paid: 256 for 128. The two numbers of the status stand for the
  // rebate and the gift, both still unclaimed.
  expect(back(STATE)).toMatchObject({ rebateStatus: '0,0', money: 128, days: 1, addMoney: 256 });
  expect(back(REBATE)).toMatchObject({ rebateStatus: '1,0', rewards: `3:${GOLD}:256` });
  expect(() => back(REBATE)).toThrow('refused');
  // The gift is still unclaimed, so the event must greet him even in a run that starts much later.
  expect(isGreeted(70)).toBe(true);
  expect(back(GIFT).rebateStatus).toBe('1,1');
  expect([isGreeted(0), isGreeted(70)], 'only until the run of the event ends').toEqual([true, false]);
  // The frame that comes with the event is held for seven days from now.
  expect(framesOf(player, server.now).held[HeadFrame.HOMECOMER]).toMatchObject({ endTime: server.now + 7 * DAY });

  // Another absence of 20 days, followed by a login, with the state of the rebate that results.
  const returns = () => {
    server.now += 20 * DAY;
    visit();
    return back(STATE);
  };
  // The 128 were covered by the first rebate, so nothing is left to give back.
  expect(returns()).toMatchObject({ rebateStatus: '0,0', money: 0 });
  deed(Deed.PAID, 200);
  expect(returns(), 'each payment counts for one rebate only').toMatchObject({ money: 200, addMoney: 400 });
  expect(returns(), 'an unclaimed rebate is kept').toMatchObject({ money: 200 });
  // Worlds saved by older versions have no `repaid`. A claimed rebate then counts as covering all earlier payments.
  back(REBATE);
  delete player.slice<{ repaid?: number }>('visits', () => ({})).repaid;
  // 328 is the sum of both payments, 128 and 200. With the claimed rebate covering them, the next
  // return must show 0.
  player.slice('visits', () => ({ paid: 0 })).paid = 328;
  expect(returns()).toMatchObject({ money: 0 });
});

it('a player who was online all the time does not count as returning', () => {
  const visit = () => sendAtLogin(new Context(server, player));
  // Puts the player among those who are online, so that `passSecond` can notice his presence.
  Object.assign(server, { everyone: [{ player, push: () => {} }] });
  visit();
  // One second on each of twenty days is enough here to keep him from counting as absent, although
  // there is no login in between.
  for (let day = 0; day < 20; day++) {
    server.now += DAY;
    passSecond(server);
  }
  visit();
  expect(ask('ProtoPlayer_PlayerDealRechargeRebateReq', { type: 1 }).rebateStatus).toBe('-1');
});

it('recruits heroes of all realms: one draw is free, others cost invitations, and the thirtieth brings a best hero', () => {
  // Before the plan is started, the refusal has a reason of its own.
  expect(() => ask('ProtoHero_HeroWgbyRecruitReq', { num: 1 })).toThrow(`refused with ${Text.IS_OVER}`);
  const { activityId, selfInfo } = started(PlanId.SEASON_RECRUITS);
  expect(selfInfo!.otherInfo).toMatchObject({ value: 0, season: 1 });
  const draw = (num: number) => ask('ProtoHero_HeroWgbyRecruitReq', { num }).rewardInfo;
  bagOf(player)[ItemId.IMPERIAL_INVITATION] = 10;
  // Ten draws at once use up the ten invitations and leave the free draw alone, so its time is the
  // same as at the start.
  expect(ask('ProtoHero_HeroWgbyRecruitReq', { num: 10 }).time, 'one draw is still free').toBe(
    selfInfo!.otherInfo.free,
  );
  // This is the free draw, as the bag is empty. The next one fails for lack of invitations.
  draw(1);
  expect(() => draw(1)).toThrow(`refused with ${Text.NOT_ENOUGH}`);
  bagOf(player)[ItemId.IMPERIAL_INVITATION] = 30;
  draw(10);
  // 10 + 1 + 10 = 21 draws are done, and ten more would make 31. The request is refused as a
  // whole, although there are enough invitations.
  expect(() => draw(10), 'more than thirty draws in all').toThrow(`refused with ${Text.NONE_LEFT_FOR_YOU}`);
  // Nine single draws lead from 21 to 30, so the last of them is the thirtieth, which must bring a
  // hero with potential 6.
  const last = Array.from({ length: 9 }, () => draw(1)[0]).at(-1)!;
  expect(table('HERO').get(String(last.itemId))).toMatchObject({ potential: 6 });
  // Of the 30 invitations, 10 and then 9 were used, which leaves 11, and the counter stands at 30.
  expect([
    bagOf(player)[ItemId.IMPERIAL_INVITATION],
    activities().find((one) => one.activityId === activityId)!.selfInfo!.otherInfo.value,
  ]).toEqual([11, 30]);
  expect(() => draw(1)).toThrow(`refused with ${Text.NONE_LEFT_FOR_YOU}`);
});

it('sells goods for gold in the two days before a season, some with limits that are reset daily', () => {
  // Moves the clock as a side effect. The check for day 40 therefore has to come last, since the
  // claims below need that day.
  const isShownOn = (day: number) =>
    runningActivities({ server, now: (server.now = NOON + day * DAY) }).some(
      ({ plan }) => plan.id === PlanId.SEASON_PREVIEW,
    );
  expect([39, 42].map(isShownOn)).toEqual([false, false]);
  expect(isShownOn(40)).toBe(true);
  const { activityId } = activities().find(({ planid }) => planid === PlanId.SEASON_PREVIEW)!;
  for (const _time of [1, 2]) claim(activityId, 1);
  // Two pieces at 30 gold each, from 5000.
  expect(attributesOf(player)[GOLD]).toBe(4940);
  expect(() => claim(activityId, 1)).toThrow('refused');
  for (const _time of [1, 2, 3, 4, 5]) claim(activityId, 4);
  expect([1, 4].map((id) => stateOf(PlanId.SEASON_PREVIEW, id).leftnum)).toEqual([0, 0]);
  server.now += DAY;
  // A day later the first goods are back at 2, while those of row 4 stay at 0: their limit is for
  // the whole run.
  expect([1, 4].map((id) => stateOf(PlanId.SEASON_PREVIEW, id).leftnum)).toEqual([2, 0]);
});

it('sells the gifts of all days only while all of them can still be reached', () => {
  const { activityId } = started(PlanId.LOGIN_DAYS);
  const order = () => placeOrder(new Context(server, player), ProductId.GIFTS_OF_ALL_DAYS, String(activityId));
  // On the third day the purchase is accepted. Three days later, the same order is refused.
  server.now += 2 * DAY;
  order();
  server.now += 3 * DAY;
  expect(order).toThrow('refused');
});

it('shows every event in eight weeks, and no more than eight at a time', () => {
  const seen = new Set<number>();
  // 56 days, a full eight weeks. Each is checked at noon, and `seen` collects the plans over the
  // whole period.
  for (let day = 56; day < 112; day++) {
    const events = runningActivities({ server, now: NOON + day * DAY }).filter(
      // Count only activities that are listed by themselves. Parts of a festival appear in the festival's window.
      (run) => run.end !== NO_END && run.define.single !== PART && isRunning(run, NOON + day * DAY),
    );
    // The day is part of the message, because the same check runs 56 times.
    expect(events.length, `day ${day}`).toBeLessThanOrEqual(8);
    expect(events.length, `day ${day}`).toBeGreaterThan(0);
    for (const { plan } of events) seen.add(plan.id);
  }
  // Plans of other types are left out, as the calendar does not start them. What remains must have
  // been seen at least once, apart from parts of a festival.
  const planned = [...table('ACTIVITY_PLAN').values()].filter(({ type }) => type === BY_CALENDAR);
  expect(planned.filter(({ id, define }) => !seen.has(id) && row('ACTIVITY_DEFINE', define)!.single !== PART)).toEqual(
    [],
  );
});

it.each([
  ['wheel', PlanId.WHEEL, HeroId.BRANNOC, ItemId.SOUL_OF_BRANNOC],
  ['call of heroes', PlanId.CALL_OF_HEROES, HeroId.RASHAD, ItemId.SOUL_OF_RASHAD],
])('the %s gives a pack to owners of its featured hero, and then sells them another', (_name, plan, hero, souls) => {
  const { activityId } = started(plan);
  const [GIFT, SOLD_PACK] = [4001, 4002];
  // Without the hero, both the gift and the sale are refused.
  expect(() => claim(activityId, GIFT), 'not recruited').toThrow('refused');
  expect(() => buy(ProductId.PACK_FOR_6, `${activityId}_${SOLD_PACK}`)).toThrow('refused');
  // Gives the hero directly instead of relying on a random draw.
  give(new Context(server, player), `4:${hero}:1`);
  claim(activityId, GIFT);
  expect(stateOf(plan, GIFT).status).toBe(2);
  // The pack keeps the contents for the hero who was featured when the order was placed.
  buy(ProductId.PACK_FOR_6, `${activityId}_${SOLD_PACK}`, () => {
    // Only this activity lets players change the featured hero, so in the case of the wheel
    // nothing happens between order and payment.
    if (plan === PlanId.CALL_OF_HEROES) ask('ProtoActivity_ActivityChangeHeroReq');
  });
  // The gift may already have brought souls of this hero, so the pack is measured by its
  // difference.
  const before = bagOf(player)[souls] ?? 0;
  claim(activityId, SOLD_PACK);
  expect(bagOf(player)[souls]).toBe(before + 15);
  expect(() => claim(activityId, SOLD_PACK)).toThrow('refused');
});

it('if the call of heroes has no pool of its own, draws in the senior pool count for it', () => {
  started(PlanId.CALL_OF_HEROES);
  // Sets the edition for which the call of heroes has no pool of its own, so the ten draws below
  // go to the senior pool.
  profileOf(player).edition = Number(PlatformType.Tavo_Android_New);
  bagOf(player)[ItemId.GOLDEN_INVITATION] = 10;
  ask('ProtoHero_HeroGoldTenRecruitReq', { type: 1 });
  expect(progressOfAllRuns(player)[PlanId.CALL_OF_HEROES].counters.draws).toBe(10);
});

it('a pack of the call of heroes keeps the contents for the hero who was featured at its purchase', () => {
  const { activityId } = started(PlanId.CALL_OF_HEROES);
  const changeHero = () => void ask('ProtoActivity_ActivityChangeHeroReq');
  // The hero changes once between order and payment and once more after it. Both times the pack
  // must keep its contents.
  buy(ProductId.PACK_FOR_6, `${activityId}_4`, changeHero);
  changeHero();
  const { tempStr } = activities().find(({ planid }) => planid === PlanId.CALL_OF_HEROES)!.selfInfo!;
  // The text has the form "row_contents", so clients can show the kept contents instead of those
  // for the present hero.
  expect(tempStr).toEqual({ rewards: `4_3:${ItemId.SOUL_OF_RASHAD}:10,3:${ItemId.TALENT_STONE_OF_RASHAD}:1` });
  claim(activityId, 4);
  expect(bagOf(player)).toMatchObject({ [ItemId.SOUL_OF_RASHAD]: 10, [ItemId.TALENT_STONE_OF_RASHAD]: 1 });
});

it('strengthens all heroes each day before a season and during it, by the bonuses that the profile lists', () => {
  started(PlanId.SEASON_PREPARATION);
  // The bonuses are brought up to date by a visit, so one is needed after each change and before
  // each check.
  activities();
  expect(bonusesOf(player, 'heroes')).toContain('atk_300_0');
  // Ties the table to the setting from which the bonus is taken, so that the client shows the same
  // one as the server applies.
  expect(row('SCOPE', 1)).toMatchObject({ buffdate3: setting(Setting.BONUS_OF_DAY), buff: '2003' });

  // Ends the preparation first, so that the next bonus can come only from the season.
  startedByHand(server)[PlanId.SEASON_PREPARATION] = ENDED_BY_HAND;
  Object.assign(server, { season: { issue: 1, start: server.now, end: server.now + DAY } });
  activities();
  expect(bonusesOf(player, 'heroes')).toContain('atk_200_0');
  // The clock now equals the end of the season, and at that second the bonus must already be gone.
  server.now += DAY;
  activities();
  expect(bonusesOf(player, 'heroes')).not.toContain('atk_200_0');
});
