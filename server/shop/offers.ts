import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { Period, periodAt, periodEnd } from '../../src/pve/challengeTasks/challengeRules';
import { choiceText, claimPack, type Pack, packState, sellPack } from '../activities/packs';
import { isRunning, rowsOf, type Run, runIn, runningOf, runningActivities } from '../activities/schedule';
import { CLAIMABLE, type Deeds, type Kind, onActivity, OPEN, type Shown, TAKEN } from '../activities/state';
import { renewDaily, countSince, steps } from '../activities/steps';
import { ofPeriod, addOwed } from '../core/records';
import { attributesOf, LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { gameDay, nextDay, countUpTo } from '../core/daily';
import { Deed, deedsToday } from '../tasks/deeds';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { eachDay, renewWhenChanged } from '../core/renewals';
import { cardUntil } from './cardDays';
import { onPaid } from './payments';
import { need } from '../core/Refusal';
import { give, pay, parseRewards, multiplyRewards, mergeRewards } from '../player/rewards';
import { numberSetting, row, type Row, table } from '../core/tables';
import { reachedCount } from '../tasks/guideMissions';
import { translate } from '../core/translation';

const paidSinceStart = (context: Context, run: Run, deeds: Deeds) => countSince(context, run, deeds, Deed.PAID);
const byId = (list: readonly (readonly [number | string, NonNullable<Shown['rows']>[string]])[]) =>
  Object.fromEntries(list);

// Rewards for money paid on one day, and for money paid in all

const paidToday = steps({
  table: 'PayTime_1',
  isDaily: true,
  goal: ({ money }) => money,
  count: (context) => deedsToday(context, Deed.PAID),
});
onActivity(ACTIVITY_TAB.ACTIVITY_DAILY_RECHARGE, paidToday);
onActivity(PanelManageIdx.ACTIVITY_CS_PAY_ONE_DAY, paidToday);
onActivity(
  ACTIVITY_TAB.ACTIVITY_DOUBLEPAY,
  steps({ table: 'PayTime_1', goal: ({ money }) => money, count: paidSinceStart, sendsExcess: true }),
);

// Goods at half price, and reward boxes for the gold that the player has spent on them

const LEAST_PAID = 6;
const SPENT = 'spent';

function boxes(run: Run, { taken, counters }: Deeds) {
  return [...rowsOf(run, 'TimeShopPay_1', 1).values()].map(({ id, rewards, goal }) => {
    const count = counters[SPENT] ?? 0;
    const status = taken[id] ? TAKEN : count >= goal ? CLAIMABLE : OPEN;
    return { id, rewards, state: { proc: String(count), totalproc: String(goal), status } };
  });
}

onActivity(ACTIVITY_TAB.ACTIVITY_TIME_SHOP, {
  show(context, run, deeds) {
    const bought = [...rowsOf(run, 'TimeShop_1').keys()].filter((id) => deeds.taken[id]);
    return {
      rows: byId([
        ...boxes(run, deeds).map(({ id, state }) => [id, state] as const),
        ...bought.map((id) => [id, { status: TAKEN }] as const),
      ]),
      counters: { payNum: paidSinceStart(context, run, deeds) * 10 },
    };
  },
  claim(context, run, deeds, id) {
    const goods = rowsOf(run, 'TimeShop_1').get(String(id));
    need(!deeds.taken[id], Text.CLAIMED);
    if (goods) {
      pay(context, goods.price);
      deeds.counters[SPENT] = (deeds.counters[SPENT] ?? 0) + parseRewards(goods.price)[0].count;
    } else {
      const box = boxes(run, deeds).find((one) => one.id === id);
      need(box?.state.status === CLAIMABLE && paidSinceStart(context, run, deeds) >= LEAST_PAID, Text.NOT_REACHED);
    }
    deeds.taken[id] = 1;
    const { rewards } = goods ?? rowsOf(run, 'TimeShopPay_1', 1).get(String(id))!;
    return { row: id, reward: rewards };
  },
});

// Gift packs: some are sold, others are free after reaching a target

const FREE = 2;
const REFRESHED = 1;
const WEEKLY = 2;

/** Rewards of packs that are paid but not claimed. */
const paidRewards = (deeds: Deeds, packs: Pack[]): string[] =>
  packs.filter((pack) => packState(deeds, pack).status === CLAIMABLE).map((pack) => claimPack(deeds, pack).reward);

const giftRow = (run: Run, id: number) => rowsOf(run, 'GiftPackage_1', Number(String(id)[0]) - 1).get(String(id));
const giftRows = (run: Run) =>
  run.define.template.split(',').flatMap((_table, at) => [...rowsOf(run, 'GiftPackage_1', at).values()]); // prettier-ignore

function giftState({ player }: Context, deeds: Deeds, gift: Row<'GiftPackage_1'>) {
  if (gift.paytype !== FREE) return packState(deeds, gift);
  const goal = Number(gift.target);
  const count = reachedCount(player, gift.missiontype, 0);
  const status = deeds.taken[gift.id] ? TAKEN : count >= goal ? CLAIMABLE : OPEN;
  return { status, proc: String(Math.min(count, goal)), totalproc: String(goal) };
}

/** Resets packs of type `REFRESHED` each day or each week, so that the player can buy or claim them again. */
function renewGifts(context: Context, run: Run, deeds: Deeds): void {
  for (const gift of giftRows(run)) {
    const { id, paytype, time } = gift;
    const key = `period_${id}`;
    const period = periodAt(time === WEEKLY ? Period.WEEK : Period.DAY, context.now);
    // Worlds from older versions may have a week number that is too high by one.
    if (paytype !== REFRESHED || deeds.counters[key] >= period) continue;
    Object.assign(deeds.counters, { [key]: period });
    addOwed(context, { [run.plan.name]: paidRewards(deeds, [gift]) });
    delete deeds.taken[id];
  }
}

onActivity(ACTIVITY_TAB.ACTIVITY_GIFT, {
  show(context, run, deeds) {
    renewGifts(context, run, deeds);
    return {
      rows: byId(giftRows(run).map((gift) => [gift.id, giftState(context, deeds, gift)])),
      counters: { refTime: periodEnd(Period.DAY, context.now), weekRef: periodEnd(Period.WEEK, context.now) },
    };
  },
  sell(context, run, deeds, product, [id]) {
    renewGifts(context, run, deeds);
    return sellPack(deeds, giftRow(run, Number(id)), product);
  },
  claim(context, run, deeds, id) {
    const gift = giftRow(run, id);
    if (gift?.paytype !== FREE) return claimPack(deeds, gift);
    need(giftState(context, deeds, gift).status === CLAIMABLE, Text.NOT_REACHED);
    deeds.taken[id] = 1;
    return { row: id, reward: gift.rewards };
  },
});

// Growth fund: the id of a row is the level that it requires

const fundOwners = ({ world }: GameServer) => world.slice('fundOwners', () => ({ count: 0 }));

onActivity(ACTIVITY_TAB.ACTIVITY_FUND, {
  show({ player, server }, run, { taken, counters }) {
    const fundRows = [...rowsOf(run, 'Fund_2').values()];
    const level = attributesOf(player)[LEVEL];
    return {
      rows: byId(
        fundRows.map(({ id }) => [
          id,
          {
            proc: String(Math.min(level, id)),
            totalproc: String(id),
            status: taken[id] ? TAKEN : level >= id ? CLAIMABLE : OPEN,
          },
        ]),
      ),
      counters: { fund2: counters.isBuy ?? 0, [`globalfund${fundRows.at(-1)?.type}`]: fundOwners(server).count },
    };
  },
  products: [GameDataConfig.ACTIVITY_FUND_BIG_2],
  sell({ server }, run, { counters }, product) {
    need(product.id === GameDataConfig.ACTIVITY_FUND_BIG_2 && !counters.isBuy, Text.BOUGHT);
    return {
      name: run.plan.name,
      credit() {
        counters.isBuy = 1;
        fundOwners(server).count++;
      },
    };
  },
  claim({ player }, run, { taken, counters }, id) {
    const step = rowsOf(run, 'Fund_2').get(String(id));
    need(step && counters.isBuy && attributesOf(player)[LEVEL] >= id && !taken[id], Text.NOT_REACHED);
    taken[id] = 1;
    return { row: id, reward: step.rewards };
  },
});

// Packs that are each on sale for a limited time

const isOnSale = ({ now }: Context, { start }: Run, { time, closetime }: Row<'TimeDirect_1'>) =>
  now >= start + time && now < start + time + closetime;

/** Mails packs that were paid but not claimed before their sale ended. The page no longer shows them. */
function mailExpiredPacks(context: Context, run: Run, deeds: Deeds): void {
  const expired = [...rowsOf(run, 'TimeDirect_1').values()].filter(
    (pack) => context.now >= run.start + pack.time && !isOnSale(context, run, pack),
  );
  addOwed(context, { [run.plan.name]: paidRewards(deeds, expired) });
}

const timedPacks: Parameters<typeof onActivity>[1] = {
  show(context, run, deeds) {
    mailExpiredPacks(context, run, deeds);
    return {
      rows: byId([...rowsOf(run, 'TimeDirect_1').values()].map((pack) => [pack.id, packState(deeds, pack)])),
      texts: choiceText(deeds),
    };
  },
  sell(context, run, deeds, product, [id, choices]) {
    const pack = rowsOf(run, 'TimeDirect_1').get(id);
    need(pack && isOnSale(context, run, pack), Text.SOLD_OUT);
    return sellPack(deeds, pack, product, choices);
  },
  claim: (_context, run, deeds, id) => claimPack(deeds, rowsOf(run, 'TimeDirect_1').get(String(id))),
};
onActivity(ACTIVITY_TAB.ACTIVITY_DIRECT_SHOPING_GIFT, timedPacks);
onActivity(ACTIVITY_TAB.ACTIVITY_DIRECT_SHOPING_GIFT2, timedPacks);

// Small purchases: after each one, the next pack is sold from the following day on

const rebateRows = (run: Run) => [...rowsOf(run, 'Rebate').values()] as Pack[];

onActivity(ACTIVITY_TAB.ACTIVITY_RECHARGE_REBATE, {
  show({ now }, run, deeds) {
    const { counters } = deeds;
    const rows = rebateRows(run);
    const day = counters.buyId ?? 1;
    const isBought = !!rows[day - 1] && packState(deeds, rows[day - 1]).status !== OPEN;
    if (isBought && now >= counters.buyTime && day < rows.length) counters.buyId = day + 1;
    return {
      rows: byId(rows.map((pack, at) => [at + 1, packState(deeds, pack)])),
      counters: { buyId: counters.buyId ?? 1, buyTime: Math.floor(counters.buyTime ?? run.start) },
    };
  },
  sell({ now }, run, deeds, product, [id]) {
    const pack = rebateRows(run)[(deeds.counters.buyId ?? 1) - 1];
    need(pack?.id === Number(id) && now >= (deeds.counters.buyTime ?? 0), Text.SOLD_OUT);
    const sale = sellPack(deeds, pack, product);
    return {
      name: run.plan.name,
      credit(bought) {
        sale.credit(bought);
        deeds.counters.buyTime = nextDay(now);
      },
    };
  },
  claim: (_context, run, deeds, id) => claimPack(deeds, rowsOf(run, 'Rebate').get(String(id)) as Pack | undefined),
});

// Four packs a day, and a card that brings all of them for a week

const CARD_DAYS = 7;
const discounts = (run: Run) => [...rowsOf(run, 'PAY_DISCOUNT').values()];

/**
 * End of the card, always the beginning of a game day. Cards from older versions ended at the hour of their purchase.
 */
const cardEnd = ({ counters }: Deeds): number => (counters.buyTime ? nextDay(counters.buyTime - 1) : 0);

/**
 * Rewards from the day of the last visit until yesterday: packs that were paid but not claimed, and packs from the
 * card.
 */
function pastDiscounts({ now }: Context, run: Run, deeds: Deeds): string[] {
  const days = Math.min(gameDay(cardEnd(deeds)), gameDay(now)) - deeds.counters.today;
  const paidPacks = paidRewards(deeds, discounts(run));
  const ofCard = discounts(run).map(({ id, rewards }) => ({ rewards, count: days - (deeds.taken[id] ? 1 : 0) }));
  return [...paidPacks, ...ofCard.flatMap(({ rewards, count }) => (count > 0 ? multiplyRewards(rewards, count) : []))];
}

const renewDiscounts = (context: Context, run: Run, deeds: Deeds): void =>
  renewDaily(context, run, deeds, () => pastDiscounts(context, run, deeds));

function discountState(context: Context, deeds: Deeds, pack: Pack) {
  const state = packState(deeds, pack);
  const isFree = state.status === OPEN && context.now < cardEnd(deeds);
  return isFree ? { ...state, status: CLAIMABLE } : state;
}

onActivity(ACTIVITY_TAB.ACTIVITY_PAY_DISCOUNT, {
  show(context, run, deeds) {
    renewDiscounts(context, run, deeds);
    return {
      rows: byId(discounts(run).map((pack) => [pack.id, discountState(context, deeds, pack)])),
      counters: { buyTime: cardEnd(deeds) },
    };
  },
  sell(context, run, deeds, product, [id]) {
    renewDiscounts(context, run, deeds);
    const hasCard = context.now < cardEnd(deeds);
    if (Number(id)) {
      need(!hasCard, Text.BOUGHT);
      return sellPack(deeds, rowsOf(run, 'PAY_DISCOUNT').get(id), product);
    }
    need(product.id === GameDataConfig.RECHARGE_ID_2060060);
    return {
      name: run.plan.name,
      closed: hasCard && discounts(run).some((pack) => !deeds.taken[pack.id]) ? Text.BOUGHT : undefined,
      credit() {
        // The card brings all of today's packs. Those that the player has already bought today come a second time, by
        // mail.
        const bought = discounts(run).filter((pack) => packState(deeds, pack).status !== OPEN);
        if (!hasCard) addOwed(context, { [run.plan.name]: bought.map(({ rewards }) => rewards) });
        deeds.counters.buyTime = cardUntil(cardEnd(deeds), CARD_DAYS, context.now);
      },
    };
  },
  /** Id 0 claims all packs that are ready. */
  claim(context, run, deeds, id) {
    renewDiscounts(context, run, deeds);
    const open = discounts(run).filter(
      (pack) => (!id || pack.id === id) && discountState(context, deeds, pack).status === CLAIMABLE,
    );
    need(open.length, Text.NOT_REACHED);
    for (const { id: one } of open) {
      deeds.taken[one] = 1;
      deeds.counters[`paid_${one}`] = 0;
    }
    return { row: open[0].id, reward: mergeRewards(open.map(({ rewards }) => rewards)) };
  },
  /** Packs for the remaining days of the card. Today's packs are claimed like others. */
  owed({ now }, run, deeds) {
    const days = gameDay(cardEnd(deeds)) - 1 - gameDay(now);
    return days > 0 ? discounts(run).map(({ rewards }) => multiplyRewards(rewards, days)) : [];
  },
});

// Packs to choose from: each time a certain amount has been paid, the player chooses one. There are two kinds

const FEEDBACK = [
  { step: 915032, most: 915033, counter: 'curNum' },
  { step: 930048, most: 930049, counter: 'curNum1' },
] as const;
const PACKS = 4;

function choicesLeft(context: Context, run: Run, deeds: Deeds, kind: number): number {
  const { step, most, counter } = FEEDBACK[kind];
  const earned = Math.min(Math.floor(paidSinceStart(context, run, deeds) / numberSetting(step)), numberSetting(most));
  return Math.max(0, earned - (deeds.counters[counter] ?? 0));
}

onActivity(ACTIVITY_TAB.ACTIVITY_RECHARGE_FEEDBACK, {
  show: (context, run, deeds) => ({
    counters: { curNum: deeds.counters.curNum ?? 0, curNum1: deeds.counters.curNum1 ?? 0 },
    texts: { value: String(paidSinceStart(context, run, deeds)) },
  }),
  claim(context, run, deeds, id) {
    const kind = id > PACKS ? 1 : 0;
    const passed = context.now - run.start;
    const sections = [...rowsOf(run, 'PayFeedback').values()].filter(({ c_tab }) => c_tab === kind);
    const isOpen = ({ open, close }: Row<'PayFeedback'>) => passed >= open && (close < 0 || passed < open + close);
    const section = sections.find(isOpen) ?? sections.at(-1);
    const reward = section?.[`rewards${id - kind * PACKS}` as 'rewards1'];
    need(reward && choicesLeft(context, run, deeds, kind) > 0, Text.NOT_REACHED);
    const { counter } = FEEDBACK[kind];
    deeds.counters[counter] = (deeds.counters[counter] ?? 0) + 1;
    return { row: id, reward };
  },
  /** If the player has not chosen a pack, he gets the first one. */
  owed(context, run, deeds) {
    return FEEDBACK.flatMap((_one, kind) =>
      Array.from(
        { length: choicesLeft(context, run, deeds, kind) },
        () => this.claim!(context, run, deeds, 1 + kind * PACKS).reward,
      ),
    );
  },
});

// Goods for points, which players get for paying money and spending gold

const LIMIT_PER_GOODS = 5;

const pointsLeft = (context: Context, run: Run, deeds: Deeds) =>
  paidSinceStart(context, run, deeds) * 10 + countSince(context, run, deeds, Deed.SPENT) - (deeds.counters.used ?? 0);

onActivity(ACTIVITY_TAB.ACTIVITY_POINTS_SHOP, {
  show: (context, run, deeds) => ({
    rows: byId(
      [...rowsOf(run, 'PointsShop').values()].map(({ id }) => [
        id,
        { leftnum: LIMIT_PER_GOODS - (deeds.taken[id] ?? 0) },
      ]),
    ),
    counters: { value: Math.max(pointsLeft(context, run, deeds), 0) },
  }),
  claim(context, run, deeds, id) {
    const good = rowsOf(run, 'PointsShop').get(String(id));
    need(good && countUpTo(deeds.taken, id, LIMIT_PER_GOODS), Text.SOLD_OUT);
    need(pointsLeft(context, run, deeds) >= good.cost, Text.NOT_ENOUGH);
    deeds.counters.used = (deeds.counters.used ?? 0) + good.cost;
    return { row: id, reward: good.rewards };
  },
});

// Rewards for a number of days on which enough money is paid

const DAY_ROW = 1;

/** Factors for amounts of money that are sent to clients. Some activities use tenths of the unit. */
const WHOLE_AMOUNTS = 1;
const TENTHS_OF_AMOUNTS = 10;

type PayRow = Row<'PayContinuity_1'>;

/** Money that a day requires. The table has it only in the text that players read. */
const goalOf = ({ target }: PayRow) => Number(/\d+/.exec(target)?.[0]);

/** Splits the table into rows for single days and prizes for several days. */
function payRows(run: Run): { days: PayRow[]; prizes: PayRow[] } {
  const rows = [...rowsOf(run, 'PayContinuity_1').values()];
  return { days: rows.filter(({ type }) => type === DAY_ROW), prizes: rows.filter(({ type }) => type !== DAY_ROW) };
}

/**
 * Rules for activities that reward days with payments: each day on which the player pays enough reaches the next row. A
 * reward that is not claimed on the same day is mailed.
 */
function payingDays(unit: number, rewardOf: (run: Run, day: PayRow) => string) {
  const claimReached = (run: Run, { counters, taken }: Deeds): string[] => {
    const reached = payRows(run).days.filter(({ id }, at) => at < counters.reached && !taken[id]);
    for (const { id } of reached) taken[id] = 1;
    return reached.map((day) => rewardOf(run, day));
  };
  const updateDays = (context: Context, run: Run, deeds: Deeds) => {
    const { days } = payRows(run);
    const { counters, taken } = deeds;
    const today = gameDay(context.now);
    const isActive = isRunning(run, context.now);
    const paidNow = isActive ? deedsToday(context, Deed.PAID) : 0;
    // Runs saved by older versions have no `reached`. Compute it from `day`, the number of the row that was shown.
    counters.reached ??= (counters.day ?? 1) - (counters.reachedOn ? 0 : 1);
    counters.reachedOn ??= 0;
    if (isActive && today > counters.reachedOn) {
      addOwed(context, { [run.plan.name]: claimReached(run, deeds) });
      if (counters.reached < days.length && paidNow >= goalOf(days[counters.reached])) {
        counters.reached++;
        counters.reachedOn = today;
      }
    }
    const next = today > counters.reachedOn ? days[counters.reached] : undefined;
    const now = next ?? days[counters.reached - 1];
    const goal = goalOf(now);
    const proc = next ? Math.min(paidNow, goal) : goal;
    const status = next ? OPEN : taken[now.id] ? TAKEN : CLAIMABLE;
    return { now, state: { proc: String(proc * unit), totalproc: String(goal * unit), status } };
  };
  return {
    show(context, run, deeds) {
      const { now, state } = updateDays(context, run, deeds);
      return { rows: { [now.id]: state } };
    },
    claim(context, run, deeds, id) {
      const { now, state } = updateDays(context, run, deeds);
      need(id === now.id && state.status === CLAIMABLE, Text.NOT_REACHED);
      deeds.taken[id] = 1;
      return { row: id, reward: rewardOf(run, now) };
    },
    owed: (_context, run, deeds) => claimReached(run, deeds),
  } satisfies Kind;
}

const paidDays = payingDays(TENTHS_OF_AMOUNTS, (_run, { rewards }) => rewards);

/** Prizes for several days can be claimed until the activity ends. */
onActivity(ACTIVITY_TAB.ACTIVITY_CONTINUE_RECHARGE, {
  ...paidDays,
  show(context, run, deeds) {
    const { rows } = paidDays.show(context, run, deeds);
    const prizes = payRows(run).prizes.map(({ id, target }) => {
      const status = deeds.taken[id] ? TAKEN : deeds.counters.reached >= Number(target) ? CLAIMABLE : OPEN;
      return [id, { status }] as const;
    });
    return { rows: { ...rows, ...byId(prizes) } };
  },
  claim(context, run, deeds, id) {
    const prize = payRows(run).prizes.find((one) => one.id === id);
    if (!prize) return paidDays.claim(context, run, deeds, id);
    need(this.show(context, run, deeds).rows![id].status === CLAIMABLE, Text.NOT_REACHED);
    deeds.taken[id] = 1;
    return { row: id, reward: prize.rewards };
  },
});

/** The last day also brings the prize of the whole activity. */
const everyDayPayments = payingDays(WHOLE_AMOUNTS, (run, day) => {
  const { days, prizes } = payRows(run);
  return mergeRewards([day, ...(day === days.at(-1) ? prizes : [])].map(({ rewards }) => rewards));
});

/** Panels that show the activity with daily payments: a dialog, and a window of its own when servers are merged. */
const EVERY_DAY_PANELS: readonly number[] = [
  ACTIVITY_TAB.ACTIVITY_PAY_EVERYDAY,
  PanelManageIdx.ACTIVITY_PAY_EVERYDAY_DIALOG,
];
for (const panel of EVERY_DAY_PANELS) onActivity(panel, everyDayPayments);

const FREE_BOX = '3:10002:3000,3:20077:1';

function freeBoxes({ player, now }: Context): Record<string, number> {
  const state = player.slice('freeBoxes', () => ({ day: 0, states: {} as Record<string, number> }));
  if (state.day < gameDay(now)) {
    state.day = gameDay(now);
    state.states = {};
  }
  return state.states;
}

renewWhenChanged('ProtoPlayer_PlayerFreeBoxInfoReq', eachDay);
on('ProtoPlayer_PlayerFreeBoxInfoReq', (_request, context) => ({ states: freeBoxes(context) }));

on('ProtoPlayer_PlayerGetFreeBoxReq', ({ planId }, context) => {
  const states = freeBoxes(context);
  const key = `freebox_${planId}`;
  const isHeld = runningActivities(context).some(
    ({ plan, define, start }) =>
      plan.id === planId && EVERY_DAY_PANELS.includes(define.panelid) && context.now >= start,
  );
  need(isHeld && !states[key], Text.CLAIMED);
  states[key] = 1;
  give(context, FREE_BOX);
  return { states, rewards: FREE_BOX };
});

// A daily gift for players who have paid enough on that day

const dailyGift = ofPeriod<{ today: number; isPaid: boolean; day: number }>(
  'dailyGift',
  'today',
  ({ now }) => gameDay(now),
  () => ({ isPaid: false }),
  ({ player }, { today, isPaid, day }) => {
    const gift = [...table('DailyGift').values()].findLast(({ lv }) => lv <= attributesOf(player)[LEVEL]);
    return { [translate('Gift of the day')]: isPaid && day !== today && gift ? [gift.rewards] : [] };
  },
);
const giftInfo = (context: Context) => ({
  payNum: deedsToday(context, Deed.PAID),
  rwdState: dailyGift(context).day >= gameDay(context.now) ? 1 : 0,
});

on('ProtoActivity_ActivityDailyGiftReq', (_request, context) => giftInfo(context));
onPaid((context) => {
  const info = giftInfo(context);
  const isOffered = !!runIn(context, ACTIVITY_TAB.ACTIVITY_DAILY_GIFT);
  dailyGift(context).isPaid = isOffered && info.payNum >= numberSetting(Setting.DAILY_GIFT_FROM);
  context.pushAfter('ProtoActivity_ActivityDailyGiftReq', info);
});

on('ProtoActivity_ActivityGetGiftAwdReq', ({ id }, context) => {
  runningOf(context, ACTIVITY_TAB.ACTIVITY_DAILY_GIFT);
  const gift = row('DailyGift', id);
  const { payNum, rwdState } = giftInfo(context);
  need(gift && gift.lv <= attributesOf(context.player)[LEVEL] && !rwdState, Text.CLAIMED);
  need(payNum >= numberSetting(Setting.DAILY_GIFT_FROM), Text.NOT_REACHED);
  dailyGift(context).day = gameDay(context.now);
  give(context, gift.rewards);
  return { rwdState: 1 };
});
