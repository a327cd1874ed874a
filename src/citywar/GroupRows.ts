import { keepRows } from '../core/keepRows';
import { PlayerGroupsData } from './PlayerGroupsData';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';

/** It was not dismissed meanwhile. */
export const exists = (group: PlayerGroupsItemData): boolean =>
  PlayerGroupsData.inst.getGroupsArray().some(({ nUID }) => nUID === group.nUID);

/** The groups of an open list: each stays where the player sees it. Only when he has formed another one, all take their places anew. */
export class GroupRows {
  private newest = 0;
  private shown: PlayerGroupsItemData[] = [];

  /** The list opens. */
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
