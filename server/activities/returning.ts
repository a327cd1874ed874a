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

// Rewards for players who return after a long absence

const DAYS_AWAY = 14;
const GOLD_PER_MONEY = 2;
const NOT_RETURNED = '-1';
/** `type` of a claim: gold for the money that the player had paid before his absence, or a gift for his return. */
const REBATE = 2;
const GIFT = 3;
const FRAME_DAYS = 7;

/** Money for which the player has already received a rebate. */
const moneyRepaid = ({ repaid, taken, paid }: ReturnType<typeof visitsOf>) =>
  // Worlds from older versions have no `repaid`. A claimed rebate there covered everything that had been paid.
  repaid ?? (taken.includes(REBATE) ? paid : 0);

/**
 * Counts the days on which a player is online since he returned from a long absence. On the first one, he is offered
 * the rewards for his return. The number stays 0 for players who were never away for so long.
 */
function countDay({ player, now }: Context): void {
  const visits = visitsOf(player);
  const today = gameDay(now);
  if (today === visits.lastDay) return;

  const hasJustReturned = wasAway(visits, DAYS_AWAY, now);
  if (hasJustReturned) {
    // The player can claim the rewards, also if he has claimed them after an earlier absence. The rebate is for all
    // money that he has ever paid, except what earlier rebates have repaid.
    const repaid = moneyRepaid(visits);
    const paidEver = deedCountsOf(player)[Deed.PAID] ?? 0;
    Object.assign(visits, { paid: paidEver - repaid, taken: [], repaid, days: 1 });
  } else if (visits.days > 0) {
    visits.days++;
  }
  visits.lastDay = today;
}

onLogin(countDay);
// Counts each new day for players who stay online. Otherwise they would later seem to have been away.
renewWhenChanged(countDay, eachDay);

/** Whether the money that a player had paid before his absence is enough for the rewards. */
const isPaidEnough = (paid: number) => paid > Number(setting(Setting.RETURN_PAYMENT).split(',')[2]);

onActivity(ACTIVITY_TAB.ACTIVITY_BACK_MV, {
  /**
   * For players who have returned and can still claim something. After the last claim, the activity stays visible until
   * its run ends.
   */
  isFor({ player }, run) {
    const { days, paid, taken, takenAt = 0 } = visitsOf(player);
    const hasMore = !taken.includes(GIFT) || (isPaidEnough(paid) && !taken.includes(REBATE));
    return days > 0 && (hasMore || takenAt >= announcedAt(run));
  },
  show: () => ({}),
});

/** `type` 1 requests the state, 2 claims the rebate and 3 the gift. */
on('ProtoPlayer_PlayerDealRechargeRebateReq', ({ type }, context) => {
  const { days, paid, taken } = visitsOf(context.player);
  const rewards = type === REBATE || type === GIFT ? claimReturnReward(context, type) : '';
  const rebateStatus = days ? [REBATE, GIFT].map((reward) => Number(taken.includes(reward))).join() : NOT_RETURNED;
  return { type, rebateStatus, money: paid, days, addMoney: paid * GOLD_PER_MONEY, rewards };
});

/**
 * Gives the rebate or the gift to a player who has returned. He must have paid enough before his absence or, for the
 * gift, have been online on enough days since his return.
 */
function claimReturnReward(context: Context, type: typeof REBATE | typeof GIFT): string {
  const { now, player } = context;
  const visits = visitsOf(player);
  const { days: daysSinceReturn, taken } = visits;
  const hasReturned = daysSinceReturn > 0;
  const [claimsBegin, claimsEnd] = setting(Setting.RETURN_WINDOW).split(',').map(Number);
  const isClaimTime = claimsBegin <= now && now <= claimsEnd;
  need(hasReturned && isClaimTime, Text.IS_OVER);
  const [daysForGift, gift] = setting(Setting.RETURN_DAYS).split(',');
  const hasEarnedGiftByDays = type === GIFT && daysSinceReturn >= Number(daysForGift);
  need(isPaidEnough(visits.paid) || hasEarnedGiftByDays, Text.NOT_REACHED);
  need(!taken.includes(type), Text.CLAIMED);
  taken.push(type);
  visits.takenAt = now;

  if (type === REBATE) {
    // The next rebate does not count this money again.
    visits.repaid = (visits.repaid ?? 0) + visits.paid;
    const rebate = `${ITEM}:${GOLD}:${visits.paid * GOLD_PER_MONEY}`;
    give(context, rebate);
    return rebate;
  }
  give(context, gift);
  lendFrame(context, HeadFrame.HOMECOMER, now + FRAME_DAYS * DAY);
  return gift;
}
