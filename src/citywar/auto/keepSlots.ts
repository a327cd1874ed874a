import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';

/**
 * Assigns groups to the slots of an open window. Each group keeps its slot, so that the player does not tap the wrong
 * group. For example, if B leaves the slots A, B, C, the result is A, -, C, and a new group D then makes it A, D, C. If
 * the last groups no longer fit into `slotCount` slots that way, all groups move up.
 */
export function keepSlots(
  shownGroups: readonly (PlayerGroupsItemData | null)[],
  groups: readonly PlayerGroupsItemData[],
  slotCount: number,
): (PlayerGroupsItemData | null)[] {
  const unplaced = new Map(groups.map((group) => [group.nUID, group]));
  const slots = shownGroups.map((shown) => {
    const group = (shown && unplaced.get(shown.nUID)) ?? null;
    if (group) unplaced.delete(group.nUID);
    return group;
  });
  // Only new groups are left. They fill the gaps first, then slots behind the last one.
  for (const newGroup of unplaced.values()) {
    const gap = slots.indexOf(null);
    if (gap < 0) slots.push(newGroup);
    else slots[gap] = newGroup;
  }
  const lastUsedSlot = slots.findLastIndex(Boolean);
  const doAllFit = lastUsedSlot < slotCount;
  return doAllFit ? slots : [...groups];
}
