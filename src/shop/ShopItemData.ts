import { costCount } from '../core/costs';
import { TemplateReader, type RowOf } from '../core/TemplateReader';
import { LegionData } from '../legion/LegionData';
import { slotContent } from '../ui/widgets/slotContent';
import { type Counts, priceOf, purchasesLeft } from './shopRules';

export type ShopRow = RowOf<typeof TemplateReader.SHOP>;
export type ShopTypeRow = RowOf<typeof TemplateReader.SHOP_TYPE>;

/** What a row sells is called so, also where it is no item. */
export function soldGoods(row: ShopRow): { name: string; quality: number } {
  const [kind, id] = row.item.split(':').map(Number);
  const { name, quality, piece } = slotContent(kind, id);
  return { name, quality: quality || piece };
}

/** The item that a row sells, and the one that pays for it. */
export const soldItem = (row: ShopRow) => Number(row.item.split(':')[1]);
export const costItem = (row: ShopRow) => Number(row.cost.split(':')[1]);
/** How much of that so many pieces cost. */
export const costOf = (row: ShopRow, count = 1, factor = 1) => costCount(priceOf(row, count, factor));

export interface WireItem {
  shopId: number;
  todayTimes: number;
  historyTimes: number;
  weekTimes: number;
  status: number;
}

/** One row on sale, and how often the player has bought it. */
export class ShopItemData implements Counts {
  readonly shopId: number;
  /** Today. */
  buyNum = 0;
  historyTimes = 0;
  weekTimes = 0;
  /** 1: a row without limits is sold out. */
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

  getCurTimes(): number {
    return this.isLegionLevelReached ? purchasesLeft(this.temShop, this, Number(this.temShopShop?.refresh) > 0) : 0;
  }

  isBuy(): boolean {
    return this.getCurTimes() > 0;
  }
}
