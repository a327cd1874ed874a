import { TemplateReader } from '../core/TemplateReader';
import type { ActivityInfo } from './ActivityInfo';
import type { ActivityShowType } from './ActivityShowType';
import { getData } from './heldActivities';
import { getActionList } from './runningActivities';
import { getTabInfo } from './shops';
import { TabInfo } from './TabInfo';

/** Id in the table `ActivityDefine` of the diligence activity, which is shown only as part of a group of activities. */
const GROUPED_ONLY = 48;

const orderOf = (activityId: number) => getData(activityId)?.temActivityDefine.sort_tab ?? 0;

/** The tabs of an activity dialog, in their order. */
export function tabsOf(type: ActivityShowType): TabInfo[] {
  const tabs: TabInfo[] = [];
  for (const activityId of getActionList(type)) {
    const { temActivityDefine: define } = getData(activityId) as ActivityInfo;
    const groupId = define.group ?? 0;
    const group = groupId && TemplateReader.getTemplateById(TemplateReader.ActivityGP, groupId);
    if (!group) {
      tabs.push(...ownTabsOf(activityId, define.id));
      continue;
    }
    // All activities of a group share one tab.
    const existingTab = tabs.find((tab) => tab.groupID === groupId);
    const groupTab = existingTab ?? new TabInfo(groupId, group.sort, groupId);
    if (!existingTab) tabs.push(groupTab);
    groupTab.aryActID = [...groupTab.aryActID, activityId].sort((a, b) => orderOf(a) - orderOf(b));
  }
  return tabs.sort((a, b) => a.sort - b.sort);
}

/** Tabs of an activity outside a group: one for each tab name of its rows, or a single one without a name. */
function ownTabsOf(activityId: number, defineId: number): TabInfo[] {
  const newTab = () => new TabInfo(activityId, orderOf(activityId));
  const tabNames = getTabInfo(activityId);
  if (tabNames.length) return tabNames.map((tabName) => Object.assign(newTab(), { tabName }));
  return defineId === GROUPED_ONLY ? [] : [newTab()];
}

/** Index of the tab that shows the activity, or -1. */
export function getTabIdx(tabs: readonly TabInfo[], activityId: number, tabName = ''): number {
  return tabs.findIndex((tab) => tab.isContain(activityId) && (!tabName || tab.tabName === tabName));
}
