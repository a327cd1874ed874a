import { costCount } from '../core/costs';
import { TemplateReader, type RowOf } from '../core/TemplateReader';
import { LegionData } from '../legion/LegionData';
import { slotContent } from '../ui/widgets/slotContent';
import { type Counts, priceOf, purchasesLeft } from './shopRules';

export type ShopRow = RowOf<typeof TemplateReader.SHOP>;
export type ShopTypeRow = RowOf<typeof TemplateReader.SHOP_TYPE>;

/** Name and quality of the goods, which may be an item, a hero or a troop type. */
export function soldGoods(row: ShopRow): { name: string; quality: number } {
  const [kind, id] = row.item.split(':').map(Number);
  const { name, quality, markQuality } = slotContent(kind, id);
  return { name, quality: quality || markQuality };
}

/** Id of the item that a row sells. */
export const soldItem = (row: ShopRow) => Number(row.item.split(':')[1]);
/** Id of the item with which a row is paid. */
export const costItem = (row: ShopRow) => Number(row.cost.split(':')[1]);
/** Price of `count` pieces, as an amount of `costItem`. `factor` is the price factor of discount cards. */
export const costOf = (row: ShopRow, count = 1, factor = 1) => costCount(priceOf(row, count, factor));

export interface WireItem {
  shopId: number;
  todayTimes: number;
  historyTimes: number;
  weekTimes: number;
  status: number;
}

/** A row of the shop table that is on sale, and how often the player has bought it. */
export class ShopItemData implements Counts {
  readonly shopId: number;
  /** How often the player has bought this row today. */
  buyNum = 0;
  historyTimes = 0;
  weekTimes = 0;
  /** 1: sold out. Only read for rows without a purchase limit. */
  status = 0;
  readonly temShopShop: ShopTypeRow | undefined;

  constructor(readonly temShop: ShopRow) {
    this.shopId = temShop.id;
    this.temShopShop = TemplateReader.getTemplateById(TemplateReader.SHOP_TYPE, temShop.type);
  }

  update({ todayTimes, historyTimes, weekTimes, status }: WireItem): void {
    this.buyNum = todayTimes;
    this.historyTimes = historyTimes;
    this.weekTimes = weekTimes;
    this.status = status;
  }

  get isLegionLevelReached(): boolean {
    return LegionData.inst.m_nLevel >= this.temShop.factionLv;
  }

  /** How many pieces the player can buy now. */
  getCurTimes(): number {
    if (!this.isLegionLevelReached) return 0;
    const hasRefreshes = Number(this.temShopShop?.refresh) > 0;
    return purchasesLeft(this.temShop, this, hasRefreshes);
  }

  isBuy(): boolean {
    return this.getCurTimes() > 0;
  }
}

/**
 * Order of the legion's goods: those that the legion's level allows to buy, then locked ones by the level that they
 * need.
 */
export function byLegionLevel(a: ShopItemData, b: ShopItemData): number {
  if (a.isLegionLevelReached !== b.isLegionLevelReached) return a.isLegionLevelReached ? -1 : 1;
  return a.isLegionLevelReached ? 0 : a.temShop.factionLv - b.temShop.factionLv;
}
