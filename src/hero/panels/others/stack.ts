import type { UiObject } from '../../../engine/ui/UiObject';
import type { UiList } from '../../../engine/ui/UiList';
import { Page } from '../../../ui/framework/Page';
import { fitTo } from '../detail/fitTo';

const GAP = 10;
const HEADING_HEIGHT = 32;

/**
 * Places the lists of a section one below the other, from `top` on, some with a heading. Each list becomes as high as
 * its rows. Empty lists are hidden with their headings. The section ends below the last list that is shown.
 */
export function stack(page: Page, top: number, ...parts: (UiList | [heading: UiObject, list: UiList])[]): void {
  let y = top;
  const lists: UiList[] = [];
  for (const part of parts) {
    const [heading, list] = Array.isArray(part) ? part : [null, part];
    lists.push(list);
    const hasRows = list.numItems > 0;
    list.visible = hasRows;
    if (heading) {
      heading.visible = hasRows;
      heading.y = y;
      if (hasRows) y += HEADING_HEIGHT;
    }
    list.y = y;
    if (!hasRows) continue;
    list.resizeToFit();
    y += list.height + GAP;
  }
  const lastShownList = lists.findLast(({ visible }) => visible);
  fitTo(page, lastShownList ?? lists[0]);
}
