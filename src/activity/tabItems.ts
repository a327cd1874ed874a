import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiLoader } from '../engine/ui/UiLoader';
import type { UiText } from '../engine/ui/UiText';
import { isShowRedDot } from './activityDots';
import { getData } from './heldActivities';
import { isStart } from './runningActivities';
import type { TabInfo } from './TabInfo';
import { nameOf } from './wordingOf';

// The tabs of `BaseActivity`. The tab of a group lists its activities while it is selected.

const TAB_HEIGHT = 76;
const GROUP_ENTRY_HEIGHT = 64;
export type TabItem = UiOf<'Activity/ActivityDialog.lst_type_item'>;
type Member = UiOf<'Activity/ActivityDialog.lst_type_item.lst_tab_item'>;

interface Named {
  name: string;
  name2?: string;
  icon: string;
}

/** Badges on a tab: pages of the controller `c_lbl`. */
enum Badge {
  NONE,
  NEW,
  HOT,
}

interface Selection {
  isSelected: boolean;
  /** Id of the activity that is shown. */
  openActivity: number;
}

/** Draws a tab with name, icon and red dot. `open` opens an activity of the group. */
export function drawTab(item: TabItem, tab: TabInfo, selection: Selection, open: (activityId: number) => void): void {
  const group = tab.groupID ? TemplateReader.getTemplateById(TemplateReader.ActivityGP, tab.groupID) : null;
  const define = getData(tab.first)?.temActivityDefine;
  showName(item.getChild('title'), item.getChild('icon'), group ?? define);
  const isOnlyAnnounced = !group && !isStart(tab.first);
  item.setPage('notice', isOnlyAnnounced);
  item.name = `tab_${define?.panelid}`;
  // Some activities have several tabs, each with a name of its own.
  if (tab.tabName) item.getChild('title').text = tab.tabName;
  item.setPage('c_lbl', group ? Badge.NONE : Number(define?.lbl ?? Badge.NONE));
  item.showRedPoint(tab.isShowRedDot());
  const { isSelected, openActivity } = selection;
  drawMembers(item, group && isSelected ? tab.aryActID : [], openActivity, open);
}

/** Lists the activities of a group below its tab. */
function drawMembers(
  item: TabItem,
  activities: readonly number[],
  openActivity: number,
  open: (activityId: number) => void,
): void {
  const members = item.getChild('lst_tab');
  members.itemRenderer = (index: number, member: Member) => onRenderTypeTabItem(activities[index], member);
  members.numItems = activities.length;
  members.selectedIndex = activities.indexOf(openActivity);
  members.height = members.numItems * GROUP_ENTRY_HEIGHT;
  item.height = TAB_HEIGHT + members.height;
  // Tabs are reused: remove the listener for the previous group.
  members.offAll(item);
  members.on('clickitem', item, () => open(activities[members.selectedIndex]));
}

/** Draws one activity of a group. */
function onRenderTypeTabItem(activityId: number, item: Member): void {
  showName(item.getChild('title'), item.getChild('icon'), getData(activityId)?.temActivityDefine);
  const isOnlyAnnounced = !isStart(activityId);
  item.setPage('notice', isOnlyAnnounced);
  item.showRedPoint(isShowRedDot(activityId));
}

/** Shows name and icon of an activity or of a group. */
function showName(title: UiText, icon: UiLoader, named: Named | undefined | null): void {
  title.text = named ? nameOf(named) : '';
  icon.url = named ? ResConfig.getMainInterfaceRes(named.icon) : '';
}
