/*
 * Checks how a stored wish to buy attempts becomes the number that counts. Both tests write to the
 * static settings of `FBInteriorLogic` and read them back through its getters, with the purchase
 * limits mocked.
 */
import { expect, it, vi } from 'vitest';
import { VipData } from '../../shop/vip/VipData';
import { CommonBuyCount } from '../../ui/widgets/CommonBuyCount';
import { FBInteriorLogic } from './FBInteriorLogic';
import { byAttempts, interiorModes } from './interiorModes';
import { FBInteriorID } from './interiorRules';

it('planned purchases cost nothing once the daily limit is reached, and count again on the next day', () => {
  const { JDZY: id } = FBInteriorID;
  const row = { id, funId: 1 } as never;
  // Read by the mock at each call, so later assignments take effect at once.
  let bought = 0;
  vi.spyOn(VipData, 'getMaxBuyValue').mockReturnValue(7);
  vi.spyOn(VipData, 'getBuyCount').mockImplementation(() => bought);
  vi.spyOn(VipData, 'getSurplusValue').mockReturnValue(0);
  vi.spyOn(CommonBuyCount, 'getBuyCost').mockImplementation((_purchase, count) => 100 * count);
  vi.spyOn(FBInteriorLogic, 'isOpen').mockReturnValue(true);
  // The purchase type must not be 0, which would count as nothing for sale.
  interiorModes.set(id, byAttempts(1, { canSweep: () => true }));
  FBInteriorLogic.setPurchases(id, 7);
  const order = () => [FBInteriorLogic.getCostValue(row), FBInteriorLogic.canRequestSweeps(row)];
  expect(order()).toEqual([700, true]);
  // Leaves min(7, 7 - 5) = 2 purchases at 100 each.
  bought = 5;
  expect(order()).toEqual([200, true]);
  bought = 7;
  expect(order()).toEqual([0, false]);
  // The stored 7 was capped only on reading, so it applies in full again.
  bought = 0;
  expect(order()).toEqual([700, true]);
});

it('for the endless trial only elite attempts are bought, whatever the saved settings say', () => {
  const { SSMJ: id } = FBInteriorID;
  vi.spyOn(FBInteriorLogic, 'getSurplusBuyValue').mockReturnValue(5);
  // Parts -1 and 1 both read the last field.
  FBInteriorLogic.data.settings[id] = '2_1';
  const planned = () => [-1, 0, 1].map((part) => FBInteriorLogic.getSettingsValue(id, part));
  expect(planned()).toEqual([1, 0, 1]);
  FBInteriorLogic.setPurchases(id, 2);
  expect(planned()).toEqual([2, 0, 2]);
});
