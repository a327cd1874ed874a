import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';

/** Remaining and full length of a group's automatic dispatch, as a text such as "(2/3)". */
export function groupsAutoNumStr({ autoInfo: { autoNum, autoMaxNum } }: PlayerGroupsItemData): string {
  return `(${autoNum ? autoNum : `[color=#FF5C41]${autoNum}[/color]`}/${autoMaxNum})`;
}
