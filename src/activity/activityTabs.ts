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
      const tab = () => new TabInfo(activityId, orderOf(activityId));
      const names = getTabInfo(activityId);
      if (names.length) tabs.push(...names.map((tabName) => Object.assign(tab(), { tabName })));
      else if (define.id !== GROUPED_ONLY) tabs.push(tab());
      continue;
    }
    let tab = tabs.find((one) => one.groupID === groupId);
    if (!tab) tabs.push((tab = new TabInfo(groupId, group.sort, groupId)));
    tab.aryActID = [...tab.aryActID, activityId].sort((a, b) => orderOf(a) - orderOf(b));
  }
  return tabs.sort((a, b) => a.sort - b.sort);
}

/** Index of the tab that shows the activity, or -1. */
export function getTabIdx(tabs: readonly TabInfo[], activityId: number, tabName = ''): number {
  return tabs.findIndex((tab) => tab.isContain(activityId) && (!tabName || tab.tabName === tabName));
}
