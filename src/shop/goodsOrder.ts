import { GameDataConfig as D } from '../core/GameDataConfig';
import { LegionData } from '../legion/LegionData';
import { type ShopItemData, byLegionLevel } from './ShopItemData';
import { ShopLogic } from './ShopLogic';
import { hasFixedGoods } from './shopTypes';

/** Sorts the goods of a shop, those that the player can buy first. Other goods than fixed ones keep their order. */
export function sortGoods(shopType: number): void {
  if (!hasFixedGoods(shopType)) return;
  const order = shopType === D.SHOP_TYPE_FACTION ? sortLegionFunction : sortFunction;
  ShopLogic.inst.m_mapShopData.get(shopType)?.aryItem.sort(order);
}

export function sortFunction(a: ShopItemData, b: ShopItemData): number {
  return Number(b.isBuy()) - Number(a.isBuy()) || a.shopId - b.shopId;
}

/**
 * Order of the legion's shop: rows that the legion's level allows to buy, then rows that are shown but locked, then
 * hidden rows.
 */
function sortLegionFunction(a: ShopItemData, b: ShopItemData): number {
  const level = LegionData.inst.m_nLevel;
  const isShown = ({ temShop }: ShopItemData) => level >= temShop.factionShowLv;
  if (isShown(a) !== isShown(b)) return isShown(a) ? -1 : 1;
  if (!isShown(a)) return a.shopId - b.shopId;
  return byLegionLevel(a, b) || sortFunction(a, b);
}
