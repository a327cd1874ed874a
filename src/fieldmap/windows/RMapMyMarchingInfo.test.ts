/*
 * Checks that both resource lists of the march window can show their last entry while
 * `isCrossService` is forced to true.
 */
import { expect, it, vi } from 'vitest';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { startPanels } from '../../ui/framework/testing/panels';
import { carriedIds } from './marchPack';
import { RMapMyMarchingInfo } from './RMapMyMarchingInfo';

it('the player can see every resource that a march carries in a season', () => {
  startPanels();
  vi.spyOn(CrossServerLogic.inst, 'isCrossService').mockReturnValue(true);
  const { view } = new RMapMyMarchingInfo();
  for (const list of [view.getChild('list_items'), view.getChild('com_bag').getChild('list_items')]) {
    list.numItems = carriedIds().length;
    const lastRow = list.rowAt(list.numItems - 1)!;
    // Scrolled fully, the last row must end inside the list: an end at 500 with `maxX` 100 needs
    // width 400.
    expect(lastRow.x + lastRow.width - (list.scrollPane?.maxX ?? 0)).toBeLessThanOrEqual(list.width);
  }
});
