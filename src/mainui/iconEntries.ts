import { aryPopPanel } from '../activity/announcedIcons';
import { getCountByDefineType } from '../activity/heldActivities';
import { isAllChalengeByGodWill } from '../activity/ladders';
import { getActAniByDefineId } from '../activity/activityDots';
import { type ActivityInfo, STATUS_WAITING } from '../activity/ActivityInfo';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { ActivityShowType } from '../activity/ActivityShowType';
import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { DynastyLogic } from '../court/DynastyLogic';
import { CharData } from '../player/CharData';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { ANNOUNCED_IN_OWN_WINDOW, type FunctionRow, functionRows } from '../core/functionTargets';
import { isFunctionShown } from './featureIcons';
import { activityEntry, CHALLENGE_PANELS, emptyEntry, type Entry, functionEntry } from './iconEntry';

// Finds out which game features and activities have an icon in the upper right corner now, and in which row or folder.
// `collectEntries` returns an `Entry` for each icon, which `FunctionIcon` draws. The tables say where an icon belongs,
// in texts such as "1:40:2": the list, the order there, and the label ("Hot").
//
// While several activities of one kind are running, they share an icon (`SHARED_ICONS`). A tap on it lists them.

const D = ActivityDefineType;
const BRELIN_ACTIVITY = 148;
/** Kinds of activities that share one icon while several of the kind are running, and the game feature of this icon. */
const SHARED_ICONS: Record<number, F> = { [D.ACTIVITY_TPCW]: F.ACTIVITY_TPCW, [D.ACTIVITY_YXLZ]: F.ACTIVITY_YXLZ };

/**
 * All icons for the upper right corner. New game features and activities get their icon only after they were presented;
 * `flying` is the id of the one whose icon is flying there now.
 */
export function collectEntries(buttons: readonly FunctionRow[], flying: number): Entry[] {
  // `aryPopPanel` lists those that were not presented yet.
  const wasPresented = (id: number) => !aryPopPanel.includes(id) || id === flying;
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
  const areSeveralRunning = getCountByDefineType(type) > 1;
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
  return CHALLENGE_PANELS.includes(activity.temActivityDefine.panelid) && isAllChalengeByGodWill(activity);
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

/** Whether the icon combines several activities of one kind. */
export const isSharedIcon = ({ id }: FunctionRow): boolean => Object.values(SHARED_ICONS).includes(id);

/** Whether the icon combines activities of which the player has not seen all. */
export function hasNewMember({ row }: Entry): boolean {
  const type = Object.keys(SHARED_ICONS).find((kind) => SHARED_ICONS[Number(kind)] === row?.id);
  return !!type && getActAniByDefineId(Number(type));
}
