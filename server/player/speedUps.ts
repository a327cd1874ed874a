import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { ITEM, owned, pay, pieces, times } from './rewards';
import { numberSetting, row } from '../core/tables';

interface Wanted {
  itemId: number;
  itemNum: number;
  /** Sells what the player lacks. */
  shopId: number;
}

/** Takes items that shorten a work, buys the missing ones, and gives the seconds. */
export function paySpeedUp(context: Context, { itemId, itemNum, shopId }: Wanted, shopType: number): number {
  const item = row('ITEM', itemId);
  need(
    item?.type === GameDataConfig.ITEM_TYPE_CD && itemNum > 0 && itemNum <= numberSetting(Setting.MOST_USED_AT_ONCE),
  );
  const own = Math.min(owned(context.player, itemId), itemNum);
  const costs = own ? [`${ITEM}:${itemId}:${own}`] : [];
  if (own < itemNum) {
    const goods = row('SHOP', shopId);
    need(goods?.type === shopType && pieces(goods.item)[0].id === itemId);
    costs.push(times(goods.cost, itemNum - own));
  }
  pay(context, costs.join(','));
  return Number(item.data) * itemNum;
}
