import { GameConfig } from '../core/GameConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { NO_DISCOUNT, SOLD_OUT } from './goodsCell';
import { costItem, type ShopItemData, type ShopRow, type ShopTypeRow } from './ShopItemData';
import { ShopLogic } from './ShopLogic';
import { progressLock } from './shopProgress';

// Which shops the shop window lists, and which of their goods it shows.

const LISTED_SHOPS: readonly number[] = [
  D.SHOP_TYPE_JI_SHI,
  D.SHOP_TYPE_FB_YXSL,
  D.SHOP_TYPE_FB_DW,
  D.SHOP_TYPE_FB_GWLR,
  D.SHOP_TYPE_GEM,
  D.SHOP_TYPE_CROSS,
  D.SHOP_TYPE_SSMJ,
  D.SHOP_TYPE_ZSXY,
  D.SHOP_TYPE_TOWER,
  D.SHOP_TYPE_GODOFWAR,
  D.SHOP_TYPE_XB,
  D.SHOP_TYPE_OFFICER,
  D.SHOP_TYPE_PHANTOM,
];

/** Table rows of the shops that are open to the player. */
export const listedShops = (): ShopTypeRow[] =>
  TemplateReader.getTemplateArray(TemplateReader.SHOP_TYPE)
    .filter(isListed)
    .sort((a, b) => a.sort - b.sort);

function isListed({ type: shopType, show }: ShopTypeRow): boolean {
  const isForReview = shopType === D.SHOP_TYPE_TIME_LIMIT && GameConfig.iosVerify;
  return show === 1 && (LISTED_SHOPS.includes(shopType) || isForReview) && ShopLogic.isFunctionOpen(shopType);
}

/** Goods that a shop shows to this player. */
export function shownGoods(shopType: number): ShopItemData[] {
  const { aryItem, tab: todaysTab } = ShopLogic.getShopData(shopType);
  const goods = aryItem.filter(({ temShop }) => temShop.userLv <= CharData.lv && !isHidden(temShop, shopType));
  switch (shopType) {
    // Keeps the order of the table.
    case D.SHOP_TYPE_GODOFWAR:
      return goods;
    // The caravan has other goods every day.
    case D.SHOP_TYPE_CROSS:
      return goods.filter(({ temShop }) => temShop.tab === todaysTab).sort(bySortColumn);
    default:
      return goods.sort(bySortColumn);
  }
}

/** The market sells goods for colour gold only while an app store reviews the game. */
function isHidden(goods: ShopRow, shopType: number): boolean {
  const costsColourGold = costItem(goods) === D.RESOURCE_ID_COLOR_GOLD;
  return shopType === D.SHOP_TYPE_JI_SHI && costsColourGold && !GameConfig.iosVerify;
}

const bySortColumn = (a: ShopItemData, b: ShopItemData) => a.temShop.sort - b.temShop.sort;

/**
 * The offer that deserves a recommendation: the first one with a reduced price, or else the first that can be bought.
 */
export function bestOffer(goods: readonly ShopItemData[], shopType: number): ShopItemData | undefined {
  const isForSale = (item: ShopItemData) =>
    item.isBuy() && item.status !== SOLD_OUT && !progressLock(shopType, item.temShop);
  const isReduced = ({ temShop }: ShopItemData) => temShop.discount !== NO_DISCOUNT;
  const forSale = goods.filter(isForSale);
  return forSale.find(isReduced) ?? forSale[0] ?? goods[0];
}
