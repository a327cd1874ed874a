import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { runIn, runningOf } from '../activities/schedule';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { gameDay } from '../core/daily';
import { on } from '../core/handlers';
import { ofPeriod } from '../core/records';
import { numberSetting, row, table } from '../core/tables';
import { translate } from '../core/translation';
import { LEVEL, attributesOf } from '../player/attributes';
import { give } from '../player/rewards';
import { Deed, deedsToday } from '../tasks/deeds';
import { onPaid } from './payments';

// A daily gift for players who have paid enough money on that day. If a player does not claim it, he gets it by mail the
// next day.

/**
 * `today` is the game day, `isPaid` whether the player has paid enough on it, and `day` the day of his last claimed
 * gift.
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
