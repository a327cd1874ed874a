import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';

/**
 * Assigns groups to the slots of an open window. Each group keeps its slot, so that the player does not tap the wrong
 * group. The slot of a removed group stays empty until a new group takes it. If the groups do not fit into `slotCount`
 * slots that way, they move up.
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
  for (const group of unplaced.values()) {
    const emptySlot = slots.indexOf(null);
    if (emptySlot < 0) slots.push(group);
    else slots[emptySlot] = group;
  }
  const doAllFit = slots.findLastIndex(Boolean) < slotCount;
  return doAllFit ? slots : [...groups];
}
