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

type ActivityRecord = Messages['ProtoActivity.ActivityBaseInfo'];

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
  const stored = reply.activitys.map(storeActivity);
  for (const activity of stored) if (activity) announceActivity(activity, { isNew: true, needsRows: false });
  GameEventManager.event(GameEventType.ACTIVITY_INIT);
  GameEventManager.eventMsg(API.ProtoActivity_ActivityGetAllActivityInfoReq, reply);
  // The state of the hero couples event comes in a message of its own.
  if (getDataByPanelID(PanelManageIdx.ACTIVITY_HERO_COUPLE)) ActivityHeroCoupleLogic.sendGetLOLMsg();
}

/** The server announces, starts or ends an activity. */
export function recvUpdateBase({ activity: record }: Reply<'ProtoActivity_ActivityUpdateBaseReq'>): void {
  if (!record) return;
  const existing = getData(record.activityId);
  const statusBefore = existing?.status;
  updateActivityBaseInfo(record, !!record.selfInfo);
  const activity = existing ?? getData(record.activityId);
  if (!activity || record.status === statusBefore) return;

  const { temActivityDefine: define } = activity;
  // A season (contest of four servers) changes data that the server sends only at a login.
  const isSeason = define?.type === ActivityDefineType.CROSSSERVICE_COMPETING;
  if (isSeason && record.status !== STATUS_WAITING) LoginLogic.logInAgainSoon();
  // The state of the hero couples event comes in a message of its own.
  if (define?.panelid !== PanelManageIdx.ACTIVITY_HERO_COUPLE) return;
  if (record.status === STATUS_CLOSED) ActivityHeroCoupleData.inst.clearData();
  else ActivityHeroCoupleLogic.sendGetLOLMsg();
}

/**
 * Adds, updates or removes an activity, and notifies listeners. `withRows`: the record contains the player's progress
 * in all rows. Otherwise requests the rows of a running activity.
 */
export function updateActivityBaseInfo(record: ActivityRecord, withRows: boolean): void {
  const { activityId, status } = record;
  const existing = getData(activityId);
  if (existing && status === STATUS_CLOSED) {
    existing.update(record);
    activities.delete(activityId);
    notifyChange(activityId);
    return;
  }
  const activity = storeActivity(record);
  if (activity)
    announceActivity(activity, { isNew: !existing, needsRows: activity.status === STATUS_RUNNING && !withRows });
}

/** Stores a new or changed activity. Returns null if the client cannot show it. */
function storeActivity(record: ActivityRecord): ActivityInfo | null {
  const existing = getData(record.activityId);
  if (!existing && isIgnored(record)) return null;
  const activity = existing ?? new ActivityInfo();
  activity.update(record);
  // Without its row in the table `ActivityDefine`, an activity cannot be shown.
  if (!activity.temActivityDefine) return null;
  activities.set(record.activityId, activity);
  // Listeners of another activity may look at this one before `removeActivity` has checked it.
  activity.isShow = !hidesWhenDone(activity) || !isAllDone(activity);
  return activity;
}

/** Whether a new activity is left out: it has already ended, or it needs payments in a build without payments. */
function isIgnored({ status, planid }: ActivityRecord): boolean {
  const needsPayments = !FREE_PLANS.includes(planid);
  return status === STATUS_CLOSED || (SysGameConfig.NOSHOWPAYFLAG && needsPayments);
}

/** Makes the main interface and all windows show an activity that was stored. */
function announceActivity(activity: ActivityInfo, { isNew, needsRows }: { isNew: boolean; needsRows: boolean }): void {
  const { activityId } = activity;
  // The icon of an announced hero event will fly to its place in the main interface.
  checkPopActPanel(activity);
  const isDynastyContest = activity.temActivityDefine.type === getDynastyActivityType();
  if (isNew && isDynastyContest) GameEventManager.event(GameEventType.ACTIVITY_INIT_DYNASTY);
  if (needsRows) sendGetActivityInfo(activityId);
  // Despite its name, only hides the activity, and only if everything in it is claimed.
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

const hidesWhenDone = ({ temActivityPlan }: ActivityInfo): boolean => Number(temActivityPlan?.close_end) === 1;

/**
 * Hides an activity when everything in it is claimed, if `close_end` is 1 in its row of the table `ActivityPlan`.
 * Called after each change of the player's progress.
 */
export function removeActivity(activityId: number): void {
  const activity = getData(activityId);
  if (!activity || !hidesWhenDone(activity)) return;
  activity.isShow = !isAllDone(activity);
  // The survey calls only this function. Other callers raise the event once more, for each change.
  if (!activity.isShow) GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId }]);
  GameEventManager.event(GameEventType.ACTIVITY_UPDATE_SUCCESS);
}
