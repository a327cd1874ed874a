import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { onActivity, type RunProgress } from '../activities/state';
import { steps, countSince } from '../activities/steps';
import { Deed, deedsToday } from '../tasks/deeds';
import { paidSinceStart, byId } from './offerRecords';
import { Text } from '../../src/core/texts';
import { type Run, rowsOf, runIn, runningOf } from '../activities/schedule';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { countUpTo, gameDay } from '../core/daily';
import { Setting } from '../../src/core/settings';
import { on } from '../core/handlers';
import { ofPeriod } from '../core/records';
import { numberSetting, row, table } from '../core/tables';
import { translate } from '../core/translation';
import { LEVEL, attributesOf } from '../player/attributes';
import { give } from '../player/rewards';
import { onPaid } from './payments';

// What players get for paying money, beside the products: rewards for the money of one day and for all money, points
// for a shop, and a daily gift.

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

// Goods for points, which players get for paying money and spending gold

const POINTS_PER_MONEY = 10;

/** Points that the player can still spend. Each piece of gold that he has spent is one point. */
function pointsLeft(context: Context, run: Run, progress: RunProgress): number {
  const forMoney = paidSinceStart(context, run, progress) * POINTS_PER_MONEY;
  const forGold = countSince(context, run, progress, Deed.SPENT);
  return forMoney + forGold - (progress.counters.used ?? 0);
}

const LIMIT_PER_GOODS = 5;

onActivity(ACTIVITY_TAB.ACTIVITY_POINTS_SHOP, {
  show: (context, run, progress) => ({
    rows: byId(
      [...rowsOf(run, 'PointsShop').values()].map(({ id }) => [
        id,
        { leftnum: LIMIT_PER_GOODS - (progress.taken[id] ?? 0) },
      ]),
    ),
    counters: { value: Math.max(pointsLeft(context, run, progress), 0) },
  }),
  claim(context, run, progress, id) {
    const goods = rowsOf(run, 'PointsShop').get(String(id));
    // `countUpTo` also counts this purchase.
    need(goods && countUpTo(progress.taken, id, LIMIT_PER_GOODS), Text.SOLD_OUT);
    need(pointsLeft(context, run, progress) >= goods.cost, Text.NOT_ENOUGH);
    progress.counters.used = (progress.counters.used ?? 0) + goods.cost;
    return { row: id, reward: goods.rewards };
  },
});

// A daily gift for players who have paid enough money on that day. If a player does not claim it, he gets it by mail

/**
 * `today` is the game day, `isPaid` whether the player has paid enough on it, and `day` the day of his last claimed
 * gift.
 */
const dailyGift = ofPeriod<{ today: number; isPaid: boolean; day: number }>({
  name: 'dailyGift',
  periodField: 'today',
  currentPeriod: ({ now }) => gameDay(now),
  resetFields: () => ({ isPaid: false }),
  unclaimedRewards: ({ player }, { today, isPaid, day: claimedOn }) => {
    const gift = [...table('DailyGift').values()].findLast(({ lv }) => lv <= attributesOf(player)[LEVEL]);
    const isOwed = isPaid && claimedOn !== today;
    return { [translate('Gift of the day')]: isOwed && gift ? [gift.rewards] : [] };
  },
});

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
