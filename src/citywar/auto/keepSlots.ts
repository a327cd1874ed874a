import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';

/** Groups in the slots of an open window: whoever leaves his lets it stay empty, so that no other one moves under the finger; newcomers take the first empty one. */
export function keepSlots(
  shown: readonly (PlayerGroupsItemData | null)[],
  now: readonly PlayerGroupsItemData[],
  slots: number,
): (PlayerGroupsItemData | null)[] {
  const left = new Map(now.map((group) => [group.nUID, group]));
  const kept = shown.map((group) => {
    const renewed = (group && left.get(group.nUID)) ?? null;
    if (renewed) left.delete(renewed.nUID);
    return renewed;
  });
  for (const group of left.values()) {
    const empty = kept.indexOf(null);
    kept[empty < 0 ? kept.length : empty] = group;
  }
  return kept.findLastIndex(Boolean) < slots ? kept : [...now];
}
