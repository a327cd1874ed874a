import type { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityShowType } from '../activity/ActivityShowType';
import { CharData } from '../player/CharData';
import type { FunctionRow } from '../core/functionTargets';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { isShowRedDot, nameOfFunction } from './hudNames';
import { KingMissionPlan } from '../events/KingMissionPlan';

// An icon in the upper right corner of the main interface: what it opens, its title and picture, its place and red dot.

const SORT_FIRST = -1;
/** Pages of challenges. Their icon disappears when all challenges are won. */
export const CHALLENGE_PANELS: number[] = [
  PanelManageIdx.ACTIVITY_GOD_WILL_CHALLENGE,
  PanelManageIdx.ACTIVITY_TIMELIMIT_ACT,
];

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

/** Order of the icons: those with `SORT_FIRST`, then the others from the highest `sortIdx` to the lowest. */
export const compareEntries = (a: Entry, b: Entry) =>
  Number(b.sortIdx === SORT_FIRST) - Number(a.sortIdx === SORT_FIRST) || b.sortIdx - a.sortIdx;

export const emptyEntry = (): Entry => ({ name: '', title: '', icon: '', list: 0, sortIdx: 0, nTab: 0 });

/** Icon of a game feature. The icon of the royal missions has the name of the current mission. */
export function functionEntry(row: FunctionRow): Entry {
  const name = nameOfFunction(row.id) ?? '';
  return {
    ...emptyEntry(),
    row,
    name,
    title: name === 'KingMission' ? KingMissionPlan.getCurPlanName() : row.name,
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

export function hasDot(entry: Entry): boolean {
  if (entry.members) return entry.members.some(hasDot);
  if (entry.row) return isShowRedDot(entry.name);
  return !!entry.activity && ActivityLogic.isShowRedDot(entry.activity.activityId);
}
