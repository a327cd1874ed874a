import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { Period, periodAt, periodEnd } from '../../src/pve/challengeTasks/challengeRules';
import { choiceText, claimPack, type Pack, packState, paidRewards, sellPack } from '../activities/packs';
import { rowsOf, type Run, runIn, runningOf } from '../activities/schedule';
import { CLAIMABLE, type Deeds, onActivity, OPEN, rewardStatus, type Shown, TAKEN } from '../activities/state';
import { countSince, steps } from '../activities/steps';
import { ofPeriod, addOwed } from '../core/records';
import { attributesOf, LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { gameDay, nextDay, countUpTo } from '../core/daily';
import { Deed, deedsToday } from '../tasks/deeds';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { TENTHS_PER_UNIT } from './paymentDays';
import { onPaid } from './payments';
import { need } from '../core/Refusal';
import { give, pay, parseRewards } from '../player/rewards';
import { numberSetting, row, type Row, table } from '../core/tables';
import { reachedCount } from '../tasks/guideMissions';
import { translate } from '../core/translation';

// Offers that run for a limited time: rewards for payments, goods at half price, and gift packs

const paidSinceStart = (context: Context, run: Run, deeds: Deeds) => countSince(context, run, deeds, Deed.PAID);
const byId = (list: readonly (readonly [number | string, NonNullable<Shown['rows']>[string]])[]) =>
  Object.fromEntries(list);

// Rewards for money paid on one day, and for money paid in all

const dailyPaymentRewards = steps({
  table: 'PayTime_1',
  isDaily: true,
  goal: ({ money }) => money,
  count: (context) => deedsToday(context, Deed.PAID),
});
onActivity(ACTIVITY_TAB.ACTIVITY_DAILY_RECHARGE, dailyPaymentRewards);
onActivity(PanelManageIdx.ACTIVITY_CS_PAY_ONE_DAY, dailyPaymentRewards);
onActivity(
  ACTIVITY_TAB.ACTIVITY_DOUBLEPAY,
  steps({ table: 'PayTime_1', goal: ({ money }) => money, count: paidSinceStart, sendsExcess: true }),
);

// Goods at half price, and reward boxes for the gold that the player has spent on them

/** Money that a player must have paid during the activity before he can claim reward boxes. */
const PAID_FOR_BOXES = 6;
/** Counter of the gold that the player has spent on the goods. */
const GOLD_SPENT = 'spent';

/** The reward boxes, with the player's progress. */
function boxesOf(run: Run, { taken, counters }: Deeds) {
  const goldSpent = counters[GOLD_SPENT] ?? 0;
  return [...rowsOf(run, 'TimeShopPay_1', 1).values()].map(({ id, rewards, goal }) => {
    const status = rewardStatus(!!taken[id], goldSpent >= goal);
    return { id, rewards, state: { proc: String(goldSpent), totalproc: String(goal), status } };
  });
}

function buyGoods(context: Context, { counters }: Deeds, price: string): void {
  pay(context, price);
  counters[GOLD_SPENT] = (counters[GOLD_SPENT] ?? 0) + parseRewards(price)[0].count;
}

/**
 * The reward box with this id. Refuses if the player has spent too little gold on the goods, or paid too little money.
 */
function needReachedBox(context: Context, run: Run, deeds: Deeds, id: number) {
  const box = boxesOf(run, deeds).find((candidate) => candidate.id === id);
  const isReached = box?.state.status === CLAIMABLE;
  need(isReached && paidSinceStart(context, run, deeds) >= PAID_FOR_BOXES, Text.NOT_REACHED);
  return box;
}

onActivity(ACTIVITY_TAB.ACTIVITY_TIME_SHOP, {
  /** Shows the reward boxes, the goods that the player has bought, and how much money he has paid. */
  show(context, run, deeds) {
    const boxes = boxesOf(run, deeds).map(({ id, state }) => [id, state] as const);
    const goodsIds = [...rowsOf(run, 'TimeShop_1').keys()];
    const boughtGoods = goodsIds.filter((id) => deeds.taken[id]).map((id) => [id, { status: TAKEN }] as const);
    return {
      rows: byId([...boxes, ...boughtGoods]),
      counters: { payNum: paidSinceStart(context, run, deeds) * TENTHS_PER_UNIT },
    };
  },
  /** Sells goods or gives a reward box, whichever has this id. Each can be had once. */
  claim(context, run, deeds, id) {
    need(!deeds.taken[id], Text.CLAIMED);
    const goods = rowsOf(run, 'TimeShop_1').get(String(id));
    if (goods) buyGoods(context, deeds, goods.price);
    const { rewards } = goods ?? needReachedBox(context, run, deeds, id);
    deeds.taken[id] = 1;
    return { row: id, reward: rewards };
  },
});

// Gift packs: some are sold, others are free after reaching a target

/** Values of the column `paytype`. */
const RENEWED = 1;
const FREE = 2;
/** Value of the column `time` of packs that are renewed each week. All others are renewed each day. */
const WEEKLY = 2;

/** The first digit of a pack's id is the number of its table among those of the activity. */
const giftRow = (run: Run, id: number) => rowsOf(run, 'GiftPackage_1', Number(String(id)[0]) - 1).get(String(id));
const giftRows = (run: Run) => {
  const tables = run.define.template.split(',');
  return tables.flatMap((_name, at) => [...rowsOf(run, 'GiftPackage_1', at).values()]);
};

/** Whether the player can buy or claim a gift pack. Free packs have a goal, such as a level. */
function giftState({ player }: Context, deeds: Deeds, gift: Row<'GiftPackage_1'>) {
  if (gift.paytype !== FREE) return packState(deeds, gift);
  const goal = Number(gift.target);
  const progress = reachedCount(player, gift.missiontype, 0);
  const status = rewardStatus(!!deeds.taken[gift.id], progress >= goal);
  return { status, proc: String(Math.min(progress, goal)), totalproc: String(goal) };
}

/** Resets some packs each day or each week, so that the player can buy them again. */
function renewGifts(context: Context, run: Run, deeds: Deeds): void {
  for (const gift of giftRows(run)) {
    const { id, paytype, time } = gift;
    if (paytype !== RENEWED) continue;
    const lastPeriodKey = `period_${id}`;
    const period = periodAt(time === WEEKLY ? Period.WEEK : Period.DAY, context.now);
    // Not `===`: worlds from older versions may have a week number that is too high by one.
    const isUpToDate = deeds.counters[lastPeriodKey] >= period;
    if (isUpToDate) continue;
    deeds.counters[lastPeriodKey] = period;
    // A pack that was paid but not claimed is mailed, since the player can no longer claim it after the reset.
    addOwed(context, { [run.plan.name]: paidRewards(deeds, [gift]) });
    delete deeds.taken[id];
  }
}

onActivity(ACTIVITY_TAB.ACTIVITY_GIFT, {
  /** Shows the packs, and when the packs of the day and of the week are renewed. */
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

/** The key under which clients look for the number of owners. It ends with the `type` of the last row. */
const ownersKeyOf = (fundRows: readonly Row<'Fund_2'>[]): string => `globalfund${fundRows.at(-1)?.type}`;

onActivity(ACTIVITY_TAB.ACTIVITY_FUND, {
  /** Shows the reward of each level, whether the player has bought the fund, and how many players have. */
  show({ player, server }, run, { taken, counters }) {
    const fundRows = [...rowsOf(run, 'Fund_2').values()];
    const level = attributesOf(player)[LEVEL];
    const stateOf = (neededLevel: number) => ({
      proc: String(Math.min(level, neededLevel)),
      totalproc: String(neededLevel),
      status: rewardStatus(!!taken[neededLevel], level >= neededLevel),
    });
    const isBought = counters.isBuy ?? 0;
    return {
      rows: byId(fundRows.map(({ id: neededLevel }) => [neededLevel, stateOf(neededLevel)])),
      counters: { fund2: isBought, [ownersKeyOf(fundRows)]: fundOwners(server).count },
    };
  },
  products: [GameDataConfig.ACTIVITY_FUND_BIG_2],
  /** Sells the fund, which is needed to claim its rewards. */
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
    const level = attributesOf(player)[LEVEL];
    const step = rowsOf(run, 'Fund_2').get(String(id));
    need(step && counters.isBuy && level >= id && !taken[id], Text.NOT_REACHED);
    taken[id] = 1;
    return { row: id, reward: step.rewards };
  },
});

// Packs that are each on sale for a limited time

/** When the sale of a pack begins and ends, in server seconds. */
const saleOf = ({ start }: Run, { time, closetime }: Row<'TimeDirect_1'>) => ({
  begin: start + time,
  end: start + time + closetime,
});

function isOnSale({ now }: Context, run: Run, pack: Row<'TimeDirect_1'>): boolean {
  const { begin, end } = saleOf(run, pack);
  return now >= begin && now < end;
}

/** Mails packs that were paid but not claimed before their sale ended. The page no longer shows them. */
function mailExpiredPacks(context: Context, run: Run, deeds: Deeds): void {
  const isExpired = (pack: Row<'TimeDirect_1'>) =>
    context.now >= saleOf(run, pack).begin && !isOnSale(context, run, pack);
  const expiredPacks = [...rowsOf(run, 'TimeDirect_1').values()].filter(isExpired);
  addOwed(context, { [run.plan.name]: paidRewards(deeds, expiredPacks) });
}

const timedPacks: Parameters<typeof onActivity>[1] = {
  /** Shows the packs, and what the player has chosen from their boxes. */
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

// Small purchases: after each one, the next pack is sold from the following day on. The counter `buyId` is the number
// of the pack that is sold now, and `buyTime` the time from which it is sold

const rebatePacks = (run: Run) => [...rowsOf(run, 'Rebate').values()] as Pack[];

/** Offers the next pack if the player has bought the current one on an earlier day. */
function offerNextPack(now: number, run: Run, deeds: Deeds): void {
  const { counters } = deeds;
  const packs = rebatePacks(run);
  const current = counters.buyId ?? 1;
  const currentPack = packs[current - 1];
  const isBought = !!currentPack && packState(deeds, currentPack).status !== OPEN;
  const isNextDay = now >= counters.buyTime;
  if (isBought && isNextDay && current < packs.length) counters.buyId = current + 1;
}

onActivity(ACTIVITY_TAB.ACTIVITY_RECHARGE_REBATE, {
  /** Shows the packs, the number of the current one, and the time from which it is sold. */
  show({ now }, run, deeds) {
    offerNextPack(now, run, deeds);
    const { buyId = 1, buyTime = run.start } = deeds.counters;
    return {
      rows: byId(rebatePacks(run).map((pack, at) => [at + 1, packState(deeds, pack)])),
      counters: { buyId, buyTime: Math.floor(buyTime) },
    };
  },
  /**
   * Sells the current pack. The player can buy one pack a day: from tomorrow on, `offerNextPack` makes the next one the
   * current pack.
   */
  sell({ now }, run, deeds, product, [orderedPackId]) {
    const { buyId: packNumber = 1, buyTime: onSaleFrom = 0 } = deeds.counters;
    const currentPack = rebatePacks(run)[packNumber - 1];
    need(currentPack?.id === Number(orderedPackId) && now >= onSaleFrom, Text.SOLD_OUT);
    const sale = sellPack(deeds, currentPack, product);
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

// Packs to choose from: each time a certain amount has been paid, the player chooses one. There are two kinds

/**
 * The two kinds of packs. `amount` and `limit` are ids of settings: the money for each choice, and the most choices.
 * `counter` counts the choices that the player has made.
 */
const FEEDBACK = [
  { amount: 915032, limit: 915033, counter: 'curNum' },
  { amount: 930048, limit: 930049, counter: 'curNum1' },
] as const;
/** Packs of each kind. Those of the first kind have the ids 1 to 4, those of the second kind 5 to 8. */
const PACKS = 4;

/** How many packs of a kind the player can still choose for the money that he has paid. */
function choicesLeft(context: Context, run: Run, deeds: Deeds, kind: number): number {
  const { amount, limit, counter } = FEEDBACK[kind];
  const paidChoices = Math.floor(paidSinceStart(context, run, deeds) / numberSetting(amount));
  const earned = Math.min(paidChoices, numberSetting(limit));
  return Math.max(0, earned - (deeds.counters[counter] ?? 0));
}

/** The row with the present contents of all packs of a kind. After the last period its row stays valid. */
function feedbackSection({ now }: Context, run: Run, kind: number): Row<'PayFeedback'> | undefined {
  const secondsSinceStart = now - run.start;
  const sections = [...rowsOf(run, 'PayFeedback').values()].filter(({ c_tab }) => c_tab === kind);
  const isCurrent = ({ open, close: length }: Row<'PayFeedback'>) => {
    const hasNoEnd = length < 0;
    return secondsSinceStart >= open && (hasNoEnd || secondsSinceStart < open + length);
  };
  return sections.find(isCurrent) ?? sections.at(-1);
}

onActivity(ACTIVITY_TAB.ACTIVITY_RECHARGE_FEEDBACK, {
  show: (context, run, deeds) => ({
    counters: { curNum: deeds.counters.curNum ?? 0, curNum1: deeds.counters.curNum1 ?? 0 },
    texts: { value: String(paidSinceStart(context, run, deeds)) },
  }),
  /** Gives the pack that the player has chosen. Their contents change during the activity. */
  claim(context, run, deeds, id) {
    const kind = id > PACKS ? 1 : 0;
    const numberOfPack = id - kind * PACKS;
    const reward = feedbackSection(context, run, kind)?.[`rewards${numberOfPack}` as 'rewards1'];
    need(reward && choicesLeft(context, run, deeds, kind) > 0, Text.NOT_REACHED);
    const { counter } = FEEDBACK[kind];
    deeds.counters[counter] = (deeds.counters[counter] ?? 0) + 1;
    return { row: id, reward };
  },
  /** For each choice that the player has not made, he gets the first pack of that kind. */
  owed(context, run, deeds) {
    return FEEDBACK.flatMap((_settings, kind) => {
      const firstPack = 1 + kind * PACKS;
      const claimFirst = () => this.claim!(context, run, deeds, firstPack).reward;
      return Array.from({ length: choicesLeft(context, run, deeds, kind) }, claimFirst);
    });
  },
});

// Goods for points, which players get for paying money and spending gold

const LIMIT_PER_GOODS = 5;
const POINTS_PER_MONEY = 10;

/** Points that the player can still spend. Each piece of gold that he has spent is one point. */
function pointsLeft(context: Context, run: Run, deeds: Deeds): number {
  const forMoney = paidSinceStart(context, run, deeds) * POINTS_PER_MONEY;
  const forGold = countSince(context, run, deeds, Deed.SPENT);
  return forMoney + forGold - (deeds.counters.used ?? 0);
}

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
    const goods = rowsOf(run, 'PointsShop').get(String(id));
    need(goods && countUpTo(deeds.taken, id, LIMIT_PER_GOODS), Text.SOLD_OUT);
    need(pointsLeft(context, run, deeds) >= goods.cost, Text.NOT_ENOUGH);
    deeds.counters.used = (deeds.counters.used ?? 0) + goods.cost;
    return { row: id, reward: goods.rewards };
  },
});

// A daily gift for players who have paid enough on that day

/** `today` is the game day, `isPaid` whether he has paid enough on it, and `day` the day of his last claimed gift. */
const dailyGift = ofPeriod<{ today: number; isPaid: boolean; day: number }>(
  'dailyGift',
  'today',
  ({ now }) => gameDay(now),
  () => ({ isPaid: false }),
  ({ player }, { today, isPaid, day: claimedOn }) => {
    const gift = [...table('DailyGift').values()].findLast(({ lv }) => lv <= attributesOf(player)[LEVEL]);
    const isOwed = isPaid && claimedOn !== today;
    return { [translate('Gift of the day')]: isOwed && gift ? [gift.rewards] : [] };
  },
);
/** Money that the player has paid today, and whether he has claimed the gift. */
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
  // Refuses if the activity is not running.
  runningOf(context, ACTIVITY_TAB.ACTIVITY_DAILY_GIFT);
  const gift = row('DailyGift', id);
  const { payNum: paidToday, rwdState: isClaimed } = giftInfo(context);
  need(gift && gift.lv <= attributesOf(context.player)[LEVEL] && !isClaimed, Text.CLAIMED);
  need(paidToday >= numberSetting(Setting.DAILY_GIFT_FROM), Text.NOT_REACHED);
  dailyGift(context).day = gameDay(context.now);
  give(context, gift.rewards);
  return { rwdState: 1 };
});
