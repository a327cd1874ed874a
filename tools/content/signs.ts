import { emblem, hasEmblem } from './emblems';
import { canDraw, drawItem } from './items/icons';

/**
 * Prefix of icons from content/art/items.json, such as "item:chest 2". Such icons have colours of their own; all others
 * are emblems in one tone.
 */
const ITEM = 'item:';

export const hasSign = (name: string): boolean =>
  name.startsWith(ITEM) ? canDraw(name.slice(ITEM.length)) : hasEmblem(name);

/** The drawing of a screen's icon, in a square of 512. */
export const sign = (name: string, tone: string): string =>
  name.startsWith(ITEM) ? drawItem(name.slice(ITEM.length), 512).body : emblem(name, tone);
