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

/** Price of items that the player lacks. The client names the product, so check that it contains this very item. */
function priceOfMissing(itemId: number, missingCount: number, shopId: number, shopType: number): string {
  const product = row('SHOP', shopId);
  need(product?.type === shopType && parseRewards(product.item)[0].id === itemId);
  return multiplyRewards(product.cost, missingCount);
}

/**
 * Takes the items that speed up some work, buys missing ones, and returns the seconds that they save. Other players may
 * have helped since the player chose the number, so no more are taken than the remaining time needs.
 */
export function paySpeedUp(
  context: Context,
  { itemId, itemNum, shopId }: SpeedUp,
  { rest: secondsLeft, shopType }: { rest: number; shopType: number },
): number {
  const item = row('ITEM', itemId);
  need(
    item?.type === GameDataConfig.ITEM_TYPE_CD && itemNum > 0 && itemNum <= numberSetting(Setting.MOST_USED_AT_ONCE),
  );
  const secondsPerItem = Number(item.data);
  const count = Math.min(itemNum, Math.ceil(Math.max(0, secondsLeft) / secondsPerItem));
  const ownCount = Math.min(countInBag(context.player, itemId), count);
  const costs = ownCount ? [`${ITEM}:${itemId}:${ownCount}`] : [];
  const missingCount = count - ownCount;
  if (missingCount > 0) costs.push(priceOfMissing(itemId, missingCount, shopId, shopType));
  pay(context, costs.join(','));
  return secondsPerItem * count;
}
