import { GameDataConfig as D } from '../core/GameDataConfig';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiObject } from '../engine/ui/UiObject';
import { CampData } from '../hero/troops/CampData';
import { HeroData } from '../hero/heroes/HeroData';
import { BagData } from '../items/BagData';
import { itemRow } from '../items/itemRow';
import { LegionData } from '../legion/LegionData';
import { buyGoods } from './buying';
import { drawGoods, type GoodsCell, type Lock } from './goodsCell';
import { type ShopItemData, soldItem } from './ShopItemData';

const LEGION_LEVEL_TEXT = 601280;
const NO_LEGION_TEXT = 108218;
const HIGHEST_STAR_TEXT = 919022;
const LOCKED = 2;
const ITEM = 3;
const WITH_FRAGMENTS: readonly number[] = [D.SHOP_TYPE_FACTION, D.SHOP_TYPE_ARMY];

/** Pages of the controller "c_have", which shows whether the player owns the troop type and has all its stars. */
const OWNED = 0;
const NOT_OWNED = 1;
const COMPLETE = 2;

interface Bar {
  max: number;
  value: number;
  text: string;
}

/** Draws the rows of the legion's shop and of the troop shop. */
export class ShopUtil {
  private static _inst: ShopUtil | null = null;

  static get inst(): ShopUtil {
    return (ShopUtil._inst ??= new ShopUtil());
  }

  private m_aryHeroNeedItem = new Set<number>();

  setHeroNeedItem(): void {
    this.m_aryHeroNeedItem = new Set(HeroData.getActiveHeroNeedItem());
  }

  isHeroNeed(itemId: number | string): boolean {
    return this.m_aryHeroNeedItem.has(Number(itemId));
  }

  setShopItem(item: ShopItemData, cell: GoodsCell, shopType: number): void {
    const sold = soldItem(item.temShop);
    const lock: Lock | null = item.isLegionLevelReached
      ? null
      : { page: LOCKED, text: TemplateReader.getLanguageById2(LEGION_LEVEL_TEXT, item.temShop.factionLv) };
    drawGoods(cell, item, {
      shopType,
      lock,
      isNeeded: this.isHeroNeed(sold),
      buy: () => this.onClickBuy(item, cell.getChild('com_slot'), shopType),
    });
    if (!WITH_FRAGMENTS.includes(shopType) || lock) return;
    const row = itemRow(sold);
    const bar = cell.getChild('bar_progress');
    if (Number(row?.type) !== D.ITEM_TYPE_ARMY_FRAGMENT) return;
    bar.visible = true;
    cell.setPage('c_bar', 1);
    const isComplete = this.setSoulBar(sold, bar) === 1;
    cell.setPage(
      'c_have',
      isComplete ? COMPLETE : CampData.inst.getCamp(Number(row!.data))?.islock === 1 ? OWNED : NOT_OWNED,
    );
    if (!isComplete) return;
    cell.getChild('btn_OK').title = TemplateReader.getLanguageById(Text.HIGHEST_STAR);
    cell.getChild('btn_OK').enabled = false;
  }

  /**
   * Shows how many fragments the player has, and how many the next star needs. For a troop type that he does not own,
   * shows how many he needs to get it. Returns 1 if there is no further star.
   */
  setSoulBar(itemId: number, bar: Bar): 0 | 1 {
    const troopId = Number(itemRow(itemId)?.data);
    const needed = fragmentsNeeded(troopId);
    const held = BagData.inst.getItemNum(itemId);
    bar.max = needed ?? 1;
    bar.value = needed === null ? 1 : held;
    bar.text = needed === null ? TemplateReader.getLanguageById(HIGHEST_STAR_TEXT) : `${held}/${needed}`;
    return needed === null ? 1 : 0;
  }

  onClickBuy(item: ShopItemData, from: UiObject, shopType: number): void {
    if (item.temShop.factionLv > 0 && !LegionData.isHaveLegion()) prompt(NO_LEGION_TEXT);
    else buyGoods({ item, shopType, from });
  }

  /** Order: rows that the legion's level allows to buy, then locked rows by the level that they need. */
  onSortShopFaction(a: ShopItemData, b: ShopItemData): number {
    if (a.isLegionLevelReached !== b.isLegionLevelReached) return a.isLegionLevelReached ? -1 : 1;
    const later = a.isLegionLevelReached ? 0 : a.temShop.factionLv - b.temShop.factionLv;
    return later || a.temShop.sort - b.temShop.sort;
  }
}

/**
 * Fragments needed for the next star or, if the player does not own the troop type, to get it. Null if it has all its
 * stars.
 */
function fragmentsNeeded(troopId: number): number | null {
  const troop = CampData.inst.getCamp(troopId);
  if (troop?.islock === 1) {
    const star = TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, troop.star + 1);
    return star ? CampData.inst.getArmySoulNum(troop, star) : null;
  }
  const row = TemplateReader.getTemplateById(TemplateReader.ARMY, troopId);
  const fragments = row
    ? CampData.inst.beActived(row).filter(({ itemType, itemId }) => itemType === ITEM && isFragment(itemId))
    : [];
  return fragments.at(-1)?.itemNum ?? 0;
}

function isFragment(itemId: number): boolean {
  const row = itemRow(itemId);
  return Number(row?.type) === D.ITEM_TYPE_ARMY_FRAGMENT && Number(row?.funid) === 1;
}
