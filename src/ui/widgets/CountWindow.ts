import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { itemName } from '../../core/names';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Text } from '../../core/texts';
import type { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../framework/QF_Window';

/** Value of `type` in the record. */
const ASKS_FOR_COUNT = 1;
const TOO_EXPENSIVE_COLOR = '#ff0000';

interface CountRecord {
  /** 1: `onCallbackOK` receives the count in `useNum`, and nothing is bought. */
  type: number;
  useNum: number;
  onCallbackOK: Callback | null;
}

/**
 * Window in which the player chooses a number, limited by the remaining stock and his money. Subclasses say what is
 * sold at which price, and buy it. Other panels can open the window only to ask for a number (`asksForCount`).
 */
export abstract class CountWindow<
  R extends CountRecord,
  K extends 'Shop/ShopBuy' | 'Common/Com_ShopBuy',
> extends QF_Window<K> {
  protected record!: R;
  /** The chosen number. */
  protected m_numBuy = 1;
  /** How many are still available. Set by subclasses. */
  protected m_curLeftNum = 1;
  /** Whether the player has changed the count. Subclasses then keep it when his money changes. */
  protected isCountChosen = false;

  constructor(component: K) {
    super(component);
    const { counter } = this;
    counter.getChild('btn_add').onClick(this, () => this.onClickAdd(1));
    counter.getChild('btn_plus10').onClick(this, () => this.onClickAdd(10));
    counter.getChild('btn_lessen').onClick(this, () => this.onClickLessen(1));
    counter.getChild('btn_min10').onClick(this, () => this.onClickLessen(10));
    counter.getChild('btn_return').onClick(this, this.closeInterfaceAndRestore);
    counter.getChild('btn_Ok').onClick(this, this.onClickOK);
  }

  /** The components 'Shop/ShopBuy' and 'Common/Com_ShopBuy' have the same children, so one type is enough for both. */
  private get counter(): UiOf<'Common/Com_ShopBuy'> {
    return this.view as UiOf<'Common/Com_ShopBuy'>;
  }

  protected abstract get costId(): number;
  /** Total price of `count` items. */
  protected abstract priceOf(count: number): number;
  protected abstract buy(count: number): void;

  protected override belongingsChanged(): void {
    this.updata();
  }

  /** Whether the window only asks for a number and passes it to the caller. Nothing is bought then. */
  protected get asksForCount(): boolean {
    return this.record.type === ASKS_FOR_COUNT;
  }

  protected get m_PlayerMoney(): number {
    return ManageBasis.CharData.getResValue(this.costId);
  }

  /** The highest number that is still available and that the player can pay. */
  protected get affordable(): number {
    const { m_PlayerMoney: money } = this;
    // Prices can rise with the number, so halve the range until one number is left.
    let lowest = 0;
    let highest = this.m_curLeftNum;
    while (lowest < highest) {
      const middle = Math.ceil((lowest + highest) / 2);
      if (this.priceOf(middle) > money) highest = middle - 1;
      else lowest = middle;
    }
    return lowest;
  }

  /** Raises the number as far as the stock and the player's money allow. A message says which of them is the limit. */
  onClickAdd(step: number): void {
    this.isCountChosen = true;
    const { m_curLeftNum: stock, affordable } = this;
    const wanted = this.m_numBuy + step;
    const allowed = Math.min(wanted, stock, affordable);
    // A player who cannot pay for one item still sees its price, in red.
    this.m_numBuy = this.asksForCount ? allowed : Math.max(allowed, this.leastShownCount);

    const isMoneyTheLimit = affordable < Math.min(wanted, stock);
    if (isMoneyTheLimit && this.asksForCount && affordable === 0) prompt(Text.PAYS_FOR_NONE);
    else if (isMoneyTheLimit) prompt(Text.NOT_ENOUGH_OF, itemName(this.costId));
    else if (wanted > stock) prompt(Text.NONE_LEFT_FOR_YOU);
    this.updata();
  }

  /** Only without any stock, the window shows 0. */
  private get leastShownCount(): number {
    return Math.min(1, this.m_curLeftNum);
  }

  /** Lowers the number, but not below 1. */
  onClickLessen(step: number): void {
    this.isCountChosen = true;
    this.m_numBuy = Math.max(this.m_numBuy - step, this.leastShownCount);
    this.updata();
  }

  /** Shows the chosen number and its price. The price is red if the player cannot pay it. */
  updata(): void {
    const { counter, m_numBuy: count } = this;
    const bar = counter.getChild('bar_num');
    bar.max = this.m_curLeftNum;
    bar.value = count;
    counter.getChild('text_num').text = String(count);
    counter.getChild('lod_money_icon').url = ResConfig.getUItemIconUrl(this.costId);
    const price = this.priceOf(count);
    const canPay = this.m_PlayerMoney >= price;
    const priceField = counter.getChild('text_costGold');
    priceField.text = ComFunConfig.frameValue2(price);
    priceField.color = canPay ? GameDataConfig.RGB_C_WHITE : TOO_EXPENSIVE_COLOR;
    counter.getChild('btn_Ok').enabled = canPay && count > 0;
  }

  /** Buys the chosen number, or passes it to the caller. */
  onClickOK(): void {
    const { record, m_numBuy: count } = this;
    if (count < 1) return;
    if (this.asksForCount) {
      record.useNum = count;
      record.onCallbackOK?.run();
    } else this.buy(count);
    this.closeInterface();
  }

  override onHide(): void {
    super.onHide();
    if (this.record) this.record.onCallbackOK = null;
  }
}
