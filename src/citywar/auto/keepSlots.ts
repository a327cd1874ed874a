import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';

/**
 * Assigns groups to the slots of an open window. Each group keeps its slot, so that the player does not tap the wrong
 * group. The slot of a removed group stays empty until a new group takes it.
 */
export function keepSlots(
  shown: readonly (PlayerGroupsItemData | null)[],
  now: readonly PlayerGroupsItemData[],
  slots: number,
): (PlayerGroupsItemData | null)[] {
  const notPlaced = new Map(now.map((group) => [group.nUID, group]));
  const kept = shown.map((group) => {
    const renewed = (group && notPlaced.get(group.nUID)) ?? null;
    if (renewed) notPlaced.delete(renewed.nUID);
    return renewed;
  });
  for (const group of notPlaced.values()) {
    const empty = kept.indexOf(null);
    kept[empty < 0 ? kept.length : empty] = group;
  }
  return kept.findLastIndex(Boolean) < slots ? kept : [...now];
}
