import { seenLineups } from './gettingStronger';
import * as dots from './activityDots';
import * as notices from './openingNotices';
import * as running from './runningActivities';
import { aryPopPanel } from './announcedIcons';
import { forgetReminders } from './exchangeReminders';
import { findRewardItem, isThreeDayTargetHaveShop } from './shops';
import { preloadPopUps, showNextPopUp } from './popUps';
import { clearActionBuyItem, isActionBuyState, someLeft, updateActionBuyState } from './offersLeft';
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
import { clearDays, crossDays, sevenDays } from './dayShops';
import { getIsAutoShowMicro, forgetMicro } from './channel/autoShowMicro';
import { getPayFirstHeroTab, isPayFirst } from './firstRecharge';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { timer } from '../engine/Timers';
import { Proto } from '../proto/Proto';
import { ActivityInfo } from './ActivityInfo';
import type { ActivityRow } from './activityRows';
import type { DayGrid } from './dayGrids';
import { openActionWnd, showDailyDots } from './dailyDots';
import { forgetNotices } from './dueNotices';
import { choosePopUps } from './popUpChoice';

const { API } = Proto;
// Ids of activities in the table `ActivityDefine`
const PRIVILEGE_DEFINE = 17;
const SUBSCRIPTION_DEFINE = 53;
const DILIGENCE_DEFINE = 48;

/**
 * The activities that the server has announced: events and pages with tasks, rewards or offers. Other folders reach
 * them through this class. Most of its functions are defined in other files of this folder.
 *
 * `receivedActivities.ts` and `receivedProgress.ts` receive the activities and the player's progress, and store both in
 * `m_mapAcivity`. Each change raises `ACTIVITY_UPDATE`, which redraws windows, icons and red dots.
 */
export class ActivityLogic {
  private static _inst: ActivityLogic | null = null;
  /** Final rankings of activities that have ended, by the id of the activity's row in the table `ActivityPlan`. */
  static readonly rankLog = new Map<number, string>();

  // Values that several activity pages use

  static readonly ACTIVITY_TIMESHOP_NEED_RMB = 6;
  /** Whether the player has claimed each of the day's four packs in the pay discount, by the number of the pack. */
  static readonly payDiscountIdx: Record<number, boolean> = {};
  /**
   * Activity id of the ladder (a series of battles) that the player opened last. After a battle, the next stage of this
   * ladder is offered.
   */
  static GodWillID = 0;
  /** Stages of the ladder that the window `GodWillChallenge` has shown last. */
  static GodWillTempleData: ActivityRow[] = [];
  /** Number of the offer, from 1 to 3, that the player has bought last for the souls of a hero. */
  static Activity_GatherHero_BuyTimes = 0;

  /**
   * Whether the server has sent its activities since the login. Until then, an activity that is missing here may still
   * be running.
   */
  areKnown = false;
  /** True during a login, while data still arrives: the main interface does not choose `m_curPercentAct` yet. */
  PercentActDelay = false;
  /** Whether the timer that calls `ShowActivityOpeningPanel` every second has been started in this login. */
  ActivityOpeningTime = false;
  /** Ids of the activities that still have to open automatically after this login. Filled by `getPopActID`. */
  m_aryPopActID: number[] = [];
  /** The limited offer that the main interface shows at the moment. */
  m_curPercentAct: ActivityInfo | null = null;

  static get inst(): ActivityLogic {
    return (ActivityLogic._inst ??= new ActivityLogic());
  }

  /**
   * Starts to follow everything that can change what is on offer in an activity. `updateActionBuyState` then checks
   * whether something is left: the main interface shows no limited offers that are sold out.
   */
  receiveLogin(): void {
    const updateOffersOf = (defineId: number) => () => {
      const activity = getDataByDefineID(defineId);
      if (activity) updateActionBuyState(activity.activityId);
    };
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, this, this.eventDayReset);
    GameEventManager.on(GameEventType.ACTIVITY_PRIVILEGE, this, updateOffersOf(PRIVILEGE_DEFINE));
    GameEventManager.on(GameEventType.CULTIVATE_UPDATE, this, updateOffersOf(DILIGENCE_DEFINE));
    GameEventManager.on(
      GameEventType.ACTIVITY_UPDATE,
      this,
      (changed?: { activityId: number }) => changed && updateActionBuyState(changed.activityId),
    );
    GameEventManager.onMsg(
      API.ProtoActivity_ActivityRecruitSubscribeInfoReq,
      this,
      updateOffersOf(SUBSCRIPTION_DEFINE),
    );
  }

  /** Forgets everything when the player logs out. */
  clearData(): void {
    GameEventManager.offAllCaller(this);
    timer.clear(this, this.ShowActivityOpeningPanel);
    activities.clear();
    forgetNotices();
    forgetMicro();
    aryPopPanel.length = 0;
    ActivityLogic.rankLog.clear();
    this.areKnown = false;
    this.m_aryPopActID = [];
    // The limited offer that the main interface shows.
    this.m_curPercentAct = null;
    this.ActivityOpeningTime = false;
    forgetReminders();
    clearActionBuyItem();
    clearDays();
    // Which packs of the pay discount are claimed.
    for (const pack of Object.keys(ActivityLogic.payDiscountIdx)) delete ActivityLogic.payDiscountIdx[Number(pack)];
    // The ladder (a series of battles) that the player opened last, and his last purchase of a hero's souls.
    ActivityLogic.GodWillID = 0;
    ActivityLogic.GodWillTempleData = [];
    ActivityLogic.Activity_GatherHero_BuyTimes = 0;
    Object.assign(seenLineups, { isGettingStrongerShowRed1: false, isGettingStrongerShowRed2: false });
  }

  /**
   * Called when a new day begins: shows the daily red dots again, and recalculates which activities still have offers.
   */
  private eventDayReset(): void {
    showDailyDots();
    clearActionBuyItem();
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  }

  // Requests

  static sendGetAllActivityBaseInfo(): void {
    Requests.send(API.ProtoActivity_ActivityGetAllActivityInfoReq);
  }

  /** Draws `num` prizes of a recruitment event. */
  static sendRecruit(activityId: number, num: number): void {
    Requests.send(API.ProtoActivity_ActivityRecruitReq, { activityId, num }, { once: activityId, freeAtFirst: true });
  }

  // Windows that open automatically

  /** Chooses the activities that open automatically after a login. */
  getPopActID(): void {
    if (!this.m_aryPopActID.length) this.m_aryPopActID = choosePopUps();
  }

  /** Opens the next of the chosen activities and removes it from the list. Returns false if none was opened. */
  isPopPanel(): boolean {
    return showNextPopUp(this.m_aryPopActID);
  }

  /** Loads the UI files of the chosen activities, so that they open faster later. */
  getPreloadingResources(): void {
    preloadPopUps(this.m_aryPopActID);
  }

  /**
   * Shows the notice of an event that has begun or will begin soon, if one is due. Called with `force` as one of the
   * automatic windows after a login, and every second once these are closed. `_show` has no effect.
   */
  ShowActivityOpeningPanel(_show = true, force = false): boolean {
    // Opens the invitation to the desktop program when it is due.
    if (!force) getIsAutoShowMicro();
    return notices.ShowActivityOpeningPanel(force);
  }

  readonly HideAllActivityNotice = notices.HideAllActivityNotice;

  // Functions of other files that other folders call through this class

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

  static readonly severDayTips = sevenDays.tips;
  static readonly severDayShow = sevenDays.seen;
  static readonly crossDayTips = crossDays.tips;
  static readonly crossDayShow = crossDays.seen;

  static get ActivitySevenData(): DayGrid | null {
    return sevenDays.grid;
  }

  static get ActivityCrossData(): DayGrid | null {
    return crossDays.grid;
  }
}
