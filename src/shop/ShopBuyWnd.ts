import { ComFunConfig } from '../core/ComFunConfig';
import { costCount } from '../core/costs';
import { GameDataConfig } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { itemRow } from '../items/itemRow';
import { nameItem } from '../items/names';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { canAfford, confirmPurchase } from './buying';
import { costItem, type ShopRow, soldItem } from './ShopItemData';
import type { ShopBuyWndData } from './ShopBuyWndData';
import { cardPrice, limitOf } from './shopRules';

const LEFT = 106063;
const USE = 1;
const TOO_EXPENSIVE = '#ff0000';

/** How many to buy: up to what the limits and the money allow. */
export class ShopBuyWnd extends QF_Window<'Shop/ShopBuy'> {
  private record!: ShopBuyWndData;
  private row!: ShopRow;
  private m_numBuy = 1;
  private m_curLeftNum = 1;
  private m_PlayerMoney = 0;

  constructor() {
    super('Shop/ShopBuy');
    const { view } = this;
    view.getChild('btn_add').onClick(this, () => this.onClickAdd(1));
    view.getChild('btn_plus10').onClick(this, () => this.onClickAdd(10));
    view.getChild('btn_lessen').onClick(this, () => this.onClickLessen(1));
    view.getChild('btn_min10').onClick(this, () => this.onClickLessen(10));
    view.getChild('btn_return').onClick(this, this.closeInterfaceAndRestore);
    view.getChild('btn_Ok').onClick(this, this.onClickOK);
  }

  override onDisplay(record: ShopBuyWndData): boolean {
    const row = record.temShop ?? TemplateReader.getTemplateById(TemplateReader.SHOP, record.shopId);
    if (!row) return false;
    super.onDisplay(record);
    this.record = record;
    this.row = row;
    this.fill();
    return true;
  }

  override onHide(): void {
    super.onHide();
    if (this.record) this.record.onCallbackOK = null;
  }

  private get isUse(): boolean {
    return this.record.type === USE;
  }

  private get costId(): number {
    return costItem(this.row);
  }

  private get factor(): number {
    return this.record.discount > 0 ? this.record.discount : 1;
  }

  /** Of one piece, with its discount. */
  private get price(): number {
    return cardPrice(costCount(this.row.cost), this.factor);
  }

  private get affordable(): number {
    return this.price > 0 ? Math.floor(this.m_PlayerMoney / this.price) : Infinity;
  }

  private fill(): void {
    const { view, record, row } = this;
    const item = itemRow(soldItem(row));
    view.setPage('cBuyUse', this.isUse ? 1 : 0);
    view.setPage('c1', this.factor === 1 ? 0 : 1);
    nameItem(view.getChild('text_name'), item);
    ComSlot.setComSlot(view.getChild('btn_icon'), row.item, true).setOnClick(true);
    view.getChild('lod_money_icon').url = view.getChild('lod_money_icon1').url = ResConfig.getUItemIconUrl(this.costId);
    this.m_PlayerMoney = ManageBasis.CharData.getResValue(this.costId);
    const limit = limitOf(row, record);
    this.m_curLeftNum = this.isUse ? numberSetting(Setting.MOST_USED_AT_ONCE) : mostOf(limit?.left, record.maxNum);
    this.m_numBuy = Math.min(1, this.m_curLeftNum);
    view.getChild('text_have').text = limit ? TemplateReader.getLanguageById2(LEFT, this.m_curLeftNum, limit.most) : '';
    this.updata();
  }

  onClickAdd(step: number): void {
    const { m_curLeftNum: most, affordable } = this;
    const wanted = this.m_numBuy + step;
    const allowed = Math.min(wanted, most);
    this.m_numBuy = Math.min(allowed, affordable);
    if (allowed > affordable) {
      if (this.isUse && !affordable) prompt(Text.PAYS_FOR_NONE);
      else prompt(Text.NOT_ENOUGH_OF, itemRow(this.costId)?.name);
    } else if (wanted > most) {
      prompt(Text.NONE_LEFT_FOR_YOU);
    }
    if (!this.isUse) this.m_numBuy = Math.max(this.m_numBuy, Math.min(1, most));
    this.updata();
  }

  onClickLessen(step: number): void {
    this.m_numBuy = Math.max(this.m_numBuy - step, Math.min(1, this.m_curLeftNum));
    this.updata();
  }

  updata(): void {
    const { view, m_numBuy: count } = this;
    const bar = view.getChild('bar_num');
    bar.max = this.m_curLeftNum;
    bar.value = count;
    view.getChild('text_num').text = String(count);
    const total = this.price * count;
    const isCovered = this.m_PlayerMoney >= total;
    const text = view.getChild('text_costGold');
    text.text = ComFunConfig.frameValue2(total);
    text.color = isCovered ? GameDataConfig.RGB_C_WHITE : TOO_EXPENSIVE;
    view.getChild('text_costGold1').text = ComFunConfig.frameValue2(costCount(this.row.cost) * count);
    view.getChild('btn_Ok').enabled = isCovered && count > 0;
  }

  onClickOK(): void {
    const { record, row, m_numBuy: buyTimes } = this;
    if (buyTimes < 1) return;
    if (this.isUse) {
      const done = record.onCallbackOK;
      record.onCallbackOK = null;
      record.useNum = buyTimes;
      done?.run();
    } else if (canAfford(row, this.price)) {
      const { shopType, shopId, isPayCard: flowerCard, flight } = record;
      confirmPurchase(row, this.price * buyTimes, { shopType, shopId, buyTimes, flowerCard }, flight);
    }
    this.closeInterface();
  }
}

/** A row without limits is bounded by its caller alone. */
function mostOf(left: number | undefined, allowed: number | undefined): number {
  if (left === undefined) return allowed ?? 1;
  return allowed && allowed > 0 ? Math.min(left, allowed) : left;
}
