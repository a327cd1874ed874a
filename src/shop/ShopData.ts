import { TemplateReader } from '../core/TemplateReader';
import { ShopItemData, type ShopRow, type WireItem } from './ShopItemData';

interface WireShop {
  type: number;
  freeTimes: number;
  costTimes: number;
  PlayerShopItemInfo: WireItem[];
  cycle: number | bigint;
  tab: number;
}

/** A shop: its current goods and refreshes. */
export class ShopData {
  shopType = 0;
  refreshFreeNum = 0;
  /** How often the player has paid for new goods (a refresh) in the current period. */
  refreshNum = 0;
  /** Time at which the goods of a rotating shop change; 0 for never. */
  cycle = 0;
  /** Number of the current rotation, which selects the rows on sale. */
  tab = 0;
  aryItem: ShopItemData[] = [];

  getRefreshFree(): boolean {
    return this.refreshFreeNum > 0;
  }

  /**
   * Sets the goods on sale: table rows of a shop that always sells the same goods, or the server's record of a shop.
   */
  init(source: WireShop | ShopRow[]): this {
    if (Array.isArray(source)) {
      this.aryItem = source.map((row) => new ShopItemData(row));
      return this;
    }
    // Leaves out goods that are missing in the client's tables.
    this.aryItem = source.PlayerShopItemInfo.flatMap(({ shopId }) => {
      const row = TemplateReader.getTemplateById(TemplateReader.SHOP, shopId);
      return row ? [new ShopItemData(row)] : [];
    });
    this.update(source);
    return this;
  }

  /** Updates the purchase counts and the numbers of refreshes. The goods on sale stay the same. */
  update({ type, freeTimes, costTimes, cycle, tab, PlayerShopItemInfo: items }: WireShop): void {
    this.shopType = type;
    this.refreshFreeNum = freeTimes;
    this.refreshNum = costTimes;
    this.cycle = Number(cycle);
    this.tab = tab;
    for (const item of items) this.aryItem.find(({ shopId }) => shopId === item.shopId)?.update(item);
  }
}
