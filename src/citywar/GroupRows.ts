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
  private newest = 0;
  private shown: PlayerGroupsItemData[] = [];

  /** Called when the list opens: the next update sorts all groups. */
  clear(): void {
    this.newest = 0;
  }

  update(sorted: PlayerGroupsItemData[]): PlayerGroupsItemData[] {
    const newest = Math.max(0, ...PlayerGroupsData.inst.getGroupsArray().map(({ nUID }) => nUID));
    const isNew = newest > this.newest || !sorted.length;
    this.shown = isNew ? sorted : keepRows(this.shown, sorted, ({ nUID }) => nUID);
    this.newest = newest;
    return this.shown;
  }
}
