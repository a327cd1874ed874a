import { seenLineups } from './gettingStronger';
import * as notices from './openingNotices';
import { aryPopPanel } from './announcedIcons';
import { forgetReminders } from './exchangeReminders';
import { preloadPopUps, showNextPopUp } from './popUps';
import { clearActionBuyItem, updateActionBuyState } from './offersLeft';
import { activities, getDataByDefineID } from './heldActivities';
import { clearDays } from './dayShops';
import { getIsAutoShowMicro, forgetMicro } from './channel/autoShowMicro';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { timer } from '../engine/Timers';
import { Proto } from '../proto/Proto';
import { ActivityFunctions } from './ActivityFunctions';
import { ActivityInfo } from './ActivityInfo';
import type { ActivityRow } from './activityRows';
import { showDailyDots } from './dailyDots';
import { forgetNotices } from './dueNotices';
import { choosePopUps } from './popUpChoice';

const { API } = Proto;
// Ids of activities in the table `ActivityDefine`
const PRIVILEGE_DEFINE = 17;
const SUBSCRIPTION_DEFINE = 53;
const DILIGENCE_DEFINE = 48;

/**
 * The activities that the server has announced: events and pages with tasks, rewards or offers. Other folders reach
 * them through this class. `ActivityFunctions`, its base class, lists the functions that look activities up.
 *
 * `receivedActivities.ts` and `receivedProgress.ts` receive the activities and the player's progress, and store both in
 * `m_mapAcivity`. Each change raises `ACTIVITY_UPDATE`, which redraws windows, icons and red dots.
 */
export class ActivityLogic extends ActivityFunctions {
  private static _inst: ActivityLogic | null = null;
  /** Final rankings of activities that have ended, by the id of the activity's row in the table `ActivityPlan`. */
  static readonly rankLog = new Map<number, string>();

  // Values that single activity pages store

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
}
