import { isExchangeRecord as wantsReminder } from './exchangeReminders';
import { getLeftNum } from './shops';
import { getFundRed, getActRedByDefineId } from './activityDots';
import { BEST_LINEUPS, BASIC_LINEUPS, getGettingStrongerShowRed1, getGettingStrongerShowRed2 } from './gettingStronger';
import { isRedActivityCross } from './dayGrids';
import { getShowRed } from './diligenceTracks';
import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { canPay } from '../core/costs';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { ActivityArrowLogic } from './ActivityArrowLogic';
import { ActivityBackMVLogic } from './ActivityBackMVLogic';
import { ActivityDailyGiftLogic } from './ActivityDailyGiftLogic';
import { ActivityFeedbackLogic } from './ActivityFeedbackLogic';
import { ActivityPayEveryDayLogic } from './ActivityPayEveryDayLogic';
import { ActivityGetBackLogic } from './ActivityGetBackLogic';
import { ActivityHeroCoupleData } from './ActivityHeroCoupleData';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMABLE } from './ActivityItemInfo';
import { ActivityLogic } from './ActivityLogic';
import { ActivityPrivilegeLogic } from './ActivityPrivilegeLogic';
import { ActivityRecruitSubLogic } from './ActivityRecruitSubLogic';
import { firstRows, rowById } from './activityRows';
import { canTrade, findFree, partsOf } from './festival/festivalRows';
import { getFortunueFive as ownsAllFortuneCards } from './festivals';
import { ActivitySignLogic } from './ActivitySignLogic';
import { getDataByDefineID } from './heldActivities';
import { canFightNext } from './ladders';
import { MERGED_SERVER_PARTS } from './mergedServers';
import { type RowState, rowStates } from './rowStates';
import { isReminded } from './shopReminders';
import { dayOfActivity, dayState, DayState, festivalDays } from './signDays';
import { ActivityWarOrderLogic } from './warOrder/ActivityWarOrderLogic';

// Rules for the red dots of activities. A red dot on a button or a tab says that the player can claim or do something
// there. `isShowRedDot` uses the rule for the panel that shows the activity.

/** Number of the growth fund in `getFundRed`. */
const GROWTH_FUND = 2;

/**
 * Rules for red dots, by the panel id of the activity: that of its own window (`PanelManageIdx`), or that of its page in
 * a dialog (`ACTIVITY_TAB`). Panels without a rule have a red dot while a reward can be claimed.
 */
export const activityRedDots: readonly [panel: number, wantsAttention: (activity: ActivityInfo) => boolean][] = [
  // Pages in dialogs
  [ACTIVITY_TAB.ACTIVITY_PRIVILEGE, () => ActivityPrivilegeLogic.isShowRedDot()],
  [ACTIVITY_TAB.ACTIVITY_EXCHANGE_LIMITED_TIME, canExchange],
  [ACTIVITY_TAB.ACTIVITY_TIME_SHOP, canOpenPaidBox],
  [ACTIVITY_TAB.ACTIVITY_FUND, (activity) => getFundRed(GROWTH_FUND, activity)],
  [ACTIVITY_TAB.ACTIVITY_GETTINGSTRONGER, hasLineupReward],
  [ACTIVITY_TAB.ACTIVITY_DILIGENCE, () => getShowRed()],
  [ACTIVITY_TAB.ACTIVITY_BACK_MV, () => ActivityBackMVLogic.getBackMVShowRed()],
  [ACTIVITY_TAB.ACTIVITY_LATELOG, canClaimDay],
  [ACTIVITY_TAB.ACTIVITY_POINTS_SHOP, canBuyWithPoints],
  [ACTIVITY_TAB.ACTIVITY_RECRUIT_SUBSCRIBE, () => ActivityRecruitSubLogic.getRedPoint()],
  [ACTIVITY_TAB.ACTIVITY_DAILY_GIFT, () => ActivityDailyGiftLogic.showRedPoint()],
  [ACTIVITY_TAB.ACTIVITY_RECHARGE_FEEDBACK, () => ActivityFeedbackLogic.inst.isShowRedp],
  [ACTIVITY_TAB.ACTIVITY_PAY_EVERYDAY, (activity) => ActivityPayEveryDayLogic.showRedPoint(activity)],
  [ACTIVITY_TAB.ACTIVITY_GETBACK, () => ActivityGetBackLogic.getGetBackShowRed()],
  [ACTIVITY_TAB.ACTIVITY_SIGN_DAY, () => ActivitySignLogic.isShowRedDot()],

  // Windows
  [PanelManageIdx.ACTIVITY_RECRUIT, (wheel) => !!wheel.mapOtherInfo.freeTime || waitsBesideStarCards(wheel)],
  [PanelManageIdx.ACTIVITY_HERO_RECRUIT, waitsBesideStarCards],
  [PanelManageIdx.ACTIVITY_PAY_EVERYDAY_DIALOG, (activity) => ActivityPayEveryDayLogic.showRedPoint(activity)],
  [PanelManageIdx.ACTIVITY_HERO_COUPLE, () => ActivityHeroCoupleData.inst.isRedPoint()],
  [PanelManageIdx.ACTIVITY_ARROW, () => ActivityArrowLogic.isShowRedDot()],
  [PanelManageIdx.ACTIVITY_GOD_WILL_CHALLENGE, canFightNext],
  [PanelManageIdx.ACTIVITY_TIMELIMIT_ACT, canFightNext],
  [PanelManageIdx.ACTIVITY_LIMITED_TIME_SIGN, (activity) => canSignToday(activity, rowStates(activity))],
  [PanelManageIdx.ACTIVITY_WARORDER, (activity) => ActivityWarOrderLogic.hasOpenAwards(activity)],
  [PanelManageIdx.ACTIVITY_GOOD_FORTUNE, () => ownsAllFortuneCards()],
  [PanelManageIdx.ACTIVITY_GOOD_FORTUNE_FIVE_FORTUNE, () => ownsAllFortuneCards()],
  [PanelManageIdx.ACTIVITY_MERGE_SERVER, () => Object.values(MERGED_SERVER_PARTS).some(getActRedByDefineId)],
  [PanelManageIdx.ACTIVITY_THREE_DAY_TARGET, isRedActivityCross],
  [PanelManageIdx.ACTIVITY_CROSS_SERVER_TASK, isRedActivityCross],
  [PanelManageIdx.ACTIVITY_BATTLEFIELD_COLLECTION, waitsInBattlefieldEvent],

  // The window of a festival, its sections and its game
  [PanelManageIdx.ACTIVITY_HOLIDAY, waitsInFestival],
  [PanelManageIdx.ACTIVITY_HOLIDAY_SIGN, (activity) => canSignToday(activity, festivalDays(activity))],
  // No red dot: the rewards of these tasks are paid without a claim.
  [PanelManageIdx.ACTIVITY_HOLIDAY_WELFARE, () => false],
  [PanelManageIdx.ACTIVITY_HOLIDAY_CHANGE, canTrade],
  [PanelManageIdx.ACTIVITY_HOLIDAY_SHOP, (activity) => !!findFree(activity)],
  // Until the player has won the game today.
  [PanelManageIdx.ACTIVITY_HOLIDAY_GAME_CARD, ({ mapOtherInfo: { every: hasWonToday } }) => !hasWonToday],
];

/** Whether the player can pay for an exchange of which he wants to be reminded. */
function canExchange(activity: ActivityInfo): boolean {
  return firstRows(activity, activity.worldLv).some(
    ({ id, cost }) => wantsReminder(id) && getLeftNum(activity, id) > 0 && canPay(cost),
  );
}

/** Whether the player can claim a box of the time shop, for which he must also have paid enough money. */
function canOpenPaidBox({ mapItem, mapOtherInfo: { payNum = 0 } }: ActivityInfo): boolean {
  // The server counts in tenths of the currency.
  const paidAmount = payNum / 10;
  const hasPaidEnough = paidAmount >= ActivityLogic.ACTIVITY_TIMESHOP_NEED_RMB;
  return hasPaidEnough && [...mapItem.values()].some(({ status }) => status === CLAIMABLE);
}

/** Whether a reward for strong heroes, or for one of the two groups of recommended line-ups, waits for the player. */
function hasLineupReward(): boolean {
  return (
    getGettingStrongerShowRed1() ||
    getGettingStrongerShowRed2(BASIC_LINEUPS) ||
    getGettingStrongerShowRed2(BEST_LINEUPS)
  );
}

/** Whether a part of the battlefield event has a red dot. Each part is an activity of its own. */
function waitsInBattlefieldEvent(activity: ActivityInfo): boolean {
  return firstRows(activity).some(({ define }) => {
    const part = getDataByDefineID(Number(define));
    return part && ActivityLogic.isShowRedDot(part.activityId);
  });
}

/** Whether the player can claim today's reward for free. */
function canSignToday(activity: ActivityInfo, days: readonly RowState[]): boolean {
  const today = dayOfActivity(activity);
  return days.some((day) => dayState(day, today) === DayState.SIGN);
}

/** Whether a part of the festival has a red dot. */
function waitsInFestival(festival: ActivityInfo): boolean {
  const { sections, game } = partsOf(festival);
  return [...sections, ...(game ? [game] : [])].some(({ activityId }) => ActivityLogic.isShowRedDot(activityId));
}

/**
 * Whether a reward can be claimed. Ignores star cards (rewards for each star of the featured hero), which have an icon
 * of their own.
 */
function waitsBesideStarCards({ mapItem }: ActivityInfo): boolean {
  return [...mapItem].some(
    ([id, { status }]) => status === CLAIMABLE && !TemplateReader.getTemplateById(TemplateReader.StarCard, id),
  );
}

/**
 * Whether the player can claim the free reward of a day that he has reached, or its paid reward if he has bought the
 * paid rewards.
 */
function canClaimDay(activity: ActivityInfo): boolean {
  const { proc: reachedDay = 0, isBuy } = activity.mapOtherInfo;
  const hasBoughtPaidRewards = isBuy === 1;
  // Award ids are ten times the row id, plus 1 for the paid reward.
  const isUnclaimed = (reward: unknown, awardId: number) => !!reward && !activity.arySelfRecord.includes(awardId);
  return firstRows(activity).some(({ id, day, freeRewards, payRewards }) => {
    const isReached = reachedDay >= Number(day);
    const canClaimPaid = hasBoughtPaidRewards && isUnclaimed(payRewards, 10 * id + 1);
    return isReached && (isUnclaimed(freeRewards, 10 * id) || canClaimPaid);
  });
}

/** Whether the player can buy goods for his points. Ignores goods for which he has switched off the reminder. */
function canBuyWithPoints(activity: ActivityInfo): boolean {
  const points = activity.mapOtherInfo.value ?? 0;
  return [...activity.mapItem].some(([id, { leftNum }]) => {
    const price = Number(activity.getGMReward(id)?.price ?? rowById(activity, id)?.cost);
    return leftNum > 0 && isReminded(activity, id) && points >= price;
  });
}
