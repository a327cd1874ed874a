/*
 * Fills a list cell with the icon, number and name of a gem.
 */
import type { UiComponent } from '../engine/ui/UiComponent';
import { ComSlot } from '../ui/widgets/ComSlot';
import type { BagItem } from './BagItem';

interface GemCell {
  getChild(name: 'com_icon'): UiComponent;
  getChild(name: 'text_name'): { text: string };
}

/** Draws a gem of the bag in a list. */
export function drawGem(cell: GemCell, { itemID, itemNum, temItem }: BagItem): void {
  ComSlot.setComSlot(cell.getChild('com_icon'), `${ComSlot.ITEM}:${itemID}:${itemNum}`).setOnClick(false);
  // Without a table row the name is cleared, so no earlier text stays in the cell.
  cell.getChild('text_name').text = temItem?.name ?? '';
}
