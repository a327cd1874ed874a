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
  { itemId, itemNum, shopId }: SpeedUp,
  { rest, shopType }: { rest: number; shopType: number },
): number {
  const item = row('ITEM', itemId);
  need(
    item?.type === GameDataConfig.ITEM_TYPE_CD && itemNum > 0 && itemNum <= numberSetting(Setting.MOST_USED_AT_ONCE),
  );
  const count = Math.min(itemNum, Math.ceil(Math.max(0, rest) / Number(item.data)));
  const ownCount = Math.min(countInBag(context.player, itemId), count);
  const costs = ownCount ? [`${ITEM}:${itemId}:${ownCount}`] : [];
  if (ownCount < count) {
    const goods = row('SHOP', shopId);
    need(goods?.type === shopType && parseRewards(goods.item)[0].id === itemId);
    costs.push(multiplyRewards(goods.cost, count - ownCount));
  }
  pay(context, costs.join(','));
  return Number(item.data) * count;
}
