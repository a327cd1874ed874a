import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { rowsOf, type Run, runIn, runningOf } from '../activities/schedule';
import { type Deeds, onActivity } from '../activities/state';
import { countSince } from '../activities/steps';
import { ofPeriod } from '../core/records';
import { attributesOf, LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { gameDay, countUpTo } from '../core/daily';
import { Deed, deedsToday } from '../tasks/deeds';
import { on } from '../core/handlers';
import { onPaid } from './payments';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { numberSetting, row, type Row, table } from '../core/tables';
import { translate } from '../core/translation';
import { paidSinceStart, byId } from './offerRecords';
import './paymentDays';
import './paymentRewards';
import './reducedGoods';
import './renewedPacks';
import './savingsFund';
import './timedPacks';

// Offers that run for a limited time. This file has those for money paid during the activity; it imports all others.

// Packs to choose from: each time a certain amount has been paid, the player chooses one. There are two kinds

/**
 * The two kinds of packs. `amount` and `limit` are ids of settings: the money for each choice, and the most choices.
 * `counter` counts the choices that the player has made.
 */
const FEEDBACK = [
  { amount: 915032, limit: 915033, counter: 'curNum' },
  { amount: 930048, limit: 930049, counter: 'curNum1' },
] as const;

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

/** Packs of each kind. Those of the first kind have the ids 1 to 4, those of the second kind 5 to 8. */
const PACKS = 4;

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

const POINTS_PER_MONEY = 10;

/** Points that the player can still spend. Each piece of gold that he has spent is one point. */
function pointsLeft(context: Context, run: Run, deeds: Deeds): number {
  const forMoney = paidSinceStart(context, run, deeds) * POINTS_PER_MONEY;
  const forGold = countSince(context, run, deeds, Deed.SPENT);
  return forMoney + forGold - (deeds.counters.used ?? 0);
}

const LIMIT_PER_GOODS = 5;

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
    // `countUpTo` also counts this purchase.
    need(goods && countUpTo(deeds.taken, id, LIMIT_PER_GOODS), Text.SOLD_OUT);
    need(pointsLeft(context, run, deeds) >= goods.cost, Text.NOT_ENOUGH);
    deeds.counters.used = (deeds.counters.used ?? 0) + goods.cost;
    return { row: id, reward: goods.rewards };
  },
});

// A daily gift for players who have paid enough on that day

/**
 * `today` is the game day, `isPaid` whether he has paid enough on it, and `day` the day of his last claimed gift. If he
 * has not claimed the gift, he gets it by mail the next day.
 */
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
