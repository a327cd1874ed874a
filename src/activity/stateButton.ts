import { canPay } from '../core/costs';
import { GameDataConfig } from '../core/GameDataConfig';
import { isRepeatedTap } from '../core/isRepeatedTap';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { ColorGoldSwitchType } from '../player/ColorGoldSwitchType';
import { RechargeLogic } from '../shop/recharge/RechargeLogic';
import { payOrSource, showPrice } from '../ui/widgets/costLine';
import { CLAIMABLE, CLAIMED, WAITING } from './ActivityItemInfo';
import { isStart } from './runningActivities';
import { priceOf } from './productPrices';

// Buttons of rewards and offers. Both have a status: `WAITING`, `CLAIMABLE` or `CLAIMED`.
//
// `drawStateButton` draws the button of a reward: "Go" to the place where it is earned, "Claim", and at last "Claimed".
//
// `drawSaleButton` draws the button of an offer. While the offer is `WAITING`, the button shows the price. After a payment
// in money, the offer may become a reward that the player must still claim.

type StateButton = UiOf<'Activity/state_button'>;

/** Page of the controller `c_state` for a price. The first three pages are `WAITING` (grey), `CLAIMABLE` and `CLAIMED`. */
const FOR_SALE = 3;

/** What the button shows: pages of the controller `c_lable`. */
enum Label {
  TITLE,
  PRICE_IN_ITEMS,
}

/** What a button does while its reward cannot be claimed yet. */
export interface WayOn {
  title?: string;
  /** Opens the place where the reward is earned. Null disables the button. */
  go: (() => void) | null;
}

/**
 * Draws a button for a reward. Before the reward can be claimed, the button leads to the place where it is earned.
 * After the claim it is disabled.
 */
export function drawStateButton(button: StateButton, status: number, { title, go }: WayOn, claim: () => void): void {
  const texts: Record<number, string> = {
    [WAITING]: title ?? TemplateReader.getLanguageById(go ? Text.GO : Text.NOT_REACHED),
    [CLAIMABLE]: TemplateReader.getLanguageById(Text.CLAIM),
    [CLAIMED]: TemplateReader.getLanguageById(Text.CLAIMED),
  };
  const goUnlessRepeated = () => {
    // A player who claims one reward after the other must not leave the window by mistake.
    if (!isRepeatedTap()) go?.();
  };
  const actions: Record<number, (() => void) | null> = { [WAITING]: go && goUnlessRepeated, [CLAIMABLE]: claim };
  drawButton(button, status, texts[status], actions[status] ?? null);
  button.showRedPoint(status === CLAIMABLE);
}

/** An offer. It costs money (`product`), or items (`cost` and `buy`), or nothing (only `buy`). */
export interface Sale {
  /** Sends the request for an offer that costs items, when the player can pay for it, or for a free one. */
  buy?: () => void;
  /** Price in items, "type:id:count". */
  cost?: string;
  /** The activity that sells the offer. Before the activity begins, the offer cannot be bought with items. */
  activityId?: number;

  /** Product that is paid in money: its id in the table `RECHARGE`. */
  product?: number;
  /**
   * Text that is sent with the payment, so that the server knows what is bought. The function returns null while the
   * player still has to choose, and then no payment begins.
   */
  ext?: string | (() => string | null);
  /** Text with a placeholder for the price in money. Without it, the button shows only the price. */
  text?: TextId;

  /** Text on the button when the offer was taken. */
  taken?: TextId;
}

/** Draws the button of an offer, with its price or "Free" until the player has bought it. */
export function drawSaleButton(button: StateButton, status: number, sale: Sale, claim: () => void = () => {}): void {
  const { product, cost, buy, taken: takenText = Text.CLAIMED } = sale;
  if (status === WAITING) {
    if (product) return drawPayButton(button, product, sale);
    if (cost) return drawItemPriceButton(button, cost, sale);
    if (buy) return drawButton(button, CLAIMABLE, TemplateReader.getLanguageById(Text.FREE), buy);
  }
  // The offer is bought, or is not for sale.
  drawStateButton(button, status, { go: null }, claim);
  if (status === CLAIMED) button.text = TemplateReader.getLanguageById(takenText);
}

/** Draws a button that starts a payment in money, or in colour gold on servers that use it. */
function drawPayButton(button: StateButton, product: number, { ext = '', text }: Sale): void {
  const price = TemplateReader.getTemplateById(TemplateReader.RECHARGE, product)?.num ?? 0;
  const title = text ? TemplateReader.getLanguageById2(text, price) : priceOf(product);
  const startPayment = () => {
    // A player who claims one reward after the other must not start a payment by mistake.
    if (isRepeatedTap()) return;
    const order = typeof ext === 'function' ? ext() : ext;
    if (order !== null) RechargeLogic.sendPlayerRechargeReq({ id: product, ext: order });
  };
  drawButton(button, FOR_SALE, title, startPayment);
  CharData.updateColorGoldButton(ColorGoldSwitchType.ColorGoldSwitchType_DEFAULT, product, button, price);
}

/** Draws a button for an offer that costs items. If the player lacks them, a tap shows where to get them. */
function drawItemPriceButton(button: StateButton, cost: string, { buy, activityId }: Sale): void {
  const buyIfPossible = () => {
    if (activityId && !isStart(activityId)) prompt(Text.EVENT_CLOSED);
    else if (payOrSource(cost)) buy?.();
  };
  const title = '';
  drawButton(button, FOR_SALE, title, buyIfPossible);
  showCostOn(button, cost);
}

/** Shows a price in items in place of the title. If the player cannot pay it, the price is red and the button grey. */
export function showCostOn(button: StateButton, cost: string): void {
  const isTooExpensive = !canPay(cost);
  button.setPage('c_state', isTooExpensive ? WAITING : FOR_SALE);
  button.setPage('c_lable', Label.PRICE_IN_ITEMS);
  const label = button.getChild('costLabel');
  label.setPage('c_lacks', isTooExpensive);
  showPrice(label, cost);
}

/** Draws the button with a title. `look`: page of the controller `c_state`. Without `press`, the button is disabled. */
function drawButton(button: StateButton, look: number, title: string, press: (() => unknown) | null): void {
  button.setPage('c_state', look);
  button.setPage('c_lable', Label.TITLE);
  button.getChild('title').text = title;
  // In a row of offers, the buttons with the prices are dark.
  const isDark = look === FOR_SALE && button.getController('c_quiet')?.selectedIndex === 1;
  if (isDark) button.getChild('title').color = GameDataConfig.RGB_C_WHITE;
  button.enabled = !!press;
  button.showRedPoint(false);
  button.offAll(button);
  if (press) button.onClick(button, press);
}
