import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { ShopData } from './ShopData';
import type { ShopRow, ShopTypeRow } from './ShopItemData';

// The kinds of shops in the table `SHOP_TYPE`. Some always sell the same goods, which the client reads from its tables.
// For the others, the server sends the goods on sale.

/** Values of the column `refresh`. */
const FIXED_GOODS = -1;
const WITH_FREE_REFRESH = 1;

export const shopTypeRows = (): ShopTypeRow[] => TemplateReader.getTemplateArray(TemplateReader.SHOP_TYPE);
export const shopTypeRow = (shopType: number) => TemplateReader.getTemplateById(TemplateReader.SHOP_TYPE, shopType);

export const hasFixedGoods = (shopType: number) => Number(shopTypeRow(shopType)?.refresh) === FIXED_GOODS;
export const hasFreeRefreshes = (shopType: number) => Number(shopTypeRow(shopType)?.refresh) === WITH_FREE_REFRESH;

/** Creates the shops with fixed goods, by their type. Nothing has been bought there yet. */
export function createFixedShops(): Map<number, ShopData> {
  const shops = new Map<number, ShopData>();
  const allGoods: ShopRow[] = TemplateReader.getTemplateArray(TemplateReader.SHOP);
  for (const { type: shopType, refresh, data } of shopTypeRows()) {
    if (refresh !== FIXED_GOODS) continue;
    // `data` lists the types of goods that the shop sells: "type:0,type:0".
    const soldTypes = splitList(data).map((entry) => Number(entry.split(':')[0]));
    const goods = allGoods.filter(({ type, sell }) => soldTypes.includes(type) && sell === 1);
    const shop = new ShopData().init(goods);
    shop.shopType = shopType;
    shops.set(shopType, shop);
  }
  return shops;
}
