/*
 * Narrows the held activities to those that the player can see now, and picks the dialog that
 * hosts each. `getActionList` runs the listing and permission tests first, then `isStart`, and
 * `isNotice` only for what has not started. Both time tests use server time. `isStart` can also
 * pass `askForRows` to `askWhenDue`, so building a list is not a pure read.
 */
import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { askWhenDue } from '../core/askWhenDue';
import { FunctionManage } from '../core/FunctionManage';
import { GameConfig } from '../core/GameConfig';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { ActivitySdkNewLogic } from '../platform/ActivitySdkNewLogic';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { ActivityBackMVLogic } from './ActivityBackMVLogic';
import { ActivityGetBackLogic } from './ActivityGetBackLogic';
import { ActivityHeld } from './ActivityHeld';
import { type ActivityInfo, STATUS_RUNNING, STATUS_WAITING } from './ActivityInfo';
import { ActivityShowType } from './ActivityShowType';

/**
 * Compared with `showTime`, where -1 means no notice. Without that test, -1 would count as long
 * past and the notice would show right up to the start.
 */
const NEVER_ENDS = -1;
const IN_REVIEW: number[] = [ACTIVITY_TAB.ACTIVITY_GIFT, PanelManageIdx.ACTIVITY_PAY_FIRST];
const DIALOGS: Partial<Record<number, PanelManageIdx>> = {
  [ActivityShowType.ACTIVITY]: PanelManageIdx.ACTIVITY,
  [ActivityShowType.WELFARE]: PanelManageIdx.WELFARE,
  [ActivityShowType.ACTIVITY7]: PanelManageIdx.ACTIVITY7,
  [ActivityShowType.ACTIVITY8]: PanelManageIdx.ACTIVITY8,
  [ActivityShowType.ACTIVITY9]: PanelManageIdx.ACTIVITY9,
};

/** Which activities there are for the player now, and where they show. */
export class ActivityGates extends ActivityHeld {
  /** The store that static questions are about. */
  static current: ActivityGates = new ActivityGates();

  constructor() {
    super();
    // The newest instance takes over, so constructing a subclass replaces the plain object from
    // the static initializer.
    ActivityGates.current = this;
  }

  /** Fetches the rows of an activity whose start has passed. */
  protected askForRows(_activityId: number): void {}

  getActionList(type: ActivityShowType): number[] {
    return this.all
      .filter(
        (activity) =>
          isListed(activity, type) &&
          isAllowed(activity) &&
          (this.isStart(activity.activityId) || this.isNotice(activity.activityId)),
      )
      .map((activity) => activity.activityId);
  }

  isStart(activityId: number | string, skipGate = false): boolean {
    const activity = this.getData(activityId);
    if (!activity?.temActivityPlan || (!skipGate && !isGateOpen(activity))) return false;
    if (activity.panel === ACTIVITY_TAB.ACTIVITY_GETBACK && !ActivityGetBackLogic.resourcesArr.length) return false;
    if (activity.status === STATUS_WAITING) {
      if (CharData.getCurServerTime() < activity.startTime) return false;
      // The start has passed while the held status still says waiting, so the activity already
      // counts as started and its rows are asked for.
      askWhenDue(
        Proto.API.ProtoActivity_ActivityGetActivityInfoReq,
        () => this.askForRows(activity.activityId),
        activity.activityId,
      );
      return true;
    }
    if (activity.status !== STATUS_RUNNING) return false;
    // Matters only with `skipGate`: a running ACTIVITY_PRIVILEGE still needs its gate open, other
    // panels pass.
    return activity.panel !== ACTIVITY_TAB.ACTIVITY_PRIVILEGE || isGateOpen(activity);
  }

  /** Announced, and not started yet. */
  isNotice(activityId: number | string): boolean {
    const activity = this.getData(activityId);
    if (
      !activity?.temActivityPlan ||
      activity.status !== STATUS_WAITING ||
      activity.isWithheld ||
      !isGateOpen(activity)
    )
      return false;
    const now = CharData.getCurServerTime();
    // With `showTime` 400 and `startTime` 1000, the notice lasts from 400 to 999, and at 1000
    // `isStart` takes over.
    return now < activity.startTime && activity.showTime !== NEVER_ENDS && now >= activity.showTime;
  }

  getPanelIDByActID(activityId: number | string): PanelManageIdx {
    return hostOf(this.getData(activityId));
  }

  getPanelIDByPanelID(panelId: number | string): PanelManageIdx {
    return hostOf(this.getDataByPanelID(panelId));
  }
}

function hostOf(activity: ActivityInfo | null): PanelManageIdx {
  // An unknown activity or a missing define gives NaN, which matches no key, so ACTIVITY is the
  // fallback.
  return DIALOGS[Number(activity?.temActivityDefine?.single)] ?? PanelManageIdx.ACTIVITY;
}

function isGateOpen(activity: ActivityInfo): boolean {
  // Reads the plan unchecked, so callers must first make sure that `temActivityPlan` is set.
  return FunctionManage.inst.IsOpenEx(activity.temActivityPlan.level1);
}

function isListed({ temActivityDefine: define }: ActivityInfo, type: ActivityShowType): boolean {
  if (!define) return false;
  if (type === ActivityShowType.PERCENT && Number(define.percent) > 0) return true;
  // An activity can be in several lists: `single` WELFARE with `icon_out` 1 puts it under both
  // WELFARE and HOME.
  return Number(define.single) === type || (type === ActivityShowType.HOME && Number(define.icon_out) === 1);
}

/** Whether this build, the page around the game and the channel let it show. */
function isAllowed(activity: ActivityInfo): boolean {
  // Only `getActionList` applies these tests, so `isStart` can be true for an activity that no
  // list shows.
  const { panel } = activity;
  if (!activity.isShow || (GameConfig.iosVerify && !IN_REVIEW.includes(panel))) return false;
  if (panel === PanelManageIdx.ACTIVITY_WEIDUAN && !SysGameConfig.ISSHOWWEIDUANACT) return false;
  if (panel === ACTIVITY_TAB.ACTIVITY_BACK_MV && !ActivityBackMVLogic.showBackMV()) return false;
  return !ActivitySdkNewLogic.checkSDKActivityIsClose(activity as never);
}
