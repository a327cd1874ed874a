import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { ITEM, countInBag, pay, parseRewards, multiplyRewards } from './rewards';
import { numberSetting, row } from '../core/tables';

interface SpeedUp {
  itemId: number;
  itemNum: number;
  /** The product in the shop that replaces missing items. */
  shopId: number;
}

/**
 * Takes the items that speed up some work, buys missing ones, and returns the seconds that they save. Other players may
 * have helped since the player chose the number, so no more are taken than the remaining time needs.
 */
export function paySpeedUp(
  context: Context,
  { itemId, itemNum: chosenCount, shopId }: SpeedUp,
  { secondsLeft, shopType }: { secondsLeft: number; shopType: number },
): number {
  const item = row('ITEM', itemId);
  const isAllowedCount = chosenCount > 0 && chosenCount <= numberSetting(Setting.MOST_USED_AT_ONCE);
  need(item?.type === GameDataConfig.ITEM_TYPE_CD && isAllowedCount);
  const secondsPerItem = Number(item.data);
  const neededCount = Math.ceil(Math.max(0, secondsLeft) / secondsPerItem);
  const count = Math.min(chosenCount, neededCount);

  const ownCount = Math.min(countInBag(context.player, itemId), count);
  const missingCount = count - ownCount;
  const costs = ownCount ? [`${ITEM}:${itemId}:${ownCount}`] : [];
  if (missingCount > 0) {
    // The client names the product that replaces missing items, so check that it contains this very item.
    const product = row('SHOP', shopId);
    need(product?.type === shopType && parseRewards(product.item)[0].id === itemId);
    costs.push(multiplyRewards(product.cost, missingCount));
  }
  pay(context, costs.join(','));
  return secondsPerItem * count;
}
