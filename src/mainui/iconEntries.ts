import type { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { ActivityShowType } from '../activity/ActivityShowType';
import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { EquipmentPlatformType } from '../core/EquipmentPlatformType';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TAVO_PLATFORMS } from '../core/PlatformType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { HOUR } from '../core/day';
import { DynastyLogic } from '../court/DynastyLogic';
import { KingMissionLogic } from '../events/KingMissionLogic';
import { NpcCounterattackLogic } from '../events/NpcCounterattackLogic';
import { CustomerServiceLogic } from '../platform/CustomerServiceLogic';
import { CharData } from '../player/CharData';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { FourServerWarLogic } from '../pvp/FourServerWarLogic';
import { TriggerGiftLogic } from '../shop/TriggerGiftLogic';
import { TriggerShopLogic } from '../shop/TriggerShopLogic';
import { ANNOUNCED_IN_OWN_WINDOW, type FunctionRow, functionRows } from '../core/functionTargets';
import { getActivityTime } from './getActivityTime';
import { isShowRedDot, nameOfFunction } from './hudNames';

const D = ActivityDefineType;
const SORT_FIRST = -1;
const BRELIN_ACTIVITY = 148;
const MERGED_FUNCTIONS: Record<number, F> = { [D.ACTIVITY_TPCW]: F.ACTIVITY_TPCW, [D.ACTIVITY_YXLZ]: F.ACTIVITY_YXLZ };
/** Pages of challenges. Their icon disappears when all challenges are won. */
const CHALLENGE_PANELS: number[] = [PanelManageIdx.ACTIVITY_GOD_WILL_CHALLENGE, PanelManageIdx.ACTIVITY_TIMELIMIT_ACT];
const SHOW_TYPES: Partial<Record<F, ActivityShowType>> = {
  [F.ACTIVITY]: ActivityShowType.ACTIVITY,
  [F.WELFARE]: ActivityShowType.WELFARE,
  [F.ACTIVITY7]: ActivityShowType.ACTIVITY7,
  [F.ACTIVITY8]: ActivityShowType.ACTIVITY8,
  [F.ACTIVITY9]: ActivityShowType.ACTIVITY9,
};

/**
 * Whether the folder contains timed events. Their icons move out of the folder in the last hour before the event begins
 * or ends.
 */
const isTimedFolder = (list: number) => list === 104 || list === 105;

/**
 * An icon of the main interface. It opens a game feature, an activity, a folder with several icons, or the last dynasty
 * contest.
 */
export interface Entry {
  name: string;
  title: string;
  icon: string;
  list: number;
  sortIdx: number;
  nTab: number;
  row?: FunctionRow;
  activity?: ActivityInfo;
  define?: ActivityInfo['temActivityDefine'];
  PercentAct?: boolean;
  members?: Entry[];
}

/** Whether the game feature has no icon at the moment, because it has nothing to show. */
export function isContinueFun(id: number): boolean {
  const listed = SHOW_TYPES[id as F];
  if (listed !== undefined) return !ActivityLogic.inst.getActionList(listed).length;
  switch (id as F) {
    case F.TEMPLE_DRUM:
      return CharData.m_DrumLv > 0;
    case F.TRIGGERGIFT:
      return !TriggerGiftLogic.inst.m_aryItem.length;
    case F.INSTANCE_XB_SHOP:
      return TriggerShopLogic.inst.getIsOpenTimesShop();
    case F.NPC_COUNTER_ATTACK:
      return !NpcCounterattackLogic.inst.isStart();
    case F.ACTIVITY_RECRUIT_GIFT:
      return !ActivityLogic.inst.isOpenLimitedTimeGift();
    case F.DYNASTY_HEGMONY2:
      return !FourServerWarLogic.inst.isOpen();
    case F.WELL_COMMENT_GIFT:
      return (
        GameLocalStorage.getItem('ComWellCommentShow') !== 'true' || CharData.checkComRwdSign('guideUserRatings', 0)
      );
    case F.KING_MISSION:
      return !KingMissionLogic.isOn();
    case F.CUSTOMER_SERVICE:
      return !CustomerServiceLogic.isShow();
    default:
      return false;
  }
}

/**
 * All icons for the upper right corner. New game features and activities get their icon only after they were presented;
 * `flying` is the id of the one whose icon is flying there now.
 */
export function collectEntries(buttons: readonly FunctionRow[], flying: number): Entry[] {
  const logic = ActivityLogic.inst;
  const entries: Entry[] = [];
  // `place` has the form "list:order:tab".
  const collect = (entry: Entry, place: string) => {
    const [list, sortIdx, tab] = place.split(':').map(Number);
    if (sortIdx !== undefined) entries.push({ ...entry, list, sortIdx, nTab: tab > 0 ? tab : 0 });
  };
  const isAnnounced = (id: number) => ActivityLogic.aryPopPanel.includes(id) && id !== flying;
  const functions = buttons.filter((row) => !isMerged(row));
  const activities = logic
    .getActionList(ActivityShowType.HOME)
    .map((id) => (isAnnounced(id) ? null : logic.getData(id)))
    .filter((activity) => !!activity && !isOwnedPrivilege(activity)) as ActivityInfo[];
  for (const activity of activities.filter(hasIcon)) {
    const { type, panelid, iconsort_left } = activity.temActivityDefine;
    const merged = MERGED_FUNCTIONS[type];
    if (merged && logic.getCountByDefineType(type) > 1) {
      const row = functionRows().find((one) => one.id === merged);
      if (row && !functions.includes(row)) functions.push(row);
    } else if (!CHALLENGE_PANELS.includes(panelid) || !ActivityLogic.isAllChalengeByGodWill(activity)) {
      collect(activityEntry(activity), iconsort_left);
    }
  }
  const isDynastyListed = activities.some(({ temActivityDefine }) => temActivityDefine.type === D.DYNASTY);
  const dynasty = isDynastyListed || !FunctionManage.inst.IsOpen(F.DYNASTY_HEGMONY) ? null : dynastyContest();
  if (dynasty) collect(dynasty, dynasty.define!.iconsort_left);
  for (const row of functions)
    if (isFunctionShown(row) && !(row.window === ANNOUNCED_IN_OWN_WINDOW && isAnnounced(row.id)))
      collect(functionEntry(row), row.sort);
  return entries;
}

/** Whether the activity offers the privilege card and the player has it already. */
function isOwnedPrivilege({ temActivityDefine }: ActivityInfo): boolean {
  return temActivityDefine.panelid === ACTIVITY_TAB.ACTIVITY_PRIVILEGE && !!ActivityPrivilegeLogic.inst.m_data.open;
}

function hasIcon({ status, temActivityDefine: define, temActivityPlan: plan }: ActivityInfo): boolean {
  if (define.type === D.GOD_HERO && status !== 0) return false;
  if (define.id === BRELIN_ACTIVITY && !CharData.BrelinKXShow) return false;
  return define.icon_out === 1 && FunctionManage.inst.IsOpenEx(plan.level1) && !(Number(define.admission) > 1);
}

/** Entry for the last dynasty contest. Its result can be viewed until the next contest is announced. */
function dynastyContest(): Entry | null {
  const { aryLastGroup } = DynastyLogic.inst.m_data ?? {};
  if (!aryLastGroup?.length || CrossServerLogic.inst.isCrossService()) return null;
  const define = TemplateReader.getTemplateByTextField(TemplateReader.ACTIVITY_DEFINE, 'type', D.DYNASTY)[0];
  return define ? { ...emptyEntry(), name: define.name, title: define.name, icon: define.icon, define } : null;
}

function isFunctionShown({ id }: FunctionRow): boolean {
  if (!FunctionManage.inst.IsOpen(id) || isContinueFun(id)) return false;
  if (id !== F.FOLLOW_QUILLO_GET_GIFTS) return true;
  const { FollowGifts, BindPhoneRewards } = CharData;
  return (
    !(FollowGifts && BindPhoneRewards) &&
    SysGameConfig.EquipmentPlatform !== EquipmentPlatformType.PC &&
    TAVO_PLATFORMS.includes(ManageBasis.SdkProcess.platform)
  );
}

/** Whether the icon combines several activities of one kind. */
export const isMerged = ({ id }: FunctionRow): boolean => Object.values(MERGED_FUNCTIONS).includes(id);

export const compareEntries = (a: Entry, b: Entry) =>
  Number(b.sortIdx === SORT_FIRST) - Number(a.sortIdx === SORT_FIRST) || b.sortIdx - a.sortIdx;

export const emptyEntry = (): Entry => ({ name: '', title: '', icon: '', list: 0, sortIdx: 0, nTab: 0 });

function functionEntry(row: FunctionRow): Entry {
  const name = nameOfFunction(row.id) ?? '';
  return {
    ...emptyEntry(),
    row,
    name,
    title: name === 'KingMission' ? KingMissionLogic.getCurPlanName() : row.name,
    icon: row.icon,
  };
}

export function activityEntry(activity: ActivityInfo): Entry {
  const define = activity.temActivityDefine;
  const name = titleOfActivity(activity);
  return { ...emptyEntry(), activity, define, name, title: name, icon: define.icon };
}

/**
 * Title of an activity. Challenges use the name in the row of their plan. `name2` is for players who pay in colour
 * gold.
 */
function titleOfActivity({ temActivityDefine: define, temActivityPlan: plan }: ActivityInfo): string {
  if (CHALLENGE_PANELS.includes(define.panelid)) return plan.name;
  return CharData.isColorGoldSwitch() && define.name2 ? define.name2 : define.name;
}

export function nameOfActivity(activity: ActivityInfo): string {
  const define = activity.temActivityDefine;
  if (define.icon_out === 1) return titleOfActivity(activity);
  return define.single === ActivityShowType.ACTIVITY
    ? 'activity'
    : define.single === ActivityShowType.WELFARE
      ? 'welfare'
      : '';
}

export function idOf(entry: Entry): number {
  return entry.row?.id ?? entry.activity?.activityId ?? 0;
}

/** Whether the icon combines activities of which the player has not seen all. */
export function hasNewMember({ row }: Entry): boolean {
  const type = Object.keys(MERGED_FUNCTIONS).find((one) => MERGED_FUNCTIONS[Number(one)] === row?.id);
  return !!type && ActivityLogic.inst.getActAniByDefineId(Number(type));
}

export function hasDot(entry: Entry): boolean {
  if (entry.members) return entry.members.some(hasDot);
  if (entry.row) return isShowRedDot(entry.name);
  return !!entry.activity && ActivityLogic.isShowRedDot(entry.activity.activityId);
}

/** Whether a timed event begins or ends within an hour. Its icon is then shown outside its folder. */
export function isDue(entry: Entry): boolean {
  const seconds = isTimedFolder(entry.list) ? secondsLeft(entry) : 0;
  return seconds > 0 && seconds < HOUR;
}

export function secondsLeft(entry: Entry): number {
  const now = TimeUtil.curStimeStamp;
  switch ((entry.row?.id ?? 0) as F | 0) {
    case 0:
      return !entry.activity || Number(entry.define?.type) === D.GOD_HERO ? 0 : getActivityTime(entry.activity);
    case F.TRIGGERGIFT:
      return TriggerGiftLogic.inst.getLeftTimesShortest();
    case F.INSTANCE_XB_SHOP:
      return TriggerShopLogic.inst.getLeftTimesShortest();
    case F.ACTIVITY_TPCW:
      return ActivityLogic.inst.getLeftTimesAct(D.ACTIVITY_TPCW);
    case F.KING_MISSION:
      return KingMissionLogic.endTime() - now;
    case F.DYNASTY_HEGMONY2:
      return (isFourServerWarOn() ? FourServerWarLogic.inst.getEndTime() : FourServerWarLogic.inst.getStarTime()) - now;
    default:
      return 0;
  }
}

export function isFourServerWarOn(): boolean {
  const war = FourServerWarLogic.inst;
  return TimeUtil.curStimeStamp >= war.getStarTime() && TimeUtil.curStimeStamp < war.getEndTime();
}
