import { isExchangeRecord } from './exchangeReminders';
import { getLeftNum } from './shops';
import { getFundRed, getActRedByDefineId } from './activityDots';
import { getGettingStrongerShowRed1, getGettingStrongerShowRed2 } from './gettingStronger';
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
import { getFortunueFive } from './festivals';
import { ActivitySignLogic } from './ActivitySignLogic';
import { getDataByDefineID } from './heldActivities';
import { canFightNext } from './ladders';
import { MERGED_SERVER_PARTS } from './mergedServers';
import { rowStates } from './rowStates';
import { dayOfActivity, dayState, DayState, festivalDays } from './signDays';
import { ActivityWarOrderLogic } from './warOrder/ActivityWarOrderLogic';

// Rules for the red dots of activities. A red dot on a button or a tab says that the player can claim or do something
// there. `isShowRedDot` uses the rule for the panel that shows the activity.

/** Number of the growth fund in `getFundRed`. */
const GROWTH_FUND = 2;

/** Rules for red dots, by panel. Panels without a rule have a red dot while a reward can be claimed. */
export const activityRedDots: readonly [panel: number, wantsAttention: (activity: ActivityInfo) => boolean][] = [
  [PanelManageIdx.ACTIVITY_RECRUIT, (wheel) => !!wheel.mapOtherInfo.freeTime || waitsBesideStarCards(wheel)],
  [PanelManageIdx.ACTIVITY_HERO_RECRUIT, waitsBesideStarCards],
  [ACTIVITY_TAB.ACTIVITY_PRIVILEGE, () => ActivityPrivilegeLogic.isShowRedDot()],
  [
    ACTIVITY_TAB.ACTIVITY_EXCHANGE_LIMITED_TIME,
    (activity) =>
      firstRows(activity, activity.worldLv).some(
        (offer) => isExchangeRecord(offer.id) && getLeftNum(activity, offer.id) > 0 && canPay(offer.cost),
      ),
  ],
  [
    ACTIVITY_TAB.ACTIVITY_TIME_SHOP,
    ({ mapItem, mapOtherInfo: { payNum = 0 } }) =>
      payNum / 10 >= ActivityLogic.ACTIVITY_TIMESHOP_NEED_RMB &&
      [...mapItem.values()].some(({ status }) => status === CLAIMABLE),
  ],
  [ACTIVITY_TAB.ACTIVITY_FUND, (activity) => getFundRed(GROWTH_FUND, activity)],
  [
    ACTIVITY_TAB.ACTIVITY_GETTINGSTRONGER,
    () => getGettingStrongerShowRed1() || getGettingStrongerShowRed2(1) || getGettingStrongerShowRed2(7),
  ],
  [ACTIVITY_TAB.ACTIVITY_DILIGENCE, getShowRed],
  [ACTIVITY_TAB.ACTIVITY_BACK_MV, ActivityBackMVLogic.getBackMVShowRed],
  [ACTIVITY_TAB.ACTIVITY_LATELOG, canClaimDay],
  [ACTIVITY_TAB.ACTIVITY_POINTS_SHOP, canBuyWithPoints],
  [ACTIVITY_TAB.ACTIVITY_RECRUIT_SUBSCRIBE, () => ActivityRecruitSubLogic.getRedPoint()],
  [ACTIVITY_TAB.ACTIVITY_DAILY_GIFT, () => ActivityDailyGiftLogic.showRedPoint()],
  [ACTIVITY_TAB.ACTIVITY_RECHARGE_FEEDBACK, () => ActivityFeedbackLogic.inst.isShowRedp],
  [ACTIVITY_TAB.ACTIVITY_PAY_EVERYDAY, ActivityPayEveryDayLogic.showRedPoint],
  [PanelManageIdx.ACTIVITY_PAY_EVERYDAY_DIALOG, ActivityPayEveryDayLogic.showRedPoint],
  [ACTIVITY_TAB.ACTIVITY_GETBACK, () => ActivityGetBackLogic.getGetBackShowRed()],
  [PanelManageIdx.ACTIVITY_HERO_COUPLE, () => ActivityHeroCoupleData.inst.isRedPoint()],
  [ACTIVITY_TAB.ACTIVITY_SIGN_DAY, () => ActivitySignLogic.isShowRedDot()],
  [PanelManageIdx.ACTIVITY_ARROW, () => ActivityArrowLogic.isShowRedDot()],
  [PanelManageIdx.ACTIVITY_GOD_WILL_CHALLENGE, canFightNext],
  [PanelManageIdx.ACTIVITY_TIMELIMIT_ACT, canFightNext],
  [PanelManageIdx.ACTIVITY_LIMITED_TIME_SIGN, canSignToday],
  [PanelManageIdx.ACTIVITY_WARORDER, ActivityWarOrderLogic.hasOpenAwards],
  [PanelManageIdx.ACTIVITY_HOLIDAY, waitsInFestival],
  [PanelManageIdx.ACTIVITY_HOLIDAY_SIGN, (activity) => canSignToday(activity, festivalDays(activity))],
  // No red dot: the rewards of these tasks are paid without a claim.
  [PanelManageIdx.ACTIVITY_HOLIDAY_WELFARE, () => false],
  [PanelManageIdx.ACTIVITY_HOLIDAY_CHANGE, canTrade],
  [PanelManageIdx.ACTIVITY_HOLIDAY_SHOP, (activity) => !!findFree(activity)],
  [PanelManageIdx.ACTIVITY_HOLIDAY_GAME_CARD, ({ mapOtherInfo: { every } }) => !every],
  [PanelManageIdx.ACTIVITY_GOOD_FORTUNE, getFortunueFive],
  [PanelManageIdx.ACTIVITY_GOOD_FORTUNE_FIVE_FORTUNE, getFortunueFive],
  [PanelManageIdx.ACTIVITY_MERGE_SERVER, () => Object.values(MERGED_SERVER_PARTS).some(getActRedByDefineId)],
  [PanelManageIdx.ACTIVITY_THREE_DAY_TARGET, isRedActivityCross],
  [PanelManageIdx.ACTIVITY_CROSS_SERVER_TASK, isRedActivityCross],
  [
    PanelManageIdx.ACTIVITY_BATTLEFIELD_COLLECTION,
    (activity) =>
      firstRows(activity).some(({ define }) => {
        const event = getDataByDefineID(Number(define));
        return event && ActivityLogic.isShowRedDot(event.activityId);
      }),
  ],
];

/** Whether the player can claim today's reward for free. */
function canSignToday(activity: ActivityInfo, days = rowStates(activity)): boolean {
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
    const isReminded = activity.customParam?.get(id) ?? true;
    return leftNum > 0 && isReminded && points >= price;
  });
}
