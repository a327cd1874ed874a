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
  isAddMapItem,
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
import * as dots from './activityDots';
import * as notices from './openingNotices';
import * as running from './runningActivities';
import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { itemName } from '../core/names';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TaskStatus } from '../core/TaskStatus';
import { timer } from '../engine/Timers';
import { ANNOUNCED_IN_OWN_WINDOW, type FunctionRow } from '../core/functionTargets';
import { isInSeenList, ANNOUNCED_LIST } from '../core/seenList';
import { LoginLogic } from '../net/LoginLogic';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { ActivityHeroCoupleData } from './ActivityHeroCoupleData';
import { ActivityHeroCoupleLogic } from './ActivityHeroCoupleLogic';
import { ActivityInfo, rewardsByRow, STATUS_CLOSED, STATUS_RUNNING, STATUS_WAITING } from './ActivityInfo';
import { CLAIMABLE } from './ActivityItemInfo';
import type { ActivityRow } from './activityRows';
import { isAllDone } from './closeAtEnd';
import type { DayGrid } from './dayGrids';
import { hideSeenDots, openActionWnd, showDailyDots } from './dailyDots';
import { contentOf, grantedReward } from './grantedRewards';
import { forgetNotices } from './dueNotices';
import { choosePopUps } from './popUpChoice';
import { isSpot } from './treasureGround';

const { API } = Proto;
/**
 * Ids of the activity plans (rows that say when an activity runs) that are shown even in builds without payments
 * (`NOSHOWPAYFLAG`).
 */
const FREE_PLANS = [7, 14];
/** Ids in the table `ActivityDefine` of the activities whose rows are reported to the analytics as tasks. */
const REPORTED_AS_TASKS = [100, 6, 57, 60, 109];
// Ids of activities in the table `ActivityDefine`
const PRIVILEGE_DEFINE = 17;
const SUBSCRIPTION_DEFINE = 53;
const DILIGENCE_DEFINE = 48;

/** A purchase that is reported to the analytics when its reply arrives. */
interface Purchase {
  ss_actId: number;
  ss_costInfo: string;
  ss_getInfo: string;
  ss_numBuy: number;
}

/**
 * The activities that the server has announced, with the player's progress: events and pages with tasks, rewards or
 * offers. A row is one task, reward or offer.
 *
 * After a login, `recvGetAllActivityBaseInfo` receives all activities. Later, `recvUpdateBase` receives activities that
 * begin, change or end, and `recvUpdateActivityItem` the player's new progress. Each change raises `ACTIVITY_UPDATE`,
 * which redraws windows, icons and red dots.
 *
 * Most queries are in files of their own; the members at the end of this class refer to them.
 */
export class ActivityLogic {
  private static _inst: ActivityLogic | null = null;
  /** Final rankings of activities that have ended, by the id of the activity's row in the table `ActivityPlan`. */
  static readonly rankLog = new Map<number, string>();
  /** Ids of new activities and game features whose icons have yet to fly to their places in the main interface. */
  static aryPopPanel: number[] = [];

  // Values that several activity pages use

  static readonly ACTIVITY_TIMESHOP_NEED_RMB = 6;
  /** Whether the player has claimed each of the day's four packs in the pay discount, by the number of the pack. */
  static readonly payDiscountIdx: Record<number, boolean> = {};
  /**
   * Activity id of the ladder (a series of battles) that the player opened last. After a battle, the next stage of this
   * ladder is offered.
   */
  static GodWillID = 0;
  static GodWillTempleData: ActivityRow[] = [];
  /** Number of the offer, from 1 to 3, that the player has bought last for the souls of a hero. */
  static Activity_GatherHero_BuyTimes = 0;
  /**
   * Whether the player has looked at the first and the second group of line-ups (recommended teams of heroes) on the
   * "getting stronger" page.
   */
  static isGettingStrongerShowRed1 = false;
  static isGettingStrongerShowRed2 = false;

  /**
   * Whether the server has sent its activities since the login. Until then, an activity that is missing here may still
   * be running.
   */
  areKnown = false;
  PercentActDelay = false;
  /**
   * Whether `ShowActivityOpeningPanel` already runs every second in this login. It shows notices that an event begins.
   */
  ActivityOpeningTime = false;
  m_aryPopActID: number[] = [];
  /** Row ids of exchange offers for which the player wants reminders. */
  m_aryExchangeFilterRecord: string[] = [];
  private areRemindersRead = false;
  /** The limited offer that the main interface shows at the moment. */
  m_curPercentAct: ActivityInfo | null = null;

  static get inst(): ActivityLogic {
    return (ActivityLogic._inst ??= new ActivityLogic());
  }

  /**
   * Starts to follow everything that can change what is on offer in an activity. The main interface shows only limited
   * offers of which something is left.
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
    ActivityLogic.aryPopPanel = [];
    ActivityLogic.rankLog.clear();
    this.areKnown = false;
    this.m_aryPopActID = [];
    this.m_curPercentAct = null;
    this.ActivityOpeningTime = false;
    this.m_aryExchangeFilterRecord = [];
    this.areRemindersRead = false;
    clearActionBuyItem();
    clearDays();
    for (const step of Object.keys(ActivityLogic.payDiscountIdx)) delete ActivityLogic.payDiscountIdx[Number(step)];
    ActivityLogic.GodWillID = 0;
    ActivityLogic.GodWillTempleData = [];
    ActivityLogic.Activity_GatherHero_BuyTimes = 0;
    ActivityLogic.isGettingStrongerShowRed1 = false;
    ActivityLogic.isGettingStrongerShowRed2 = false;
  }

  /**
   * Called when a new day begins: shows the daily red dots again, and recalculates which activities still have offers.
   */
  private eventDayReset(): void {
    showDailyDots();
    clearActionBuyItem();
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  }

  /** Reads the reminders once the player's id is known, because the id is a part of their storage key. */
  private readReminders(): void {
    if (this.areRemindersRead) return;
    this.areRemindersRead = true;
    this.m_aryExchangeFilterRecord = splitList(
      GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_ACTIVITY_EXCHANGE_FILTER),
      ':',
    );
  }

  // Requesting and storing activities

  static sendGetAllActivityBaseInfo(): void {
    Requests.send(API.ProtoActivity_ActivityGetAllActivityInfoReq);
  }

  /** Replaces all activities, after a login and after a reconnection. */
  static recvGetAllActivityBaseInfo(reply: Reply<'ProtoActivity_ActivityGetAllActivityInfoReq'>): void {
    const { inst } = ActivityLogic;
    activities.clear();
    inst.areKnown = true;
    inst.readReminders();
    // Store all activities before listeners are notified, because a listener may look up other activities.
    const notifications = reply.activitys.map((activity) => ActivityLogic.storeActivity(activity, true));
    for (const notify of notifications) notify?.();
    GameEventManager.event(GameEventType.ACTIVITY_INIT);
    GameEventManager.eventMsg(API.ProtoActivity_ActivityGetAllActivityInfoReq, reply);
    // The state of the hero couples event comes in a message of its own.
    if (getDataByPanelID(PanelManageIdx.ACTIVITY_HERO_COUPLE)) ActivityHeroCoupleLogic.sendGetLOLMsg();
  }

  /** The server announces, starts or ends an activity. */
  static recvUpdateBase({ activity: record }: Reply<'ProtoActivity_ActivityUpdateBaseReq'>): void {
    if (!record) return;
    const existing = getData(record.activityId);
    const before = existing?.status;
    ActivityLogic.updateActivityBaseInfo(record, !!record.selfInfo);
    const activity = existing ?? getData(record.activityId);
    if (activity && record.status !== before) refreshDependentData(activity, record.status);
  }

  static updateActivityBaseInfo(record: Messages['ProtoActivity.ActivityBaseInfo'], withRows: boolean): void {
    ActivityLogic.storeActivity(record, withRows)?.();
  }

  /**
   * Stores an activity, or removes one that has ended. Returns the function that notifies listeners of the change, so
   * that several activities can be stored first. Returns nothing for an activity that the client ignores.
   */
  private static storeActivity(
    record: Messages['ProtoActivity.ActivityBaseInfo'],
    withRows: boolean,
  ): (() => void) | undefined {
    const { activityId } = record;
    const existing = getData(activityId);
    if (!existing && isIgnored(record)) return undefined;
    const activity = existing ?? new ActivityInfo();
    activity.update(record, withRows);
    if (record.status === STATUS_CLOSED) {
      activities.delete(activityId);
      return () => ActivityLogic.notifyChange(activityId);
    }
    // Without its row in the table `ActivityDefine`, an activity cannot be shown.
    if (!activity.temActivityDefine) return undefined;
    activity.isShow = !hidesWhenDone(activity) || !isAllDone(activity);
    activities.set(activityId, activity);
    return () => ActivityLogic.activityStored(activity, { isNew: !existing, withRows });
  }

  /** Shows a new or changed activity in the main interface, and requests its rows if the server has not sent them. */
  private static activityStored(
    activity: ActivityInfo,
    { isNew, withRows: hasRows }: { isNew: boolean; withRows: boolean },
  ): void {
    const { activityId } = activity;
    // Announces a hero event by an icon that flies to its place.
    ActivityLogic.checkPopActPanel(activity);
    const isDynastyContest = activity.temActivityDefine.type === getDynastyActivityType();
    if (isNew && isDynastyContest) GameEventManager.event(GameEventType.ACTIVITY_INIT_DYNASTY);
    const needsRows = activity.status === STATUS_RUNNING && !hasRows;
    if (needsRows) running.sendGetActivityInfo(activityId);
    // Hides the activity if everything in it is claimed.
    ActivityLogic.removeActivity(activityId);
    hideSeenDots();
    ActivityLogic.notifyChange(activityId);
  }

  /** Makes icons, windows and red dots show the new state of an activity. */
  private static notifyChange(activityId: number): void {
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId }]);
    updateActionBuyState(activityId);
  }

  /** Receives the player's progress in all rows of an activity. */
  static recvGetActivityInfo(reply: Reply<'ProtoActivity_ActivityGetActivityInfoReq'>): void {
    const activity = getData(reply.activityId);
    if (!activity) return;
    activity.storeRows(reply);
    ActivityLogic.removeActivity(reply.activityId);
    ActivityLogic.notifyChange(reply.activityId);
  }

  /**
   * Receives the player's new progress in an activity, and shows the rewards that he has just claimed. When the push
   * arrives, the activity may have ended.
   */
  static recvUpdateActivityItem(push: Reply<'ProtoActivity_ActivityUpdateItemReq'>): void {
    const { activityId, awardIds: claimedRows } = push;
    const activity = getData(activityId);
    if (activity) ActivityLogic.storeProgress(activity, push);
    if (claimedRows) ActivityLogic.showReward(activityId, claimedRows, rewardsByRow(push.tempStr.rewards));
    if (activity) ActivityLogic.removeActivity(activityId);
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId }]);
    if (activity) updateActionBuyState(activityId);
  }

  /** Stores the rows, counters, records and texts that have changed. */
  private static storeProgress(activity: ActivityInfo, push: Reply<'ProtoActivity_ActivityUpdateItemReq'>): void {
    for (const [id, progress] of Object.entries(push.detailInfos)) {
      ActivityLogic.reportIfReached(activity, Number(id), progress.status);
      activity.storeRow(Number(id), progress);
    }
    for (const id of push.delIds) activity.mapItem.delete(id);
    Object.assign(activity.mapOtherInfo, push.otherInfo);
    activity.addRecords(push.selfRecord);
    activity.storeTexts(push.tempStr);
  }

  /** Reports to the analytics that the player has reached the goal of a row, in activities that count as tasks. */
  private static reportIfReached({ mapItem, temActivityDefine: define }: ActivityInfo, row: number, status: number) {
    const existing = mapItem.get(row);
    const isReachedNow = existing && status === CLAIMABLE && existing.status !== CLAIMABLE;
    if (isReachedNow && REPORTED_AS_TASKS.includes(define?.id))
      ManageBasis.DataStatistics.TaskUpload(define.name, String(row), TaskStatus.COMPLETED);
  }

  /**
   * Shows the rewards of rows that were just claimed, unless an open window shows them itself. If the activity has
   * already ended, its rows are gone and `rewards` holds their rewards by row id.
   */
  static showReward(activityId: number, rowIds: string, rewards: ReadonlyMap<number, string> = new Map()): void {
    const activity = getData(activityId);
    const ids = splitList(rowIds).map(Number);
    const isTreasureHunt = activity?.panel === ACTIVITY_TAB.ACTIVITY_TREASURE_EXPLORATION;
    if (isTreasureHunt && isSpot(ids[0])) return ActivityLogic.showTreasure(activity, ids[0]);
    const rewardOf = (id: number) => (activity ? grantedReward(activity, id) : rewards.get(id));
    showRewards(ids.map(rewardOf).filter(Boolean).join(','));
  }

  /** Shows what the player has dug up at a spot. If the page of the treasure hunt is open, the page shows it itself. */
  private static showTreasure(hunt: ActivityInfo, mapId: number): void {
    const isShownByPage = GameEventManager.event(GameEventType.ACTIVITY_TREASURE_UPDATE, [{ mapId }]);
    const prizeRow = Number(hunt.mapItem.get(mapId)?.proc);
    if (!isShownByPage) showRewards(grantedReward(hunt, prizeRow));
  }

  /**
   * Hides the activity when everything in it is claimed, if `close_end` is 1 in its row of the table `ActivityPlan`.
   */
  static removeActivity(activityId: number): void {
    const activity = getData(activityId);
    if (!activity || !hidesWhenDone(activity)) return;
    activity.isShow = !isAllDone(activity);
    if (!activity.isShow) {
      GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId }]);
    }
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE_SUCCESS);
  }

  // Claiming rewards

  /**
   * Claims or buys a row. `reward` and `cost` are those of a single purchase. Some purchases are reported to the
   * analytics when the reply arrives.
   */
  static sendGetReward(activityId: number, awardId: number, reward = '', cost = '', count = 1): void {
    const activity = getData(activityId);
    activity?.rememberClaim(awardId, reward, count);
    const isReported =
      activity?.panel === PanelManageIdx.ACTIVITY_THREE_DAY_TARGET ||
      Number(activity?.temActivityDefine?.type) === ActivityDefineType.HERORECUIT;
    const purchase: Purchase | undefined = isReported
      ? { ss_actId: activityId, ss_costInfo: cost, ss_getInfo: reward, ss_numBuy: count }
      : undefined;
    Requests.send(
      API.ProtoActivity_ActivityGetActivityRewardReq,
      { activityId, awardId },
      { once: `${activityId}:${awardId}`, context: purchase },
    );
  }

  /** Reports a purchase to the analytics. The reward itself arrives with the activity's new progress. */
  static recvGetReward(reply: Reply<'ProtoActivity_ActivityGetActivityRewardReq'>): void {
    GameEventManager.eventMsg(API.ProtoActivity_ActivityGetActivityRewardReq, reply);
    // `sendGetReward` has stored this with its request, if the purchase must be reported.
    const purchase = Requests.answered as Purchase | undefined;
    const activity = purchase?.ss_costInfo ? getData(purchase.ss_actId) : null;
    if (!purchase || !activity) return;
    ManageBasis.DataStatistics.ShopUpload(
      activity.temActivityPlan.name,
      `plan: ${activity.planId}`,
      reportedItems(purchase.ss_costInfo, purchase.ss_numBuy),
      reportedItems(purchase.ss_getInfo, purchase.ss_numBuy),
    );
  }

  /** `awardId` is ten times the row id, plus 1 for the second reward of the row. 0 claims everything. */
  static sendGetLateLogReward(activityId: number, awardId: number): void {
    Requests.send(
      API.ProtoActivity_ActivityLateLoginRewardReq,
      { activityId, awardId },
      { once: `${activityId}:${awardId}` },
    );
  }

  static sendExchangeReq(activityId: number, id: number, num = 1): void {
    const activity = getData(activityId);
    activity?.rememberClaim(id, contentOf(activity, id), num);
    Requests.send(API.ProtoActivity_ActivityExchangeReq, { activityId, id, num }, { once: `${activityId}:${id}` });
  }

  /** Whether the player wants a reminder when he can pay for this exchange offer. */
  isExchangeRecord(rowId: number | string): boolean {
    return this.m_aryExchangeFilterRecord.includes(String(rowId));
  }

  /** Switches the reminder for an exchange offer on or off. */
  setExchangeRecord(rowId: number | string, isReminded: boolean): void {
    const others = this.m_aryExchangeFilterRecord.filter((id) => id !== String(rowId));
    this.m_aryExchangeFilterRecord = isReminded ? [...others, String(rowId)] : others;
    // Save at once: after a lost connection the reminders are read from the storage again.
    GameLocalStorage.setItem(
      SysGameConfig.GAME_STORAGE_ACTIVITY_EXCHANGE_FILTER,
      this.m_aryExchangeFilterRecord.join(':'),
    );
  }

  // Requests of recruitment events and mini-games

  /** Draws `num` prizes of a recruitment event. */
  static sendRecruit(activityId: number, num: number): void {
    Requests.send(API.ProtoActivity_ActivityRecruitReq, { activityId, num }, { once: activityId, freeAtFirst: true });
  }

  /** Shows the prizes that the player has drawn. `recruitIds` are their rows. */
  static recvRecruit({ activityId, recruitIds }: Reply<'ProtoActivity_ActivityRecruitReq'>): void {
    const activity = getData(activityId);
    if (!activity) return;
    activity.addRecords(recruitIds);
    const strIdx = recruitIds.join(',');
    const isShownByWindow = GameEventManager.event(GameEventType.ACTIVITY_RECRUIT, [{ activityId, strIdx }]);
    if (!isShownByWindow) ActivityLogic.showReward(activityId, strIdx);
    ActivityLogic.notifyChange(activityId);
  }

  // Rankings and results

  static sendGetActivityUpdateResultInfo(activityId: number): void {
    Requests.send(API.ProtoActivity_ActivityGetResultInfoReq, { activityId }, { once: activityId });
  }

  static recvResultInfo({ activityId, resultInfo }: Reply<'ProtoActivity_ActivityGetResultInfoReq'>): void {
    getData(activityId)?.resultInfo.update(resultInfo);
    GameEventManager.event(GameEventType.ACTIVITY_RESULTINFO_UPDATE, [{ activityId }]);
  }

  // Icons of announced activities

  /**
   * Queues the icon of an announced hero event. The icon flies to its place in the main interface once for each player.
   */
  static checkPopActPanel({ activityId, status, temActivityDefine: define }: ActivityInfo): void {
    const isHeroEvent = define.openew === 1 && define.type === ActivityDefineType.GOD_HERO;
    if (isHeroEvent && status === STATUS_WAITING) ActivityLogic.queueIcon(activityId);
  }

  private static queueIcon(id: number): void {
    const hasFlown = isInSeenList(ANNOUNCED_LIST, id);
    if (!hasFlown && !ActivityLogic.aryPopPanel.includes(id)) ActivityLogic.aryPopPanel.push(id);
  }

  // Windows that open automatically

  /** Chooses the activities that open automatically after a login. */
  getPopActID(): void {
    if (!this.m_aryPopActID.length) this.m_aryPopActID = choosePopUps();
  }

  /** Opens the next of the chosen activities. Returns false if none is left. */
  isPopPanel(): boolean {
    return showNextPopUp(this.m_aryPopActID);
  }

  getPreloadingResources(): void {
    preloadPopUps(this.m_aryPopActID);
  }

  /**
   * Shows the notice of an event that has begun or will begin soon, if one is due. Called every second after the
   * automatic windows of a login are closed.
   */
  ShowActivityOpeningPanel(_show = true, force = false): boolean {
    if (!force) getIsAutoShowMicro();
    return notices.ShowActivityOpeningPanel(force);
  }

  readonly HideAllActivityNotice = notices.HideAllActivityNotice;

  /**
   * Queues the icons of locked game features. Each icon flies to its place in the main interface when its feature
   * opens.
   */
  addPopActPanelFunicon(functions: readonly FunctionRow[]): void {
    for (const { id, window } of functions)
      if (window === ANNOUNCED_IN_OWN_WINDOW && !FunctionManage.inst.IsOpen(id)) ActivityLogic.queueIcon(id);
  }

  // Functions of other files that folders reach through this class

  readonly m_mapAcivity = activities;
  readonly getData = getData;
  readonly getDataByPanelID = getDataByPanelID;
  readonly getDataByDefineID = getDataByDefineID;
  readonly getDataByDefineType = getDataByDefineType;
  readonly getDataByPlanID = getDataByPlanID;

  readonly getDynastyActivityType = getDynastyActivityType;
  readonly isAddMapItem = isAddMapItem;

  readonly isStart = running.isStart;
  readonly isNotice = running.isNotice;
  readonly getActionList = running.getActionList;
  readonly getPanelIDByActID = running.getPanelIDByActID;
  static readonly checkCanSDKSign = (activityId: number): boolean => running.isStart(activityId);

  readonly openActionWnd = openActionWnd;
  static readonly isShowRedDot = dots.isShowRedDot;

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

/** The items of a reward or a price ("type:id:count,…") for `times` purchases, as the analytics expect them. */
function reportedItems(text: string, times: number) {
  return splitList(text).map((entry) => {
    const [type, id, num] = entry.split(':').map(Number);
    return { type, id, num: num * times, name: itemName(id), after_num: CharData.getResValue(id) };
  });
}

/** Whether a new activity is left out: it has already ended, or it needs payments in a build without payments. */
function isIgnored({ status, planid }: Messages['ProtoActivity.ActivityBaseInfo']): boolean {
  const needsPayments = !FREE_PLANS.includes(planid);
  return status === STATUS_CLOSED || (SysGameConfig.NOSHOWPAYFLAG && needsPayments);
}

const hidesWhenDone = ({ temActivityPlan }: ActivityInfo): boolean => Number(temActivityPlan?.close_end) === 1;

/**
 * Logs in again when a season (contest of four servers) begins or ends, and updates the data of the hero couples event
 * when that event begins or ends.
 */
function refreshDependentData({ temActivityDefine: define }: ActivityInfo, status: number): void {
  if (define?.type === ActivityDefineType.CROSSSERVICE_COMPETING && status !== STATUS_WAITING)
    LoginLogic.logInAgainSoon();
  if (define?.panelid !== PanelManageIdx.ACTIVITY_HERO_COUPLE) return;
  if (status === STATUS_CLOSED) ActivityHeroCoupleData.inst.clearData();
  else ActivityHeroCoupleLogic.sendGetLOLMsg();
}
