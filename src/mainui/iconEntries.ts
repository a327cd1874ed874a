import { type ActivityInfo, STATUS_WAITING } from '../activity/ActivityInfo';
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
import { isShowRedDot, nameOfFunction } from './hudNames';

// Finds out which game features and activities have an icon in the upper right corner now, and in which row or folder.
// `collectEntries` returns an `Entry` for each icon, which `FunctionIcon` draws. The tables say where an icon belongs,
// in texts such as "1:40:2": the list, the order there, and the label ("Hot").

const D = ActivityDefineType;
const SORT_FIRST = -1;
const BRELIN_ACTIVITY = 148;
/** Kinds of activities that share one icon while several of the kind are running, and the game feature of this icon. */
const SHARED_ICONS: Record<number, F> = { [D.ACTIVITY_TPCW]: F.ACTIVITY_TPCW, [D.ACTIVITY_YXLZ]: F.ACTIVITY_YXLZ };
/** Pages of challenges. Their icon disappears when all challenges are won. */
const CHALLENGE_PANELS: number[] = [PanelManageIdx.ACTIVITY_GOD_WILL_CHALLENGE, PanelManageIdx.ACTIVITY_TIMELIMIT_ACT];
/** Windows that list several activities, and the activities that they list. */
const PAGES_OF_WINDOWS: Partial<Record<F, ActivityShowType>> = {
  [F.ACTIVITY]: ActivityShowType.ACTIVITY,
  [F.WELFARE]: ActivityShowType.WELFARE,
  [F.ACTIVITY7]: ActivityShowType.ACTIVITY7,
  [F.ACTIVITY8]: ActivityShowType.ACTIVITY8,
  [F.ACTIVITY9]: ActivityShowType.ACTIVITY9,
};

/**
 * An icon of the main interface. It opens a game feature, an activity, a folder with several icons, or the last dynasty
 * contest.
 */
export interface Entry {
  name: string;
  title: string;
  icon: string;
  /** Value of `IconList`, or another number for icons that are not shown. */
  list: number;
  sortIdx: number;
  /** Label on the icon: 0 none, 1 "New", 2 "Hot", 3 "Sale". */
  nTab: number;
  /** The game feature that the icon opens. */
  row?: FunctionRow;
  activity?: ActivityInfo;
  define?: ActivityInfo['temActivityDefine'];
  /** Whether this is the limited offer that has an icon at the moment. */
  PercentAct?: boolean;
  /** Icons in the folder. */
  members?: Entry[];
}

/** Whether the game feature has no icon at the moment, because it has nothing to show. */
export const isContinueFun = (id: number): boolean => !hasSomethingToShow(id as F);

/** Most game features always have something to show. Others need a running event, an open offer or an unclaimed gift. */
function hasSomethingToShow(id: F): boolean {
  const listedActivities = PAGES_OF_WINDOWS[id];
  if (listedActivities !== undefined) return ActivityLogic.inst.getActionList(listedActivities).length > 0;
  switch (id) {
    case F.TEMPLE_DRUM:
      // The icon leads the player to his first drum.
      return CharData.m_DrumLv === 0;
    case F.TRIGGERGIFT:
      return TriggerGiftLogic.inst.m_aryItem.length > 0;
    case F.INSTANCE_XB_SHOP:
      // Despite its name, `getIsOpenTimesShop` returns true if no shop is open.
      return !TriggerShopLogic.inst.getIsOpenTimesShop();
    case F.NPC_COUNTER_ATTACK:
      return NpcCounterattackLogic.inst.isStart();
    case F.ACTIVITY_RECRUIT_GIFT:
      return ActivityLogic.inst.isOpenLimitedTimeGift();
    case F.DYNASTY_HEGMONY2:
      return FourServerWarLogic.inst.isOpen();
    case F.WELL_COMMENT_GIFT:
      // The icon appears after the window that asks for a rating, until the player has claimed the gift.
      return (
        GameLocalStorage.getItem('ComWellCommentShow') === 'true' && !CharData.checkComRwdSign('guideUserRatings', 0)
      );
    case F.KING_MISSION:
      return KingMissionLogic.isOn();
    case F.CUSTOMER_SERVICE:
      return CustomerServiceLogic.isShow();
    default:
      return true;
  }
}

/**
 * All icons for the upper right corner. New game features and activities get their icon only after they were presented;
 * `flying` is the id of the one whose icon is flying there now.
 */
export function collectEntries(buttons: readonly FunctionRow[], flying: number): Entry[] {
  const wasPresented = (id: number) => !ActivityLogic.aryPopPanel.includes(id) || id === flying;
  const activities = listedActivities(wasPresented);
  const activitiesWithIcon = activities.filter(hasIcon);
  const features = featuresWithIcon(buttons, activitiesWithIcon).filter(
    ({ id, window }) => window !== ANNOUNCED_IN_OWN_WINDOW || wasPresented(id),
  );
  return [
    ...activitiesWithIcon.flatMap(entryOfActivity),
    ...entryOfLastContest(activities),
    ...features.flatMap(entryOfFeature),
  ];
}

/** Activities of the main interface, without the privileges that the player has already bought. */
function listedActivities(isPresented: (id: number) => boolean): ActivityInfo[] {
  const logic = ActivityLogic.inst;
  return logic
    .getActionList(ActivityShowType.HOME)
    .filter(isPresented)
    .map((id) => logic.getData(id))
    .filter((activity) => !!activity && !isOwnedPrivilege(activity)) as ActivityInfo[];
}

/** An icon that several activities share is a game feature too. It is shown only while these activities are running. */
function featuresWithIcon(buttons: readonly FunctionRow[], activities: readonly ActivityInfo[]): FunctionRow[] {
  return [...buttons.filter((feature) => !isSharedIcon(feature)), ...sharedIconsOf(activities)];
}

/** Adds to an entry where it is shown. `place` has the form "list:order:label". Empty for an entry without a place. */
function placed(entry: Entry, place: string): Entry[] {
  const [list, sortIdx, label] = place.split(':').map(Number);
  return sortIdx === undefined ? [] : [{ ...entry, list, sortIdx, nTab: label > 0 ? label : 0 }];
}

/** The game feature whose icon an activity shares with other running activities of its kind; 0 for none. */
function sharedIconOf({ temActivityDefine: { type } }: ActivityInfo): F | 0 {
  const areSeveralRunning = ActivityLogic.inst.getCountByDefineType(type) > 1;
  return areSeveralRunning ? (SHARED_ICONS[type] ?? 0) : 0;
}

function sharedIconsOf(activities: readonly ActivityInfo[]): FunctionRow[] {
  const ids = new Set(activities.map(sharedIconOf));
  return [...ids].flatMap((id) => functionRows().find((feature) => feature.id === id) ?? []);
}

/** The activity's own icon. Empty if the activity shares one with others, or if there is nothing left to win. */
function entryOfActivity(activity: ActivityInfo): Entry[] {
  if (sharedIconOf(activity) || isWonChallenge(activity)) return [];
  return placed(activityEntry(activity), activity.temActivityDefine.iconsort_left);
}

/** The icon of a game feature. Empty while the game feature is locked or has nothing to show. */
const entryOfFeature = (feature: FunctionRow): Entry[] =>
  isFunctionShown(feature) ? placed(functionEntry(feature), feature.sort) : [];

/** The icon of the last dynasty contest. Empty if the next contest has an icon already. */
function entryOfLastContest(activities: readonly ActivityInfo[]): Entry[] {
  const hasCurrentContest = activities.some(({ temActivityDefine }) => temActivityDefine.type === D.DYNASTY);
  const lastContest = hasCurrentContest ? null : lastDynastyContest();
  return lastContest ? placed(lastContest, lastContest.define!.iconsort_left) : [];
}

/** Whether the activity consists of challenges and the player has won all of them. */
function isWonChallenge(activity: ActivityInfo): boolean {
  return (
    CHALLENGE_PANELS.includes(activity.temActivityDefine.panelid) && ActivityLogic.isAllChalengeByGodWill(activity)
  );
}

/** Whether the activity offers the privilege card and the player has it already. */
function isOwnedPrivilege({ temActivityDefine }: ActivityInfo): boolean {
  return temActivityDefine.panelid === ACTIVITY_TAB.ACTIVITY_PRIVILEGE && !!ActivityPrivilegeLogic.inst.m_data.open;
}

/** Whether the activity has an icon of its own that this player may see. */
function hasIcon({ status, temActivityDefine: define, temActivityPlan: plan }: ActivityInfo): boolean {
  // The icon of the hunt for legendary heroes only announces the hunt.
  if (define.type === D.GOD_HERO && status !== STATUS_WAITING) return false;
  if (define.id === BRELIN_ACTIVITY && !CharData.BrelinKXShow) return false;
  return define.icon_out === 1 && FunctionManage.inst.IsOpenEx(plan.level1) && !(Number(define.admission) > 1);
}

/** Entry for the last dynasty contest. Its result can be viewed until the next contest is announced. */
function lastDynastyContest(): Entry | null {
  if (!FunctionManage.inst.IsOpen(F.DYNASTY_HEGMONY)) return null;
  const { aryLastGroup } = DynastyLogic.inst.m_data ?? {};
  if (!aryLastGroup?.length || CrossServerLogic.inst.isCrossService()) return null;
  const contest = TemplateReader.getTemplateByTextField(TemplateReader.ACTIVITY_DEFINE, 'type', D.DYNASTY)[0];
  return contest
    ? { ...emptyEntry(), name: contest.name, title: contest.name, icon: contest.icon, define: contest }
    : null;
}

/**
 * Whether the game feature has an icon now. The gifts for following the game and for binding a phone have one only in
 * the apps of one publisher, until the player has claimed both.
 */
function isFunctionShown({ id }: FunctionRow): boolean {
  if (!FunctionManage.inst.IsOpen(id) || isContinueFun(id)) return false;
  if (id !== F.FOLLOW_QUILLO_GET_GIFTS) return true;
  const { FollowGifts: hasFollowGift, BindPhoneRewards: hasPhoneGift } = CharData;
  const hasAllGifts = hasFollowGift && hasPhoneGift;
  return (
    !hasAllGifts &&
    SysGameConfig.EquipmentPlatform !== EquipmentPlatformType.PC &&
    TAVO_PLATFORMS.includes(ManageBasis.SdkProcess.platform)
  );
}

/** Whether the icon combines several activities of one kind. */
export const isSharedIcon = ({ id }: FunctionRow): boolean => Object.values(SHARED_ICONS).includes(id);

/** Order of the icons: those with `SORT_FIRST`, then the others from the highest `sortIdx` to the lowest. */
export const compareEntries = (a: Entry, b: Entry) =>
  Number(b.sortIdx === SORT_FIRST) - Number(a.sortIdx === SORT_FIRST) || b.sortIdx - a.sortIdx;

export const emptyEntry = (): Entry => ({ name: '', title: '', icon: '', list: 0, sortIdx: 0, nTab: 0 });

/** Icon of a game feature. The icon of the royal missions has the name of the current mission. */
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

/** Name of the icon that leads to an activity: its own icon, or that of the window in which it has a page. */
export function nameOfActivity(activity: ActivityInfo): string {
  const { icon_out, single } = activity.temActivityDefine;
  const hasOwnIcon = icon_out === 1;
  if (hasOwnIcon) return titleOfActivity(activity);
  if (single === ActivityShowType.ACTIVITY) return 'activity';
  return single === ActivityShowType.WELFARE ? 'welfare' : '';
}

export function idOf(entry: Entry): number {
  return entry.row?.id ?? entry.activity?.activityId ?? 0;
}

/** Whether the icon combines activities of which the player has not seen all. */
export function hasNewMember({ row }: Entry): boolean {
  const type = Object.keys(SHARED_ICONS).find((kind) => SHARED_ICONS[Number(kind)] === row?.id);
  return !!type && ActivityLogic.inst.getActAniByDefineId(Number(type));
}

export function hasDot(entry: Entry): boolean {
  if (entry.members) return entry.members.some(hasDot);
  if (entry.row) return isShowRedDot(entry.name);
  return !!entry.activity && ActivityLogic.isShowRedDot(entry.activity.activityId);
}
