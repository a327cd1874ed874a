import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { ITEM, countInBag, pay, parseRewards, multiplyRewards } from './rewards';
import { numberSetting, row } from '../core/tables';

interface Wanted {
  itemId: number;
  itemNum: number;
  /** Sells what the player lacks. */
  shopId: number;
}

/**
 * Takes items that shorten a work, buys the missing ones, and gives the seconds. Others may have helped since the player chose: no more
 * are taken than the rest of the work needs.
 */
export function paySpeedUp(
  context: Context,
  { itemId, itemNum, shopId }: Wanted,
  { rest, shopType }: { rest: number; shopType: number },
): number {
  const item = row('ITEM', itemId);
  need(
    item?.type === GameDataConfig.ITEM_TYPE_CD && itemNum > 0 && itemNum <= numberSetting(Setting.MOST_USED_AT_ONCE),
  );
  const count = Math.min(itemNum, Math.ceil(Math.max(0, rest) / Number(item.data)));
  const own = Math.min(countInBag(context.player, itemId), count);
  const costs = own ? [`${ITEM}:${itemId}:${own}`] : [];
  if (own < count) {
    const goods = row('SHOP', shopId);
    need(goods?.type === shopType && parseRewards(goods.item)[0].id === itemId);
    costs.push(multiplyRewards(goods.cost, count - own));
  }
  pay(context, costs.join(','));
  return Number(item.data) * count;
}
