/*
 * Opens one window repeatedly with different numbers of stamina packs already bought, and compares
 * the price label it shows each time.
 */
import { expect, it, vi } from 'vitest';
import { SysGameConfig } from '../../core/SysGameConfig';
import { CharData } from '../../player/CharData';
import { VipData } from '../../shop/vip/VipData';
import { startPanels } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { RMapMarchingChange } from './RMapMarchingChange';

it('every stamina pack has a price, also beyond the price list and when the daily limit is reached', () => {
  startPanels();
  vi.spyOn(CharData, 'vipLv', 'get').mockReturnValue(4);
  const window = new RMapMarchingChange();
  const prices = [0, 4, 5, 6].map((bought) => {
    // Set before `onDisplay`, which computes the price while opening; called without a record, it
    // falls back to stamina packs.
    VipData.setBuyCountInfo(SysGameConfig.RMAP_POWER, bought);
    window.onDisplay();
    return window.view.getChild('com_gold').title;
  });
  expect(prices).toEqual(['20', '100', '100', '100']);
});
