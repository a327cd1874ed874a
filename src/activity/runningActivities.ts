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

const NEVER_ENDS = -1;
const IN_REVIEW: number[] = [ACTIVITY_TAB.ACTIVITY_GIFT, PanelManageIdx.ACTIVITY_PAY_FIRST];

const DIALOGS: Partial<Record<number, PanelManageIdx>> = {
  [ActivityShowType.ACTIVITY]: PanelManageIdx.ACTIVITY,
  [ActivityShowType.WELFARE]: PanelManageIdx.WELFARE,
  [ActivityShowType.ACTIVITY7]: PanelManageIdx.ACTIVITY7,
  [ActivityShowType.ACTIVITY8]: PanelManageIdx.ACTIVITY8,
  [ActivityShowType.ACTIVITY9]: PanelManageIdx.ACTIVITY9,
};

export function isStart(activityId: number | string, skipGate = false): boolean {
  const activity = getData(activityId);
  if (!activity?.temActivityPlan || (!skipGate && !isGateOpen(activity))) return false;
  if (activity.panel === ACTIVITY_TAB.ACTIVITY_GETBACK && !ActivityGetBackLogic.resourcesArr.length) return false;
  if (activity.status === STATUS_WAITING) {
    if (CharData.getCurServerTime() < activity.startTime) return false;
    askWhenDue(
      Proto.API.ProtoActivity_ActivityGetActivityInfoReq,
      () => sendGetActivityInfo(activity.activityId),
      activity.activityId,
    );
    return true;
  }
  if (activity.status !== STATUS_RUNNING) return false;
  return activity.panel !== ACTIVITY_TAB.ACTIVITY_PRIVILEGE || isGateOpen(activity);
}

/** Whether the activity is announced and has not started yet. */
export function isNotice(activityId: number | string): boolean {
  const activity = getData(activityId);
  if (!activity?.temActivityPlan || activity.status !== STATUS_WAITING || activity.isWithheld || !isGateOpen(activity))
    return false;
  const now = CharData.getCurServerTime();
  return now < activity.startTime && activity.showTime !== NEVER_ENDS && now >= activity.showTime;
}

export function getActionList(type: ActivityShowType): number[] {
  return allActivities()
    .filter(
      (activity) =>
        isListed(activity, type) &&
        isAllowed(activity) &&
        (isStart(activity.activityId) || isNotice(activity.activityId)),
    )
    .map((activity) => activity.activityId);
}

export function getPanelIDByActID(activityId: number | string): PanelManageIdx {
  return hostOf(getData(activityId));
}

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

function isGateOpen(activity: ActivityInfo): boolean {
  return FunctionManage.inst.IsOpenEx(activity.temActivityPlan.level1);
}

function isListed({ temActivityDefine: define }: ActivityInfo, type: ActivityShowType): boolean {
  if (!define) return false;
  if (type === ActivityShowType.PERCENT && define.percent > 0) return true;
  return define.single === type || (type === ActivityShowType.HOME && define.icon_out === 1);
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
