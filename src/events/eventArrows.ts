import type { UiOf } from '../engine/ui/UiComponent';

/** Which arrows show that the list can be scrolled. The values are the pages of the controller `c_ListShow`. */
enum Arrows {
  NONE,
  UP,
  DOWN,
  BOTH,
}

/** Shows arrows at the list of events where it can be scrolled further. */
export function showScrollArrows(view: UiOf<'AcEvent/Index'>): void {
  const list = view.getChild('list_Event');
  const pane = list.scrollPane;
  const canScroll = !!pane && pane.contentHeight > list.height;
  const hasMoreAbove = canScroll && pane.posY > 0;
  const hasMoreBelow = canScroll && pane.posY + list.height < pane.contentHeight;
  view.setPage('c_ListShow', arrowsFor(hasMoreAbove, hasMoreBelow));
}

function arrowsFor(hasMoreAbove: boolean, hasMoreBelow: boolean): Arrows {
  if (hasMoreAbove && hasMoreBelow) return Arrows.BOTH;
  if (hasMoreAbove) return Arrows.UP;
  return hasMoreBelow ? Arrows.DOWN : Arrows.NONE;
}
