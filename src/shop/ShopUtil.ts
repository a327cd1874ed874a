import { GameDataConfig as D } from '../core/GameDataConfig';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiObject } from '../engine/ui/UiObject';
import { CampData } from '../hero/troops/CampData';
import { HeroData } from '../hero/heroes/HeroData';
import { ArmyClassData } from '../hero/troops/ArmyClassData';
import { BagData } from '../items/BagData';
import { itemRow } from '../items/itemRow';
import { LegionData } from '../legion/LegionData';
import { buyGoods } from './buying';
import { drawGoods, type GoodsCell, TroopState } from './goodsCell';
import { type ShopItemData, soldItem, byLegionLevel } from './ShopItemData';
import { Availability } from './shopProgress';

const LEGION_LEVEL_TEXT = 601280;
const NO_LEGION_TEXT = 108218;
const HIGHEST_STAR_TEXT = 919022;
const COST_IS_ITEM = 3;
/** `islock` of a troop type that the player owns. */
const OWNED = 1;
/** Shops that sell fragments of troop types, which the player collects to get a troop type and to raise its stars. */
const WITH_FRAGMENTS: readonly number[] = [D.SHOP_TYPE_FACTION, D.SHOP_TYPE_ARMY];

interface Bar {
  max: number;
  value: number;
  text: string;
}

/**
 * Draws the goods of shops (`setShopItem`). Goods of the legion's shop are locked until the legion has the level that they
 * need. For fragments of a troop type, which the player collects to get it and to raise its stars, a bar shows how many he has
 * and needs (`setSoulBar`).
 */
export class ShopUtil {
  private static _inst: ShopUtil | null = null;

  static get inst(): ShopUtil {
    return (ShopUtil._inst ??= new ShopUtil());
  }

  /** Ids of items that the player's heroes need for their training. */
  private m_aryHeroNeedItem = new Set<number>();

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
    if (isTroopFragment && !isLocked && WITH_FRAGMENTS.includes(shopType)) this.showTroopProgress(cell, itemId);
  }

  /** Shows how many fragments of a troop type the player has. If it has all its stars, he cannot buy more fragments. */
  private showTroopProgress(cell: GoodsCell, fragment: number): void {
    const bar = cell.getChild('bar_progress');
    const hasAllStars = this.setSoulBar(fragment, bar) === 1;
    // Some troop types are called by research, so no number of fragments brings them.
    const hasGoal = bar.max > 0;
    bar.visible = hasGoal;
    cell.setPage('c_bar', hasGoal);
    const troop = CampData.inst.getCamp(troopOfFragment(fragment));
    const ownership = isOwned(troop) ? TroopState.OWNED : TroopState.NOT_OWNED;
    cell.setPage('c_have', hasAllStars ? TroopState.COMPLETE : ownership);
    if (!hasAllStars) return;
    cell.getChild('btn_OK').title = TemplateReader.getLanguageById(Text.HIGHEST_STAR);
    cell.getChild('btn_OK').enabled = false;
  }

  /**
   * Shows how many fragments of a troop type the player has, and how many he needs to get it or its next star. Returns 1
   * if it has all its stars, otherwise 0.
   */
  setSoulBar(itemId: number, bar: Bar): 0 | 1 {
    const needed = fragmentsNeeded(troopOfFragment(itemId));
    const hasAllStars = needed === null;
    if (hasAllStars) {
      bar.max = 1;
      bar.value = 1;
      bar.text = TemplateReader.getLanguageById(HIGHEST_STAR_TEXT);
      return 1;
    }
    const owned = BagData.inst.getItemNum(itemId);
    bar.max = needed;
    bar.value = owned;
    bar.text = `${owned}/${needed}`;
    return 0;
  }

  onClickBuy(item: ShopItemData, from: UiObject, shopType: number): void {
    const isForMembers = item.temShop.factionLv > 0;
    if (isForMembers && !LegionData.isHaveLegion()) prompt(NO_LEGION_TEXT);
    else buyGoods({ item, shopType, from });
  }

  /** Order: rows that the legion's level allows to buy, then locked rows by the level that they need. */
  onSortShopFaction(a: ShopItemData, b: ShopItemData): number {
    return byLegionLevel(a, b) || a.temShop.sort - b.temShop.sort;
  }
}

/** The troop type that the player gets for collecting these fragments. */
const troopOfFragment = (itemId: number): number => Number(itemRow(itemId)?.data);

const isOwned = (troop: ArmyClassData | null | undefined): troop is ArmyClassData => troop?.islock === OWNED;

/**
 * Fragments needed for the next star or, if the player does not own the troop type, to get it. Null if it has all its
 * stars.
 */
function fragmentsNeeded(troopId: number): number | null {
  const troop = CampData.inst.getCamp(troopId);
  if (!isOwned(troop)) return fragmentsToGet(troopId);
  const nextStar = TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, troop.star + 1);
  return nextStar ? CampData.inst.getArmySoulNum(troop, nextStar) : null;
}

/** How many fragments bring a troop type; 0 if the player cannot get it for fragments. */
function fragmentsToGet(troopId: number): number {
  const row = TemplateReader.getTemplateById(TemplateReader.ARMY, troopId);
  const waysToGet = row ? CampData.inst.beActived(row) : [];
  const costInFragments = waysToGet.findLast(({ itemType, itemId }) => itemType === COST_IS_ITEM && isFragment(itemId));
  return costInFragments?.itemNum ?? 0;
}

function isFragment(itemId: number): boolean {
  const row = itemRow(itemId);
  return Number(row?.type) === D.ITEM_TYPE_ARMY_FRAGMENT && Number(row?.funid) === 1;
}
