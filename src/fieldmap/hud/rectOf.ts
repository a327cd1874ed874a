import type { UiObject } from '../../engine/ui/UiObject';
import type { Rect } from '../grid';
import { UiList } from '../../engine/ui/UiList';

const UNLIMITED_WIDTH = 10000;

export interface NamedRect extends Rect {
  objName: string;
}

/** Width of a list that its rows cover. */
function coveredWidth(list: UiList): number {
  const { x, width } = list.childrenBounds;
  return width < UNLIMITED_WIDTH ? Math.min(list.width, x + width) : list.width;
}

/**
 * The area on the stage that a part of the interface covers, as a list with one entry; an empty list if the part is
 * hidden or is a list without rows.
 */
export function rectOf(objName: string, part: UiObject): NamedRect[] {
  if (!part.effectivelyVisible) return [];
  const list = 'numItems' in part ? (part as UiList) : null;
  if (list && !list.numItems) return [];
  const width = list ? coveredWidth(list) : part.width;
  const corner = part.localToStage(0, 0);
  const oppositeCorner = part.localToStage(width, part.height);
  const area = {
    x: Math.min(corner.x, oppositeCorner.x),
    y: Math.min(corner.y, oppositeCorner.y),
    width: Math.abs(oppositeCorner.x - corner.x),
    height: Math.abs(oppositeCorner.y - corner.y),
  };
  return area.width || area.height ? [{ objName, ...area }] : [];
}
