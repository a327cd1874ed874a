import { GameDataConfig as D } from '../core/GameDataConfig';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import type { UiObject } from '../engine/ui/UiObject';
import { HeroData } from '../hero/heroes/HeroData';
import { itemRow } from '../items/itemRow';
import { LegionData } from '../legion/LegionData';
import { buyGoods } from './buying';
import { drawGoods, type GoodsCell } from './goodsCell';
import { type ShopItemData, soldItem, byLegionLevel } from './ShopItemData';
import { Availability } from './shopProgress';
import { showTroopProgress } from './troopFragments';

const LEGION_LEVEL_TEXT = 601280;
const NO_LEGION_TEXT = 108218;
/** Shops that sell fragments of troop types, which the player collects to get a troop type and to raise its stars. */
const WITH_FRAGMENTS: readonly number[] = [D.SHOP_TYPE_FACTION, D.SHOP_TYPE_ARMY];

/** Draws the goods of the legion's shops and of the shop for troop types, and buys them. */
export class ShopUtil {
  private static _inst: ShopUtil | null = null;

  static get inst(): ShopUtil {
    return (ShopUtil._inst ??= new ShopUtil());
  }

  /** Ids of items that the player's heroes need for their training. Goods with such items are marked. */
  private m_aryHeroNeedItem = new Set<number>();

  /** Finds the items that the heroes need now. Call this before drawing a shop. */
  setHeroNeedItem(): void {
    this.m_aryHeroNeedItem = new Set(HeroData.getActiveHeroNeedItem());
  }

  isHeroNeed(itemId: number | string): boolean {
    return this.m_aryHeroNeedItem.has(Number(itemId));
  }

  /** Draws goods. They are locked until the player's legion reaches the level that they need. */
  setShopItem(item: ShopItemData, cell: GoodsCell, shopType: number): void {
    const itemId = soldItem(item.temShop);
    const needsLegionLevel = TemplateReader.getLanguageById2(LEGION_LEVEL_TEXT, item.temShop.factionLv);
    const isLocked = !item.isLegionLevelReached;
    drawGoods(cell, item, {
      shopType,
      lock: isLocked ? { page: Availability.LOCKED, text: needsLegionLevel } : null,
      isNeeded: this.isHeroNeed(itemId),
      buy: () => this.onClickBuy(item, cell.getChild('com_slot'), shopType),
    });
    const isTroopFragment = Number(itemRow(itemId)?.type) === D.ITEM_TYPE_ARMY_FRAGMENT;
    if (isTroopFragment && !isLocked && WITH_FRAGMENTS.includes(shopType)) showTroopProgress(cell, itemId);
  }

  /** Buys goods. Goods that need a legion level are only for members of a legion. */
  onClickBuy(item: ShopItemData, from: UiObject, shopType: number): void {
    const isForMembers = item.temShop.factionLv > 0;
    if (isForMembers && !LegionData.isHaveLegion()) prompt(NO_LEGION_TEXT);
    else buyGoods({ item, shopType, from });
  }

  /** Sorts the goods that the legion's level allows to buy before the locked ones. */
  onSortShopFaction(a: ShopItemData, b: ShopItemData): number {
    return byLegionLevel(a, b) || a.temShop.sort - b.temShop.sort;
  }
}
