import { ActivityDefineType } from '../core/ActivityDefineType';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { ActivityGates } from './ActivityGates';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMABLE } from './ActivityItemInfo';
import { type ActivityRow, rowsOf, tablesOf } from './activityRows';
import { type DayGrid, getActMaxNum, gridOf, isRedActivityCross, openDays } from './dayGrids';
import * as featured from './featured';
import { getActivityHolidayWelfare, getFortunueFive, getServerMissionReward } from './festivals';
import { getGettingStrongerShowRed1, getGettingStrongerShowRed2 } from './gettingStronger';
import { getGQID, isAllChalengeByGodWill, isNewTPCW } from './ladders';
import { getActionBuyItem } from './offersLeft';
import { getPayDiscountInfo, getPayDiscountTMByIdx } from './payDiscount';
import * as shops from './shops';

const STAR_CARDS = 4;
const FUND_TABLE = 'Fund_2';
const OFTEN_SHOWN = 1;

/** What others want to know of the activities: what they offer, whom they feature, where something can be claimed. */
export class ActivityQueries extends ActivityGates {
  // Values that pages keep for others

  /** What has to be paid before the time shop's boxes open. */
  static readonly ACTIVITY_TIMESHOP_NEED_RMB = 6;
  /** By step of the pay discount: its reward has been taken. */
  static readonly payDiscountIdx: Record<number, boolean> = {};
  /** The ladder that was opened last, for the battle's result. */
  static GodWillID = 0;
  static GodWillTempleData: ActivityRow[] = [];
  /** Which of its offers was bought last. */
  static Activity_GatherHero_BuyTimes = 0;
  /** The player has looked at the first or second line-ups of the page that tells how to get stronger. */
  static isGettingStrongerShowRed1 = false;
  static isGettingStrongerShowRed2 = false;

  // What can still be had

  static readonly mapBugState = new Map<number, boolean>();
  static readonly getActionBuyItem = getActionBuyItem;
  static readonly getTabInfo = shops.getTabInfo;
  static readonly findResourceGift = shops.findResourceGift;
  static readonly findRewardItem = shops.findRewardItem;
  static readonly getPayFirstHeroTab = shops.getPayFirstHeroTab;
  static readonly isPayFirst = shops.isPayFirst;
  static readonly isThreeDayTargetHaveShop = shops.isThreeDayTargetHaveShop;
  static readonly getLeftNum = shops.getLeftNum;
  static readonly getRightID = shops.getRightID;
  static readonly getPayDiscountTMByIdx = getPayDiscountTMByIdx;
  static readonly getPayDiscountInfo = getPayDiscountInfo;
  static readonly getActivityHolidayWelfare = getActivityHolidayWelfare;
  static readonly getFortunueFive = getFortunueFive;

  /** Tells it when an activity has nothing left to buy. */
  static updateActionBuyState(activityId: number): void {
    const { mapBugState } = ActivityQueries;
    const before = mapBugState.get(activityId);
    const some = getActionBuyItem(activityId).length > 0;
    mapBugState.set(activityId, some);
    if (!some && before !== false) GameEventManager.event(GameEventType.ACTIVITY_BUY_STATE_UPDATE, activityId);
  }

  static isActionBuyState(activityId: number): boolean {
    const { mapBugState } = ActivityQueries;
    if (!mapBugState.has(activityId)) mapBugState.set(activityId, getActionBuyItem(activityId).length > 0);
    return mapBugState.get(activityId)!;
  }

  static clearActionBuyItem(): void {
    ActivityQueries.mapBugState.clear();
  }

  // Whom recruitment features

  static readonly getActivityRecruitID = featured.getActivityRecruitID;
  static readonly getActivityRecruitHeroID = featured.getActivityRecruitHeroID;
  static readonly getActivityTimelimitRecruitArmyID = featured.getActivityTimelimitRecruitArmyID;
  static readonly getActivityGodRecruitHeroID = featured.getActivityGodRecruitHeroID;
  static readonly getActivityGodRecruitHeroIDs = featured.getActivityGodRecruitHeroIDs;
  static readonly getActivityGodRecruitArmyID = featured.getActivityGodRecruitArmyID;
  static readonly getActivityGodRecruitArmyIDs = featured.getActivityGodRecruitArmyIDs;

  // Activities of several days

  static readonly getActMaxNum = getActMaxNum;
  static readonly isRedActivityCross = isRedActivityCross;
  /** By day: its shop still offers something; the player has looked into it. */
  static readonly severDayTips: boolean[] = [];
  static readonly severDayShow: boolean[] = [];
  static readonly crossDayTips: boolean[] = [];
  static readonly crossDayShow: boolean[] = [];
  static ActivitySevenData: DayGrid | null = null;
  static ActivityCrossData: DayGrid | null = null;

  static getDoubleAry(rows: readonly ActivityRow[]): DayGrid {
    return (ActivityQueries.ActivitySevenData = gridOf(rows));
  }

  static getCrossDoubleAry(rows: readonly ActivityRow[]): DayGrid {
    return (ActivityQueries.ActivityCrossData = gridOf(rows));
  }

  static isShowCrossRed(rows: readonly ActivityRow[], activity: ActivityInfo): void {
    refill(
      ActivityQueries.crossDayTips,
      openDays(rows, ActivityQueries.ActivityCrossData ?? ActivityQueries.getCrossDoubleAry(rows), activity),
    );
  }

  static isShowTreeRed(rows: readonly ActivityRow[], activity: ActivityInfo): void {
    refill(
      ActivityQueries.severDayTips,
      openDays(rows, ActivityQueries.ActivitySevenData ?? ActivityQueries.getDoubleAry(rows), activity),
    );
  }

  // Ladders of battles, and the icon that stands for several of a kind

  static readonly isAllChalengeByGodWill = isAllChalengeByGodWill;

  getGQID(activity: ActivityInfo): number {
    return getGQID(activity);
  }

  isNewTPCW(activity: ActivityInfo): boolean {
    return isNewTPCW(activity);
  }

  getActRedByDefineId(type: number): boolean {
    return this.getAryActByDefine(type).some(({ activityId }) => ActivityQueries.isShowRedDot(activityId));
  }

  /** It moves until the player has seen every one of them. */
  getActAniByDefineId(type: number): boolean {
    return this.getAryActByDefine(type).some((activity) => this.isStart(activity.activityId) && isNewTPCW(activity));
  }

  /** Seconds until the first of them ends. */
  getLeftTimesAct(type: number): number {
    const ends = this.getAryActByDefine(type)
      .map(({ endTime }) => endTime)
      .filter((end) => end > CharData.getCurServerTime());
    return ends.length ? Math.min(...ends) - CharData.getCurServerTime() : 0;
  }

  // Red dots

  /** Pages and windows whose red dot follows a rule of their own. */
  static readonly redDots = new Map<number, (activity: ActivityInfo) => boolean>();

  static readonly getGettingStrongerShowRed1 = getGettingStrongerShowRed1;
  static readonly getGettingStrongerShowRed2 = getGettingStrongerShowRed2;

  /** Something can be claimed or done there, or in the tab of that name. */
  static isShowRedDot(activityId: number | string, tabName = ''): boolean {
    const { current } = ActivityQueries;
    const activity = current.getData(activityId);
    if (!activity?.isShow || !current.isStart(activityId)) return false;
    if (tabName)
      return tablesOf(activity)
        .flatMap((table) => rowsOf(table))
        .some((row) => row.tabname === tabName && isClaimable(activity, row.id));
    if (Number(activity.temActivityPlan.dailyred) === OFTEN_SHOWN && activity.isShowRedDot) return true;
    const rule = ActivityQueries.redDots.get(activity.panel);
    return rule ? rule(activity) : [...activity.mapItem.values()].some(({ status }) => status === CLAIMABLE);
  }

  static getFundRed(fund: number, activity: ActivityInfo): boolean {
    if (!activity.mapOtherInfo[`fund${fund}`]) return false;
    return rowsOf(FUND_TABLE).some(
      (row) => Math.floor(Number(row.type) / 100) === fund && isClaimable(activity, row.id),
    );
  }

  private get starCards(): { activity: ActivityInfo; ids: number[] } | null {
    const activity =
      this.getDataByDefineType(ActivityDefineType.LIMITRECUIT) ??
      this.getDataByDefineType(ActivityDefineType.HERORECUIT);
    const isCard = (id: number) =>
      Math.floor(id / 1000) === STAR_CARDS && !!TemplateReader.getTemplateById(TemplateReader.StarCard, id);
    return activity && { activity, ids: [...activity.mapItem.keys()].filter(isCard) };
  }

  isOpenLimitedTimeGift(): boolean {
    const cards = this.starCards;
    return !!cards?.ids.length && this.isStart(cards.activity.activityId);
  }

  isShowRedDot_LimitedTimeGift(): boolean {
    const cards = this.starCards;
    return !!cards && cards.ids.some((id) => isClaimable(cards.activity, id));
  }

  // Others

  getServerMissionReward(chapter: number): string {
    return getServerMissionReward(chapter);
  }

  static checkCanSDKSign(activityId: number): boolean {
    return ActivityQueries.current.isStart(activityId);
  }

  /** Forgets what belongs to the player who leaves. */
  clearData(): void {
    const { severDayTips, severDayShow, crossDayTips, crossDayShow, payDiscountIdx } = ActivityQueries;
    for (const days of [severDayTips, severDayShow, crossDayTips, crossDayShow]) days.length = 0;
    for (const step of Object.keys(payDiscountIdx)) delete payDiscountIdx[Number(step)];
    Object.assign(ActivityQueries, { ActivitySevenData: null, ActivityCrossData: null });
    // Pages write these on the class that they know, which need not be this one.
    const none = {
      GodWillID: 0,
      GodWillTempleData: [],
      Activity_GatherHero_BuyTimes: 0,
      isGettingStrongerShowRed1: false,
      isGettingStrongerShowRed2: false,
    };
    Object.assign(this.constructor, none);
    ActivityQueries.clearActionBuyItem();
  }
}

function refill(days: boolean[], flags: readonly boolean[]): void {
  days.splice(0, days.length, ...flags);
}

function isClaimable(activity: ActivityInfo, id: number | string): boolean {
  return activity.mapItem.get(Number(id))?.status === CLAIMABLE;
}
