import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { DAY } from '../../src/core/day';
import { HeadFrame } from '../../src/core/HeadFrame';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { announcedAt } from './schedule';
import { onActivity } from './state';
import { GOLD } from '../player/attributes';
import { lendFrame } from '../player/frames';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { Deed, deedCountsOf } from '../tasks/deeds';
import { on, onLogin } from '../core/handlers';
import { need } from '../core/Refusal';
import { eachDay, renewWhenChanged } from '../core/renewals';
import { give, ITEM } from '../player/rewards';
import { setting } from '../core/tables';
import { visitsOf, wasAway } from '../player/visits';

const DAYS_AWAY = 14;
const GOLD_PER_MONEY = 2;
const NOT_RETURNED = '-1';
const REBATE = 2;
const GIFT = 3;
const FRAME_DAYS = 7;

function countDay(context: Context): void {
  const visits = visitsOf(context.player);
  const today = gameDay(context.now);
  if (today === visits.lastDay) return;
  if (wasAway(visits, DAYS_AWAY, context.now)) {
    // Worlds from older versions have no `repaid` (payments that earlier rebates have counted). A claimed rebate there
    // covered everything that had been paid.
    const repaid = visits.repaid ?? (visits.taken.includes(REBATE) ? visits.paid : 0);
    Object.assign(visits, {
      days: 1,
      paid: (deedCountsOf(context.player)[Deed.PAID] ?? 0) - repaid,
      taken: [],
      repaid,
    });
  } else if (visits.days) visits.days++;
  visits.lastDay = today;
}

onLogin(countDay);
// Counts each new day for players who stay online. Otherwise they would later seem to have been away.
renewWhenChanged(countDay, eachDay);

const leastPaid = () => Number(setting(Setting.RETURN_PAYMENT).split(',')[2]);

onActivity(ACTIVITY_TAB.ACTIVITY_BACK_MV, {
  /**
   * For players who have returned and can still claim something. After the last claim, the activity stays visible until
   * its run ends.
   */
  isFor({ player }, run) {
    const { days, paid, taken, takenAt = 0 } = visitsOf(player);
    const hasMore = !taken.includes(GIFT) || (paid > leastPaid() && !taken.includes(REBATE));
    return days > 0 && (hasMore || takenAt >= announcedAt(run));
  },
  show: () => ({}),
});

/** `type` 1 requests the state, 2 claims the rebate and 3 the gift. */
on('ProtoPlayer_PlayerDealRechargeRebateReq', ({ type }, context) => {
  const visits = visitsOf(context.player);
  const { days, paid, taken } = visits;
  const [daysWanted, gift] = setting(Setting.RETURN_DAYS).split(',');
  const addMoney = paid * GOLD_PER_MONEY;
  let rewards = '';
  if (type === REBATE || type === GIFT) {
    const [from, to] = setting(Setting.RETURN_WINDOW).split(',').map(Number);
    need(days && from <= context.now && context.now <= to, Text.IS_OVER);
    need(paid > leastPaid() || (type === GIFT && days >= Number(daysWanted)), Text.NOT_REACHED);
    need(!taken.includes(type), Text.CLAIMED);
    taken.push(type);
    visits.takenAt = context.now;
    if (type === REBATE) visits.repaid = (visits.repaid ?? 0) + paid;
    rewards = type === REBATE ? `${ITEM}:${GOLD}:${addMoney}` : gift;
    give(context, rewards);
    if (type === GIFT) lendFrame(context, HeadFrame.HOMECOMER, context.now + FRAME_DAYS * DAY);
  }
  const rebateStatus = days ? [REBATE, GIFT].map((one) => Number(taken.includes(one))).join() : NOT_RETURNED;
  return { type, rebateStatus, money: paid, days, addMoney, rewards };
});
