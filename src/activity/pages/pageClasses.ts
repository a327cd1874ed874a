import { ACTIVITY_TAB } from '../../core/ACTIVITY_TAB';
import type { ActivityPage } from '../ActivityPage';
import { ActivityBindPhone } from '../channel/ActivityBindPhone';
import { ActiveDailyGift } from './ActiveDailyGift';
import { ActivityBackMV } from './ActivityBackMV';
import { ActivityCountinueRecharge } from './ActivityCountinueRecharge';
import { ActivityDiligence } from './ActivityDiligence';
import { ActivityDirectShopingGift } from './ActivityDirectShopingGift';
import { ActivityDoublePay } from './ActivityDoublePay';
import { ActivityExchangeLimitedTime } from './ActivityExchangeLimitedTime';
import { ActivityFeedback } from './ActivityFeedback';
import { ActivityFund } from './ActivityFund';
import { ActivityGetBack } from './ActivityGetBack';
import { ActivityGettingStronger } from './ActivityGettingStronger';
import { ActivityGift } from './ActivityGift';
import { ActivityLateLog } from './ActivityLateLog';
import { ActivityLimitedTimeTarget } from './ActivityLimitedTimeTarget';
import { ActivityPayDiscount } from './ActivityPayDiscount';
import { ActivityPayEveryDay } from './ActivityPayEveryDay';
import { ActivityPointsShop } from './ActivityPointsShop';
import { ActivityPrivilege } from './ActivityPrivilege';
import { ActivityDailyRecharge, ActivityPublicList } from './ActivityPublicList';
import { ActivityRechargeRebate } from './ActivityRechargeRebate';
import { ActivityRecruitSub } from './ActivityRecruitSub';
import { ActivitySign } from './ActivitySign';
import { ActivityTimeShop } from './ActivityTimeShop';
import { ActivityTreasureExploration } from './ActivityTreasureExploration';

/** Page classes of the activity dialogs, by the column `panelid` of the table `ActivityDefine`. */
export const pageClasses: Partial<Record<number, new () => ActivityPage>> = {
  [ACTIVITY_TAB.ACTIVITY_PRIVILEGE]: ActivityPrivilege,
  [ACTIVITY_TAB.ACTIVITY_EXCHANGE_LIMITED_TIME]: ActivityExchangeLimitedTime,
  [ACTIVITY_TAB.ACTIVITY_PUBLIC_LIST]: ActivityPublicList,
  // No wheel is drawn for this activity: its amounts and prizes are shown as a list.
  [ACTIVITY_TAB.ACTIVITY_RECHARGE_DIAL]: ActivityPublicList,
  [ACTIVITY_TAB.ACTIVITY_TIME_SHOP]: ActivityTimeShop,
  [ACTIVITY_TAB.ACTIVITY_GIFT]: ActivityGift,
  [ACTIVITY_TAB.ACTIVITY_FUND]: ActivityFund,
  [ACTIVITY_TAB.ACTIVITY_CONTINUE_RECHARGE]: ActivityCountinueRecharge,
  [ACTIVITY_TAB.ACTIVITY_DIRECT_SHOPING_GIFT]: ActivityDirectShopingGift,
  [ACTIVITY_TAB.ACTIVITY_RECHARGE_REBATE]: ActivityRechargeRebate,
  [ACTIVITY_TAB.ACTIVITY_GETTINGSTRONGER]: ActivityGettingStronger,
  [ACTIVITY_TAB.ACTIVITY_GETBACK]: ActivityGetBack,
  [ACTIVITY_TAB.ACTIVITY_DILIGENCE]: ActivityDiligence,
  [ACTIVITY_TAB.ACTIVITY_BACK_MV]: ActivityBackMV,
  [ACTIVITY_TAB.ACTIVITY_DIRECT_SHOPING_GIFT2]: ActivityDirectShopingGift,
  [ACTIVITY_TAB.ACTIVITY_LATELOG]: ActivityLateLog,
  [ACTIVITY_TAB.ACTIVITY_TREASURE_EXPLORATION]: ActivityTreasureExploration,
  [ACTIVITY_TAB.ACTIVITY_PAY_DISCOUNT]: ActivityPayDiscount,
  [ACTIVITY_TAB.ACTIVITY_DAILY_GIFT]: ActiveDailyGift,
  [ACTIVITY_TAB.ACTIVITY_RECRUIT_SUBSCRIBE]: ActivityRecruitSub,
  [ACTIVITY_TAB.ACTIVITY_DAILY_RECHARGE]: ActivityDailyRecharge,
  [ACTIVITY_TAB.ACTIVITY_BINDPHONE]: ActivityBindPhone,
  [ACTIVITY_TAB.ACTIVITY_DOUBLEPAY]: ActivityDoublePay,
  [ACTIVITY_TAB.ACTIVITY_RECHARGE_FEEDBACK]: ActivityFeedback,
  [ACTIVITY_TAB.ACTIVITY_POINTS_SHOP]: ActivityPointsShop,
  [ACTIVITY_TAB.ACTIVITY_SIGN_DAY]: ActivitySign,
  [ACTIVITY_TAB.ACTIVITY_LIMITED_TIME_TARGET]: ActivityLimitedTimeTarget,
  [ACTIVITY_TAB.ACTIVITY_PAY_EVERYDAY]: ActivityPayEveryDay,
};
