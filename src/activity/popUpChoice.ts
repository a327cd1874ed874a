import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { FunctionManage } from '../core/FunctionManage';
import { GameConfig } from '../core/GameConfig';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { ActivityGetBackLogic } from './ActivityGetBackLogic';
import { type ActivityInfo, STATUS_CLOSED } from './ActivityInfo';
import { CLAIMED, WAITING } from './ActivityItemInfo';
import { firstRows } from './activityRows';
import { ActivitySignLogic } from './ActivitySignLogic';
import { allActivities } from './heldActivities';
import { PER_DAY } from './rowRules';
import { isStart } from './runningActivities';

// Chooses the activities that open automatically after a login. The table gives each activity rules for its urgency,
// such as "2:50:gte:7" (see `urgencyOf`).

const MAX_POPUPS = 2;
/** A `mode` of the rules in `urgencyOf`. */
const ONCE_A_DAY = 2;
/** Column `type` of the recruitment wheel's rows that players can claim. */
const PRIZES_OF_WHEEL = 2;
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
