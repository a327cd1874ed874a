import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';

// Measures which areas of the screen the main interface covers.

/**
 * Some texts extend without limit. If the contents of a child are wider than this, only the child's own width is used.
 */
const MAX_REAL_WIDTH = 10000;

export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The area of each of these children. The screen between them is free. */
export const areasOfChildren = (view: UiComponent, names: string[]): Rect[] =>
  names.flatMap((name) => areaOf(view, [view.getChild(name)]) ?? []);

/** The area that the icons in each of these lists cover. The lists themselves are larger. */
export const areasOfIcons = (view: UiComponent, lists: string[]): Rect[] =>
  lists.flatMap((name) => {
    const list = view.getChild(name) as UiComponent;
    return areaOf(list, list.children) ?? [];
  });

/** The rectangle on the stage that contains all visible ones of these parts. Null if none is visible. */
export function areaOf(view: UiComponent, parts: readonly UiObject[]): Rect | null {
  const visibleParts = parts.filter((child) => child.effectivelyVisible && (child.width || child.height));
  if (!visibleParts.length) return null;
  const left = Math.min(...visibleParts.map((child) => child.x));
  const top = Math.min(...visibleParts.map((child) => child.y));
  const right = Math.max(...visibleParts.map((child) => child.x + fullSize(child).width));
  const bottom = Math.max(...visibleParts.map((child) => child.y + fullSize(child).height));
  const start = view.localToStage(left, top);
  const end = view.localToStage(right, bottom);
  return { x: start.x, y: start.y, width: end.x - start.x, height: end.y - start.y };
}

/** Size of a child, including its own children that extend beyond it. */
function fullSize(child: UiObject): { width: number; height: number } {
  const contents = 'childrenBounds' in child ? (child as UiComponent).childrenBounds : null;
  const width = Math.max(child.width, contents ? contents.x + contents.width : 0);
  return {
    width: width >= MAX_REAL_WIDTH ? child.width : width,
    height: Math.max(child.height, contents ? contents.y + contents.height : 0),
  };
}
