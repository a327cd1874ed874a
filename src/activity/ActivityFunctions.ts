import * as dots from './activityDots';
import * as notices from './openingNotices';
import * as popUps from './popUps';
import * as running from './runningActivities';
import { findRewardItem, isThreeDayTargetHaveShop } from './shops';
import { isActionBuyState, someLeft } from './offersLeft';
import {
  activities,
  getData,
  getDataByDefineID,
  getDataByDefineType,
  getDataByPanelID,
  getDataByPlanID,
  getDynastyActivityType,
} from './heldActivities';
import { getActivityHolidayWelfare } from './festivals';
import {
  getActivityGodRecruitArmyIDs,
  getActivityGodRecruitHeroID,
  getActivityGodRecruitHeroIDs,
  getActivityRecruitHeroID,
  getActivityRecruitID,
} from './featured';
import { crossDays, sevenDays } from './dayShops';
import { getPayFirstHeroTab, isPayFirst } from './firstRecharge';
import type { DayGrid } from './dayGrids';
import { openActionWnd } from './dailyDots';

/**
 * Functions of this folder's files that other folders call through `ActivityLogic`: they find activities, say what is
 * running, seen or left to buy, and open activities automatically.
 */
export class ActivityFunctions {
  readonly m_mapAcivity = activities;
  readonly getData = getData;
  readonly getDataByPanelID = getDataByPanelID;
  readonly getDataByDefineID = getDataByDefineID;
  readonly getDataByDefineType = getDataByDefineType;
  readonly getDataByPlanID = getDataByPlanID;

  readonly getDynastyActivityType = getDynastyActivityType;

  readonly isStart = running.isStart;
  readonly isNotice = running.isNotice;
  readonly getActionList = running.getActionList;
  readonly getPanelIDByActID = running.getPanelIDByActID;
  static readonly checkCanSDKSign = (activityId: number): boolean => running.isStart(activityId);

  static readonly sendGetActivityUpdateResultInfo = running.sendGetActivityUpdateResultInfo;

  // Activities and notices that open automatically

  /** Ids of the activities that still have to open after this login. `isPopPanel` opens the next one. */
  readonly m_aryPopActID = popUps.m_aryPopActID;
  readonly getPopActID = popUps.getPopActID;
  readonly getPreloadingResources = popUps.getPreloadingResources;
  readonly isPopPanel = popUps.isPopPanel;
  readonly ShowActivityOpeningPanel = notices.ShowActivityOpeningPanel;
  readonly HideAllActivityNotice = notices.HideAllActivityNotice;

  /** Hides the daily red dot of an activity that the player has opened. Opens no window. */
  readonly openActionWnd = openActionWnd;
  static readonly isShowRedDot = dots.isShowRedDot;

  /** Whether something is left to buy, by activity id. */
  static readonly mapBugState = someLeft;
  static readonly isActionBuyState = isActionBuyState;

  static readonly isPayFirst = isPayFirst;
  static readonly getPayFirstHeroTab = getPayFirstHeroTab;
  static readonly findRewardItem = findRewardItem;
  static readonly isThreeDayTargetHaveShop = isThreeDayTargetHaveShop;

  static readonly getActivityRecruitID = getActivityRecruitID;
  static readonly getActivityRecruitHeroID = getActivityRecruitHeroID;
  static readonly getActivityGodRecruitHeroID = getActivityGodRecruitHeroID;
  static readonly getActivityGodRecruitHeroIDs = getActivityGodRecruitHeroIDs;
  static readonly getActivityGodRecruitArmyIDs = getActivityGodRecruitArmyIDs;

  static readonly getActivityHolidayWelfare = getActivityHolidayWelfare;

  // The three-day target (`sever…`, `Seven`) and the activity before a season (`cross…`). For each day, `…Tips` says
  // whether its shop still offers something, and `…Show` whether the player has opened that shop.

  static readonly severDayTips = sevenDays.hasOffers;
  static readonly severDayShow = sevenDays.wasOpened;
  static readonly crossDayTips = crossDays.hasOffers;
  static readonly crossDayShow = crossDays.wasOpened;

  static get ActivitySevenData(): DayGrid | null {
    return sevenDays.grid;
  }

  static get ActivityCrossData(): DayGrid | null {
    return crossDays.grid;
  }
}
