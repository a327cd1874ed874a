import { ComPublicData } from '../core/ComPublicData';
import type { Callback } from '../engine/Callback';
import type { ShopRow, ShopTypeRow } from './ShopItemData';
import type { Flight } from './ShopLogic';

/** What the count dialog is about: a purchase, or how many of an item to buy and use at once. */
export class ShopBuyWndData extends ComPublicData {
  /** Use: the chosen count. */
  useNum = 0;
  ownNumber = 0;
  itemID = 0;
  shopId = 0;
  /** 0 buys, 1 only reports the count. */
  type = 0;
  onCallbackOK: Callback | null = null;
  shopType = 0;
  historyTimes = 0;
  weekTimes = 0;
  buyNum = 0;
  temShopShop: ShopTypeRow | undefined = undefined;
  temShop: ShopRow | undefined = undefined;
  /** The most that the caller allows; the only bound of a row without limits. */
  maxNum: number | undefined = undefined;
  /** 1: with discount cards. */
  isPayCard = 0;
  discount = 1;
  flight: Flight | null = null;

  override reset(): void {
    super.reset();
    Object.assign(this, new ShopBuyWndData());
  }
}
