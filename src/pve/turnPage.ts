import type { UiList } from '../engine/ui/UiList';

/** Scrolls a list by `by` items. */
export function turnPage(list: UiList, by: number): void {
  const newFirst = Math.min(Math.max(list.getFirstChildInView() + by, 0), list.numItems - 1);
  list.scrollToView(newFirst, true, true);
}
