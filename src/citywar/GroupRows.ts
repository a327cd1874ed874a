import { keepRows } from '../core/keepRows';
import { PlayerGroupsData } from './PlayerGroupsData';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';

/** Whether the group still exists: an open list also shows groups that were dismissed meanwhile. */
export const exists = (group: PlayerGroupsItemData): boolean =>
  PlayerGroupsData.inst.getGroupsArray().some(({ nUID }) => nUID === group.nUID);

/**
 * Rows of an open list of groups. Each group keeps its row, so that the player does not tap the wrong group. The list
 * is sorted again only when the player has formed a new group.
 */
export class GroupRows {
  private newestUid = 0;
  private shownGroups: PlayerGroupsItemData[] = [];

  /** Called when the list opens: the next update sorts all groups. */
  sortAnew(): void {
    this.newestUid = 0;
  }

  update(sortedGroups: PlayerGroupsItemData[]): PlayerGroupsItemData[] {
    const newestUid = Math.max(0, ...PlayerGroupsData.inst.getGroupsArray().map(({ nUID }) => nUID));
    const hasNewGroup = newestUid > this.newestUid || !sortedGroups.length;
    this.shownGroups = hasNewGroup ? sortedGroups : keepRows(this.shownGroups, sortedGroups, ({ nUID }) => nUID);
    this.newestUid = newestUid;
    return this.shownGroups;
  }
}
