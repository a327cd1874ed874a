import { emblem, hasEmblem } from './emblems';
import type { Drawing } from './atlas';
import { canDraw, drawItem } from './items/icons';
import { DRAWING_HEIGHT } from './relief/relief';

/**
 * Prefix of icons from content/art/items.json, such as "item:chest 2". Such icons have colours of their own; all others
 * are emblems in one tone.
 */
const ITEM = 'item:';

export const hasSign = (name: string): boolean =>
  name.startsWith(ITEM) ? canDraw(name.slice(ITEM.length)) : hasEmblem(name);

/** The picture of a screen's icon. Dark icons lie flat on bright buttons; all others have volume. */
export function sign(icon: string, tone: string, name: string, width: number, height = width): Drawing {
  const body = icon.startsWith(ITEM) ? drawItem(icon.slice(ITEM.length), 512).body : emblem(icon, tone);
  const relief = tone === 'dark' ? undefined : { scale: width / DRAWING_HEIGHT };
  return { name, width, height, body, viewBox: '0 0 512 512', relief };
}
