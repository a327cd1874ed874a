import { canPay } from '../core/costs';
import { goesOn } from '../core/goesOn';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { ColorGoldSwitchType } from '../player/ColorGoldSwitchType';
import { RechargeLogic } from '../shop/RechargeLogic';
import { payOrSource, showPrice } from '../ui/widgets/costLine';
import { CLAIMABLE, CLAIMED, WAITING } from './ActivityItemInfo';
import { isStart } from './runningActivities';

type StateButton = UiOf<'Activity/state_button'>;

const FOR_SALE = 3;

/** What an open row offers instead of its reward. */
export interface WayOn {
  title?: string;
  /** Nothing, when nothing can be done about it here. */
  go: (() => void) | null;
}

/** A button that claims; it leads on while nothing can be claimed, and rests in the end. */
export function drawStateButton(button: StateButton, status: number, { title, go }: WayOn, claim: () => void): void {
  const texts: Record<number, string> = {
    [WAITING]: title ?? TemplateReader.getLanguageById(go ? Text.GO : Text.NOT_REACHED),
    [CLAIMABLE]: TemplateReader.getLanguageById(Text.CLAIM),
    [CLAIMED]: TemplateReader.getLanguageById(Text.CLAIMED),
  };
  const leadOn = go && (() => void (goesOn() || go()));
  const press = [leadOn, claim, null][status] ?? null;
  look(button, status, texts[status], press);
  button.showRedPoint(status === CLAIMABLE);
}

/** Something that is sold for money, or for a thing in the game. */
export interface Sale {
  /** A row of `RECHARGE`, and what tells the server what is bought. */
  product?: number;
  /** Nothing, when the player has still to choose. */
  ext?: string | (() => string | null);
  /** Takes the price in money, in place of the bare price. */
  text?: TextId;
  /** "type:id:count", with what a press asks of the server once the player can pay. */
  cost?: string;
  buy?: () => void;
  /** The event that sells it: nobody is asked for money before it begins. */
  activityId?: number;
  /** What stands there once it is taken. */
  taken?: TextId;
}

/** A button with a price. What money has paid for may wait to be claimed. */
export function drawSaleButton(button: StateButton, status: number, sale: Sale, claim: () => void = () => {}): void {
  const { product = 0, ext = '', text = 0, cost = '', buy, activityId, taken = Text.CLAIMED } = sale;
  if (status !== WAITING) {
    drawStateButton(button, status, { go: null }, claim);
    if (status === CLAIMED) button.text = TemplateReader.getLanguageById(taken);
  } else if (product) {
    const price = TemplateReader.getTemplateById(TemplateReader.RECHARGE, product)?.num ?? 0;
    const title = text ? TemplateReader.getLanguageById2(text, price) : priceOf(product);
    look(button, FOR_SALE, title, () => {
      // Whoever claims one after the other doesn't mean to pay.
      if (goesOn()) return;
      const order = typeof ext === 'function' ? ext() : ext;
      if (order !== null) RechargeLogic.sendPlayerRechargeReq({ id: product, ext: order });
    });
    CharData.updateColorGoldButton(ColorGoldSwitchType.ColorGoldSwitchType_DEFAULT, product, button, price);
  } else if (cost) {
    look(button, FOR_SALE, '', () => {
      if (activityId && !isStart(activityId)) prompt(Text.EVENT_CLOSED);
      else if (payOrSource(cost)) buy?.();
    });
    showCostOn(button, cost);
  } else if (buy) {
    look(button, CLAIMABLE, TemplateReader.getLanguageById(Text.FREE), buy);
  } else {
    drawStateButton(button, status, { go: null }, claim);
  }
}

/** A price in things of the game: one that the player can't pay stands in red. */
export function showCostOn(button: StateButton, cost: string): void {
  const lacks = !canPay(cost);
  button.setPage('c_state', lacks ? 0 : FOR_SALE);
  button.setPage('c_lable', 1);
  const label = button.getChild('costLabel');
  label.setPage('c_lacks', lacks ? 1 : 0);
  showPrice(label, cost);
}

/** What a product cost before, or is worth, in what the player pays with. */
export function formerPriceOf(product: number, price: number): string {
  if (CharData.isColorGoldSwitch()) return String(CharData.getRMBExchangeColorGold(price));
  return `${TemplateReader.getTemplateById(TemplateReader.RECHARGE, product)?.symbol ?? ''}${price}`;
}

/** The price of a product in money. */
export function priceOf(product: number): string {
  const row = TemplateReader.getTemplateById(TemplateReader.RECHARGE, product);
  return row ? `${row.symbol}${row.num}` : '0';
}

function look(button: StateButton, state: number, title: string, press: (() => unknown) | null): void {
  button.setPage('c_state', state);
  button.setPage('c_lable', 0);
  button.getChild('title').text = title;
  button.enabled = !!press;
  button.showRedPoint(false);
  button.offAll(button);
  if (press) button.onClick(button, press);
}
