import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';

/** How much of its run a group has left: "(2/3)". */
export function groupsAutoNumStr({ autoInfo: { autoNum, autoMaxNum } }: PlayerGroupsItemData): string {
  return `(${autoNum ? autoNum : `[color=#FF5C41]${autoNum}[/color]`}/${autoMaxNum})`;
}
