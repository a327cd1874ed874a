import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { askWhenDue } from '../core/askWhenDue';
import { FunctionManage } from '../core/FunctionManage';
import { GameConfig } from '../core/GameConfig';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { ActivitySdkNewLogic } from '../platform/ActivitySdkNewLogic';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { ActivityBackMVLogic } from './ActivityBackMVLogic';
import { ActivityGetBackLogic } from './ActivityGetBackLogic';
import { type ActivityInfo, STATUS_RUNNING, STATUS_WAITING } from './ActivityInfo';
import { ActivityShowType } from './ActivityShowType';
import { allActivities, getAryActByDefine, getData, getDataByPanelID } from './heldActivities';

/** Value of `showTime` for activities that are not announced before they start. */
const NOT_ANNOUNCED = -1;
/** Panels that are shown while an app store reviews the game (`iosVerify`). */
const IN_REVIEW: number[] = [ACTIVITY_TAB.ACTIVITY_GIFT, PanelManageIdx.ACTIVITY_PAY_FIRST];

/** Dialogs with pages for activities, by the column `single`. */
const DIALOGS: Partial<Record<number, PanelManageIdx>> = {
  [ActivityShowType.ACTIVITY]: PanelManageIdx.ACTIVITY,
  [ActivityShowType.WELFARE]: PanelManageIdx.WELFARE,
  [ActivityShowType.ACTIVITY7]: PanelManageIdx.ACTIVITY7,
  [ActivityShowType.ACTIVITY8]: PanelManageIdx.ACTIVITY8,
  [ActivityShowType.ACTIVITY9]: PanelManageIdx.ACTIVITY9,
};

/**
 * Whether an activity is running for this player. `includeLocked` also accepts activities that he has not unlocked, but
 * not the privilege card.
 */
export function isStart(activityId: number | string, includeLocked = false): boolean {
  const activity = getData(activityId);
  if (!activity?.temActivityPlan) return false;
  const isLocked = !isUnlocked(activity);
  if (isLocked && !includeLocked) return false;
  const { panel, status } = activity;
  // The page with missed resources is hidden if the player has missed nothing.
  const hasMissedNothing = !ActivityGetBackLogic.resourcesArr.length;
  if (panel === ACTIVITY_TAB.ACTIVITY_GETBACK && hasMissedNothing) return false;
  // The server may report the start late, so an announced activity counts as running from its start time on.
  if (status === STATUS_WAITING) return isStartDue(activity);
  const isLockedPrivilegeCard = isLocked && panel === ACTIVITY_TAB.ACTIVITY_PRIVILEGE;
  return status === STATUS_RUNNING && !isLockedPrivilegeCard;
}

/**
 * Whether the start time of an announced activity has come. Then its rows are requested, because the server may report
 * the start later.
 */
function isStartDue({ activityId, startTime }: ActivityInfo): boolean {
  if (CharData.getCurServerTime() < startTime) return false;
  const requestRows = () => sendGetActivityInfo(activityId);
  askWhenDue(Proto.API.ProtoActivity_ActivityGetActivityInfoReq, requestRows, activityId);
  return true;
}

/** Whether the activity is announced and has not started yet. */
export function isNotice(activityId: number | string): boolean {
  const activity = getData(activityId);
  const isWaiting = !!activity?.temActivityPlan && activity.status === STATUS_WAITING && !activity.isWithheld;
  if (!isWaiting || !isUnlocked(activity)) return false;
  const { startTime, showTime } = activity;
  const now = CharData.getCurServerTime();
  return showTime !== NOT_ANNOUNCED && showTime <= now && now < startTime;
}

/** Ids of the activities that a dialog or a part of the main interface shows. */
export function getActionList(type: ActivityShowType): number[] {
  const isShownNow = ({ activityId }: ActivityInfo) => isStart(activityId) || isNotice(activityId);
  return allActivities()
    .filter((activity) => isListed(activity, type) && isAllowed(activity) && isShownNow(activity))
    .map(({ activityId }) => activityId);
}

/** The dialog in which an activity has its page. */
export function getPanelIDByActID(activityId: number | string): PanelManageIdx {
  return hostOf(getData(activityId));
}

/** The dialog that contains the page with this panel id. */
export function getPanelIDByPanelID(panelId: number | string): PanelManageIdx {
  return hostOf(getDataByPanelID(panelId));
}

/** Seconds until the first activity of this type ends. */
export function getLeftTimesAct(type: number): number {
  const ends = getAryActByDefine(type)
    .map(({ endTime }) => endTime)
    .filter((end) => end > CharData.getCurServerTime());
  return ends.length ? Math.min(...ends) - CharData.getCurServerTime() : 0;
}

/** Requests the rows of an activity. */
export function sendGetActivityInfo(activityId: number): void {
  Requests.send(Proto.API.ProtoActivity_ActivityGetActivityInfoReq, { activityId }, { once: activityId });
}

function hostOf(activity: ActivityInfo | null): PanelManageIdx {
  return DIALOGS[Number(activity?.temActivityDefine?.single)] ?? PanelManageIdx.ACTIVITY;
}

/** Whether the player has unlocked an activity. */
function isUnlocked(activity: ActivityInfo): boolean {
  return FunctionManage.inst.IsOpenEx(activity.temActivityPlan.level1);
}

/** Whether an activity belongs to this place. Some activities are shown in a dialog and in the main interface. */
function isListed({ temActivityDefine: define }: ActivityInfo, type: ActivityShowType): boolean {
  if (!define) return false;
  if (type === ActivityShowType.PERCENT && define.percent > 0) return true;
  if (type === ActivityShowType.HOME && define.icon_out === 1) return true;
  return define.single === type;
}

/**
 * Whether the activity may be shown in this build, on this host page and on this distribution channel (platform that
 * offers the game).
 */
function isAllowed(activity: ActivityInfo): boolean {
  const { panel } = activity;
  if (!activity.isShow || (GameConfig.iosVerify && !IN_REVIEW.includes(panel))) return false;
  if (panel === PanelManageIdx.ACTIVITY_WEIDUAN && !SysGameConfig.ISSHOWWEIDUANACT) return false;
  if (panel === ACTIVITY_TAB.ACTIVITY_BACK_MV && !ActivityBackMVLogic.showBackMV()) return false;
  return !ActivitySdkNewLogic.checkSDKActivityIsClose(activity);
}

/** Requests the results of an activity, for example its rankings. */
export function sendGetActivityUpdateResultInfo(activityId: number): void {
  Requests.send(Proto.API.ProtoActivity_ActivityGetResultInfoReq, { activityId }, { once: activityId });
}
