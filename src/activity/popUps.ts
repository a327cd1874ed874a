import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ComPublicData } from '../core/ComPublicData';
import { FunctionManage, isOpen } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameConfig } from '../core/GameConfig';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TimeUtil } from '../core/TimeUtil';
import type { Callback } from '../engine/Callback';
import { CharData } from '../player/CharData';
import { ActivityGetBackLogic } from './ActivityGetBackLogic';
import { type ActivityInfo, STATUS_CLOSED } from './ActivityInfo';
import { CLAIMED, WAITING } from './ActivityItemInfo';
import { ActivityParam } from './ActivityParam';
import { firstRows } from './activityRows';
import { ActivityShowType } from './ActivityShowType';
import { ActivitySignLogic } from './ActivitySignLogic';
import { allActivities, getData, getDataByPanelID } from './heldActivities';
import { PER_DAY } from './rowRules';
import { getPanelIDByActID, isStart } from './runningActivities';

// Activities that open automatically.
//
// After a login, `choosePopUps` chooses the two most urgent ones. The table contains rules for their urgency, such as
// "2:50:gte:7" (see `urgencyOf`). `preloadPopUps` loads their UI files, and `showNextPopUp` opens them one after
// another.
//
// At other moments, `isPopPanelByPanelID` opens the activity of a certain panel, once in each login.

const MAX_POPUPS = 2;
/** A `mode` of the rules in `urgencyOf`. */
const ONCE_A_DAY = 2;
/** Column `type` of the recruitment wheel's rows that players can claim. */
const PRIZES_OF_WHEEL = 2;
/** Values of the column `single` of activities that are pages in a dialog. All others have a window of their own. */
const IN_DIALOGS: number[] = [
  ActivityShowType.ACTIVITY,
  ActivityShowType.WELFARE,
  ActivityShowType.ACTIVITY7,
  ActivityShowType.ACTIVITY8,
  ActivityShowType.ACTIVITY9,
];
const COMPARISONS: Record<string, (days: number, than: number) => boolean> = {
  eq: (days, than) => days === than,
  lt: (days, than) => days < than,
  gt: (days, than) => days > than,
  lte: (days, than) => days <= than,
  gte: (days, than) => days >= than,
};

/**
 * Ids of the activities that open automatically after a login: the most urgent ones that still have something to claim.
 * An activity has no urgency if its rules don't let it open now, for example because it has already opened today.
 */
export function choosePopUps(): number[] {
  if (GameConfig.iosVerify) return [];
  const lastOpened =
    GameLocalStorage.getJSON<Record<string, number>>(SysGameConfig.GAME_STORAGE_ACTIVITY_POP_TIME) ?? {};
  return allActivities()
    .filter(mayOpenAutomatically)
    .map((activity) => ({
      activity,
      urgency: urgencyOf(activity.temActivityDefine.winSort2, lastOpened[activity.activityId]),
    }))
    .filter(({ activity, urgency }) => urgency !== null && hasSomethingLeft(activity))
    .sort((a, b) => b.urgency! - a.urgency!)
    .slice(0, MAX_POPUPS)
    .map(({ activity }) => activity.activityId);
}

/** Whether the activity has rules for `urgencyOf`, and the player has unlocked it. */
function mayOpenAutomatically({ isShow, status, temActivityPlan, temActivityDefine }: ActivityInfo): boolean {
  const hasRules = !!temActivityDefine?.winSort2;
  return isShow && hasRules && status !== STATUS_CLOSED && FunctionManage.inst.IsOpenEx(temActivityPlan.level1);
}

/**
 * Urgency from the first rule that applies, or null. Rules are "mode:urgency[:comparison:days],…". Example:
 * "2:50:gte:7" means urgency 50, once a day (`mode` 2), on servers that are at least 7 days old.
 */
export function urgencyOf(rules: string, lastOpened: number | undefined): number | null {
  const wasOpenedToday = !!lastOpened && !CharData.isDayReset(lastOpened);
  for (const rule of splitList(rules)) {
    const [mode, urgency, comparison, days] = rule.split(':');
    const isUsedUp = Number(mode) === ONCE_A_DAY && wasOpenedToday;
    if (!isUsedUp && fitsServerAge(comparison, days)) return Number(urgency);
  }
  return null;
}

/** Whether the age of the server fits a condition such as "gte", "7": at least 7 days. Without one, every age fits. */
function fitsServerAge(comparison: string, days: string | undefined): boolean {
  const compare = COMPARISONS[comparison];
  if (!compare || days === undefined) return true;
  return compare(daysSince(CharData.OpenSeverTimeStamp), Number(days));
}

const daysSince = (time: number) => TimeUtil.getTimeDiffDay(CharData.getCurServerTime(), time);

/** Whether the activity still offers the player something, today or on an earlier day. */
function hasSomethingLeft(activity: ActivityInfo): boolean {
  const unclaimedRows = [...activity.mapItem].filter(([, { status }]) => status !== CLAIMED);
  const unclaimedIds = unclaimedRows.map(([id]) => id);
  switch (activity.panel) {
    case PanelManageIdx.ACTIVITY_THREE_DAY_TARGET:
      return unclaimedIds.some((id) => dayOfTarget(id) <= currentDayOf(activity));
    case PanelManageIdx.ACTIVITY_LIMITED_TIME_SIGN:
      return canSignIn(activity);
    // The wheel's other rows are drawn by chance, not claimed.
    case PanelManageIdx.ACTIVITY_RECRUIT:
      return unclaimedIds.some((id) => Number(tableRowOf(activity, id)?.type) === PRIZES_OF_WHEEL);
    // The page with missed resources opens only once in a login.
    case ACTIVITY_TAB.ACTIVITY_GETBACK: {
      const { isFirstShow } = ActivityGetBackLogic;
      return isFirstShow && ActivityGetBackLogic.getGetBackShowRed() && isStart(activity.activityId);
    }
    case ACTIVITY_TAB.ACTIVITY_SIGN_DAY:
      return ActivitySignLogic.inst.wantsAttention;
    default:
      return unclaimedIds.length > 0;
  }
}

/** Day of a row in the three-day target, from 1. */
const dayOfTarget = (id: number): number => Math.floor(id / PER_DAY);

/** Whether the player can still sign in for today or for a missed day. Such days have the status `WAITING`. */
function canSignIn(activity: ActivityInfo): boolean {
  const today = currentDayOf(activity);
  const hasBegun = (id: number) => Number(tableRowOf(activity, id)?.day) <= today;
  return [...activity.mapItem].some(([id, { status }]) => status === WAITING && hasBegun(id));
}

const currentDayOf = ({ startTime }: ActivityInfo): number => daysSince(startTime) + 1;

const tableRowOf = (activity: ActivityInfo, id: number) => firstRows(activity).find((row) => row.id === id);

/** Loads the UI files of the chosen activities, so that they open faster later. */
export function preloadPopUps(waiting: readonly number[]): void {
  for (const id of waiting) {
    const activity = getData(id);
    const place = activity && placeOf(activity);
    if (place) popUp(place.id, place.record, { show: false });
  }
}

/** Opens the next of the chosen activities. Activities that have ended are skipped. */
export function showNextPopUp(waiting: number[]): boolean {
  const isAfterLogin = ManageBasis.SceneManage.PreviousSceneID === SceneType.LOGIN;
  if (SysGameConfig.GUIDE_ONGOING || !isAfterLogin) return false;
  for (let id = waiting.shift(); id !== undefined; id = waiting.shift()) {
    const activity = getData(id);
    if (!activity) continue;
    // The page with missed resources opens only once in a login.
    if (activity.panel === ACTIVITY_TAB.ACTIVITY_GETBACK) ActivityGetBackLogic.isFirstShow = false;
    const { id: panel, record } = placeOf(activity);
    popUp(panel, record);
    return true;
  }
  return false;
}

/**
 * Opens the activity of a panel, if that has not happened in this login and a reward is still unclaimed. With `show`
 * false, only loads its UI files, so that it opens faster later. Returns whether it did so.
 */
export function isPopPanelByPanelID(panelId: number, show = true): boolean {
  const activity = getDataByPanelID(panelId);
  if (!activity || !mayPopUp(activity)) return false;
  if (show) activity.isPopPanel = true;
  const { id, record } = placeOf(activity);
  popUp(id, record, { show });
  return true;
}

function mayPopUp({ isPopPanel: wasOpened, mapItem }: ActivityInfo): boolean {
  // All activities that open in this way are unlocked together with the rewards for a first payment.
  const isUnlocked = isOpen(FunctionManageIdx.ACTIVITY_PAY_FIRST);
  const hasUnclaimed = [...mapItem.values()].some(({ status }) => status !== CLAIMED);
  return isUnlocked && !SysGameConfig.GUIDE_ONGOING && !wasOpened && hasUnclaimed;
}

/** The panel that opens an activity, and its parameters. Pages open inside their dialog. */
function placeOf(activity: ActivityInfo): { id: PanelManageIdx; record: ComPublicData } {
  const { activityId, panel, temActivityDefine: define } = activity;
  return IN_DIALOGS.includes(define.single)
    ? { id: getPanelIDByActID(activityId), record: Object.assign(new ActivityParam(), { defaultActID: activityId }) }
    : { id: panel, record: Object.assign(new ComPublicData(), { tab: activityId }) };
}

/**
 * Opens a window. After a login, windows wait in a queue and open one after another. With `show` false, only the
 * window's UI files are loaded, so that it opens faster later.
 */
export function popUp(
  id: PanelManageIdx,
  record: ComPublicData,
  { show = true, shown = null }: { show?: boolean; shown?: Callback | null } = {},
): void {
  const { PopPanelLogic, PanelManage } = ManageBasis;
  if (!show || PopPanelLogic.m_isPreviewPanel) PopPanelLogic.pop(show, id, record, shown);
  else PanelManage.showPanel(id, record, shown);
}
