/*
 * Lets the player pick a count for one shop row and starts the purchase. `onDisplay` finds the
 * row, then `showGoods` sets the highest and the first count, and `updata` writes the cost of the
 * current count. Prices come from `priceOf`, which applies the record's discount, so the row and
 * the record must be set before anything is drawn.
 */
import { ComFunConfig } from '../core/ComFunConfig';
import { numberSetting } from '../core/numberSetting';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { nameItem } from '../items/names';
import { ComSlot } from '../ui/widgets/ComSlot';
import { CountWindow } from '../ui/widgets/CountWindow';
import { canAfford, confirmPurchase } from './buying';
import { costItem, costOf, type ShopRow, soldGoods } from './ShopItemData';
import type { ShopBuyWndData } from './ShopBuyWndData';
import { limitOf } from './shopRules';

const LEFT_TEXT = 106063;

/** Window to choose how many pieces to buy or use, up to what the limits and the player's money allow. */
export class ShopBuyWnd extends CountWindow<ShopBuyWndData, 'Shop/ShopBuy'> {
  private row!: ShopRow;

  constructor() {
    super('Shop/ShopBuy');
  }

  /**
   * A row in the record takes precedence over the table lookup by `shopId`. Without either,
   * returns false before the base class or the fields are touched.
   */
  override onDisplay(record: ShopBuyWndData): boolean {
    const row = record.temShop ?? TemplateReader.getTemplateById(TemplateReader.SHOP, record.shopId);
    if (!row) return false;
    super.onDisplay(record);
    this.record = record;
    this.row = row;
    this.showGoods();
    return true;
  }

  protected get costId(): number {
    return costItem(this.row);
  }

  /**
   * A discount of 0 or less counts as none and gives the factor 1.
   */
  private get priceFactor(): number {
    return this.record.discount > 0 ? this.record.discount : 1;
  }

  protected priceOf(count: number): number {
    return costOf(this.row, count, this.priceFactor);
  }

  /** Shows the goods and how many pieces the player can buy or use. */
  private showGoods(): void {
    const { view, record, row } = this;
    const { asksForCount: isForUse } = this;
    const hasDiscount = this.priceFactor !== 1;
    view.setPage('cBuyUse', isForUse);
    view.setPage('c1', hasDiscount);
    nameItem(view.getChild('text_name'), soldGoods(row));
    ComSlot.setComSlot(view.getChild('btn_icon'), row.item, true).setOnClick(true);
    view.getChild('lod_money_icon1').url = ResConfig.getUItemIconUrl(this.costId);
    const limit = limitOf(row, record);
    const mostToBuy = mostOf(limit?.left, record.maxNum);
    // For use, the setting alone caps the count; the row's limit and `maxNum` play no part.
    this.m_curLeftNum = isForUse ? numberSetting(Setting.MOST_USED_AT_ONCE) : mostToBuy;
    // Starts at one piece, or at 0 when none is left.
    this.m_numBuy = Math.min(1, this.m_curLeftNum);
    view.getChild('text_have').text = limit
      ? TemplateReader.getLanguageById2(LEFT_TEXT, this.m_curLeftNum, limit.most)
      : '';
    this.updata();
  }

  override updata(): void {
    super.updata();
    // This cost leaves out `priceFactor`, unlike `priceOf`, so it is the price before the
    // discount.
    this.view.getChild('text_costGold1').text = ComFunConfig.frameValue2(costOf(this.row, this.m_numBuy));
  }

  /**
   * Stops if the player cannot pay for even one piece; the total for all pieces goes to
   * `confirmPurchase`.
   */
  protected buy(buyTimes: number): void {
    const { record, row } = this;
    if (!canAfford(row, this.priceOf(1))) return;
    const { shopType, shopId, isPayCard: flowerCard, flight } = record;
    confirmPurchase(row, this.priceOf(buyTimes), { shopType, shopId, buyTimes, flowerCard }, flight);
  }
}

/**
 * Most pieces that can be bought. `left` is undefined for a row without limits: then only the caller's limit `allowed`
 * counts.
 */
function mostOf(left: number | undefined, allowed: number | undefined): number {
  // With 5 left, an allowed 3 gives 3, while an allowed 0 or undefined gives 5. Without a row
  // limit, an allowed 8 gives 8 and undefined gives 1.
  if (left === undefined) return allowed ?? 1;
  const isLimitedByCaller = allowed !== undefined && allowed > 0;
  return isLimitedByCaller ? Math.min(left, allowed) : left;
}
