import { ComPublicData } from '../core/ComPublicData';
import type { Callback } from '../engine/Callback';
import type { ShopRow, ShopTypeRow } from './ShopItemData';
import type { Flight } from './recharge/purchases';

/** Parameters of the count window, for a purchase or for the use of an item. */
export class ShopBuyWndData extends ComPublicData {
  /** For the use of an item: the selected count. */
  useNum = 0;
  ownNumber = 0;
  itemID = 0;
  shopId = 0;
  /** 0: the window buys the selected count. 1: the window only passes the selected count to `onCallbackOK`. */
  type = 0;
  onCallbackOK: Callback | null = null;
  shopType = 0;
  historyTimes = 0;
  weekTimes = 0;
  buyNum = 0;
  temShopShop: ShopTypeRow | undefined = undefined;
  temShop: ShopRow | undefined = undefined;
  /** Most pieces that the caller allows, for example the number of the player's discount cards. */
  maxNum: number | undefined = undefined;
  /** 1: pay with discount cards. */
  isPayCard = 0;
  discount = 1;
  flight: Flight | null = null;

  override reset(): void {
    super.reset();
    Object.assign(this, new ShopBuyWndData());
  }
}
