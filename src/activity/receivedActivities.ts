import { ActivityDefineType } from '../core/ActivityDefineType';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import type { Messages } from '../generated/proto/messages';
import { LoginLogic } from '../net/LoginLogic';
import { Proto, type Reply } from '../proto/Proto';
import { ActivityHeroCoupleData } from './ActivityHeroCoupleData';
import { ActivityHeroCoupleLogic } from './ActivityHeroCoupleLogic';
import { ActivityInfo, STATUS_CLOSED, STATUS_RUNNING, STATUS_WAITING } from './ActivityInfo';
import { ActivityLogic } from './ActivityLogic';
import { checkPopActPanel } from './announcedIcons';
import { isAllDone } from './closeAtEnd';
import { hideSeenDots } from './dailyDots';
import { readReminders } from './exchangeReminders';
import { activities, getData, getDataByPanelID, getDynastyActivityType } from './heldActivities';
import { updateActionBuyState } from './offersLeft';
import { sendGetActivityInfo } from './runningActivities';

const { API } = Proto;
/**
 * Ids of the activity plans (rows that say when an activity runs) that are shown even in builds without payments
 * (`NOSHOWPAYFLAG`).
 */
const FREE_PLANS = [7, 14];

/** Replaces all activities, after a login and after a reconnection. */
export function recvGetAllActivityBaseInfo(reply: Reply<'ProtoActivity_ActivityGetAllActivityInfoReq'>): void {
  const { inst } = ActivityLogic;
  activities.clear();
  inst.areKnown = true;
  readReminders();
  // Store all activities before listeners are notified, because a listener may look up other activities.
  const withRows = true;
  const notifications = reply.activitys.map((activity) => storeActivity(activity, withRows));
  for (const notify of notifications) notify?.();
  GameEventManager.event(GameEventType.ACTIVITY_INIT);
  GameEventManager.eventMsg(API.ProtoActivity_ActivityGetAllActivityInfoReq, reply);
  // The state of the hero couples event comes in a message of its own.
  if (getDataByPanelID(PanelManageIdx.ACTIVITY_HERO_COUPLE)) ActivityHeroCoupleLogic.sendGetLOLMsg();
}

/** The server announces, starts or ends an activity. */
export function recvUpdateBase({ activity: record }: Reply<'ProtoActivity_ActivityUpdateBaseReq'>): void {
  if (!record) return;
  const existing = getData(record.activityId);
  const before = existing?.status;
  updateActivityBaseInfo(record, !!record.selfInfo);
  const activity = existing ?? getData(record.activityId);
  if (activity && record.status !== before) refreshDependentData(activity, record.status);
}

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

export function updateActivityBaseInfo(record: Messages['ProtoActivity.ActivityBaseInfo'], withRows: boolean): void {
  storeActivity(record, withRows)?.();
}

/**
 * Stores an activity, or removes one that has ended. Returns the function that notifies listeners of the change, so
 * that several activities can be stored first. Returns nothing for an activity that the client ignores.
 */
function storeActivity(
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
    return () => notifyChange(activityId);
  }
  // Without its row in the table `ActivityDefine`, an activity cannot be shown.
  if (!activity.temActivityDefine) return undefined;
  activity.isShow = !hidesWhenDone(activity) || !isAllDone(activity);
  activities.set(activityId, activity);
  return () => activityStored(activity, { isNew: !existing, withRows });
}

/** Whether a new activity is left out: it has already ended, or it needs payments in a build without payments. */
function isIgnored({ status, planid }: Messages['ProtoActivity.ActivityBaseInfo']): boolean {
  const needsPayments = !FREE_PLANS.includes(planid);
  return status === STATUS_CLOSED || (SysGameConfig.NOSHOWPAYFLAG && needsPayments);
}

const hidesWhenDone = ({ temActivityPlan }: ActivityInfo): boolean => Number(temActivityPlan?.close_end) === 1;

/**
 * Called when a new or changed activity is stored: makes the main interface show it, and requests its rows if the
 * server has not sent them.
 */
function activityStored(
  activity: ActivityInfo,
  { isNew, withRows: hasRows }: { isNew: boolean; withRows: boolean },
): void {
  const { activityId } = activity;
  // The icon of an announced hero event will fly to its place in the main interface.
  checkPopActPanel(activity);
  const isDynastyContest = activity.temActivityDefine.type === getDynastyActivityType();
  if (isNew && isDynastyContest) GameEventManager.event(GameEventType.ACTIVITY_INIT_DYNASTY);
  const needsRows = activity.status === STATUS_RUNNING && !hasRows;
  if (needsRows) sendGetActivityInfo(activityId);
  // Despite its name, `removeActivity` only hides the activity, if everything in it is claimed.
  removeActivity(activityId);
  // A new activity has its daily red dot. This hides the dot if the player has already opened the activity today.
  hideSeenDots();
  notifyChange(activityId);
}

/** Makes icons, windows and red dots show the new state of an activity. */
export function notifyChange(activityId: number): void {
  GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId }]);
  updateActionBuyState(activityId);
}

/** Hides the activity when everything in it is claimed, if `close_end` is 1 in its row of the table `ActivityPlan`. */
export function removeActivity(activityId: number): void {
  const activity = getData(activityId);
  if (!activity || !hidesWhenDone(activity)) return;
  activity.isShow = !isAllDone(activity);
  if (!activity.isShow) {
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId }]);
  }
  GameEventManager.event(GameEventType.ACTIVITY_UPDATE_SUCCESS);
}
