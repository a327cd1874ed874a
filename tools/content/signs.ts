import { emblem, hasEmblem } from './emblems';
import { canDraw, drawItem } from './items/icons';

/** "item:chest 2" is no emblem in one tone but a thing in colours of its own; see content/art/items.json. */
const ITEM = 'item:';

export const hasSign = (name: string): boolean =>
  name.startsWith(ITEM) ? canDraw(name.slice(ITEM.length)) : hasEmblem(name);

/** What an icon of a screen shows, in a square of 512. */
export const sign = (name: string, tone: string): string =>
  name.startsWith(ITEM) ? drawItem(name.slice(ITEM.length), 512).body : emblem(name, tone);
