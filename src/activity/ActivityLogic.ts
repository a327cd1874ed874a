import { seenLineups } from './gettingStronger';
import { aryPopPanel } from './announcedIcons';
import { forgetReminders } from './exchangeReminders';
import { clearActionBuyItem, updateActionBuyState } from './offersLeft';
import { activities, getDataByDefineID } from './heldActivities';
import { clearDays } from './dayShops';
import { forgetMicro } from './channel/autoShowMicro';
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
 * `m_mapAcivity`. Each change raises `ACTIVITY_UPDATE`, which redraws windows, icons and red dots. At a logout,
 * `clearData` forgets everything. This class also keeps a few values for single windows.
 */
export class ActivityLogic extends ActivityFunctions {
  private static _inst: ActivityLogic | null = null;

  static get inst(): ActivityLogic {
    return (ActivityLogic._inst ??= new ActivityLogic());
  }

  /**
   * Whether the server has sent its activities since the login. Until then, an activity that is missing here may still
   * be running.
   */
  areKnown = false;
  /** Whether the timer that calls `ShowActivityOpeningPanel` every second has been started in this login. */
  ActivityOpeningTime = false;
  /** The limited offer that has an icon on the main interface. `limitedOffers.ts` chooses it. */
  m_curPercentAct: ActivityInfo | null = null;
  /** True during a login, while data still arrives: no limited offer is chosen yet. */
  PercentActDelay = false;

  // Values that windows of activities store, for as long as the player is logged in

  /** Final rankings of activities that have ended, by the id of the activity's row in the table `ActivityPlan`. */
  static readonly rankLog = new Map<number, string>();
  /** Pay discount: whether the player has claimed each of the day's four packs, by the number of the pack. */
  static readonly payDiscountIdx: Record<number, boolean> = {};
  /**
   * Activity id of the ladder (battles that are fought one after another) that the player opened last. After a battle,
   * the next stage of this ladder is offered.
   */
  static GodWillID = 0;
  /** Stages of the ladder that the window `GodWillChallenge` has shown last. */
  static GodWillTempleData: ActivityRow[] = [];
  /** Souls of heroes: number of the offer, from 1 to 3, that the player has bought last. */
  static Activity_GatherHero_BuyTimes = 0;
  /** Time shop: amount of money that a player must have paid before he can claim its boxes. */
  static readonly ACTIVITY_TIMESHOP_NEED_RMB = 6;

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
    this.ActivityOpeningTime = false;

    // The activities, and what was found out about them.
    activities.clear();
    this.areKnown = false;
    this.m_curPercentAct = null;
    clearActionBuyItem();
    clearDays();
    forgetReminders();

    // What still has to open automatically, or has opened in this login.
    this.m_aryPopActID.length = 0;
    aryPopPanel.length = 0;
    forgetNotices();
    forgetMicro();

    // What the windows of activities have stored.
    ActivityLogic.rankLog.clear();
    for (const pack of Object.keys(ActivityLogic.payDiscountIdx)) delete ActivityLogic.payDiscountIdx[Number(pack)];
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
}
