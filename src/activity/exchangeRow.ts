/*
 * Draws one exchange offer into a list row. One state, worked out from the price and the exchanges
 * left, decides the row's page and whether its button is enabled, highlighted and marked with a
 * red dot. The caller supplies the reminder setting and the action for a press, so nothing is sent
 * from here.
 */
import { ComFunConfig } from '../core/ComFunConfig';
import { canPay } from '../core/costs';
import { GameDataConfig } from '../core/GameDataConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { ComSlot } from '../ui/widgets/ComSlot';
import { fillRewards } from '../ui/widgets/rewardStrip';

export interface Exchange {
  id: number;
  cost: string;
  rewards: string;
  left: number;
}

/** Pages of the controller `cState`. */
enum ExchangeState {
  /**
   * The numbers 0 to 2 go to `setPage` unchanged, so their order must match the controller's
   * pages.
   */
  TOO_EXPENSIVE,
  CAN_PAY,
  NONE_LEFT,
}

/**
 * Draws an exchange offer: required items, rewards and a button. When items are missing, the button can still be
 * pressed to see what is missing.
 */
export function drawExchangeRow(
  item: UiOf<'Activity/exchange_row'>,
  { id, cost, rewards, left }: Exchange,
  isReminded: boolean,
  press: () => void,
): void {
  item.name = `offer_${id}`;
  const state = stateOf(cost, left);
  item.setPage('cState', state);
  fillCosts(item.getChild('lst_cost'), cost);
  fillRewards(item.getChild('lst_rewards'), rewards);
  const green = GameDataConfig.RGB_C_ZiSeManZuLvColor;
  const red = GameDataConfig.RGB_C_JINGSHIHONGColor;
  const colouredCount = ComFunConfig.frameColor(String(left), left > 0 ? green : red);
  item.getChild('text_num').text = TemplateReader.getLanguageById2(Text.LEFT, colouredCount);
  const button = item.getChild('btn_cost');
  button.setPage('c_state', state === ExchangeState.CAN_PAY);
  button.enabled = state !== ExchangeState.NONE_LEFT;
  button.showRedPoint(state === ExchangeState.CAN_PAY && isReminded);
  // Drawing the same row again would otherwise add a second handler, and one press would run
  // `press` twice.
  button.offAll(button);
  button.onClick(button, press);
}

function stateOf(cost: string, left: number): ExchangeState {
  // Checked before the price: an offer with none left stays disabled even if the player could pay.
  if (left <= 0) return ExchangeState.NONE_LEFT;
  return canPay(cost) ? ExchangeState.CAN_PAY : ExchangeState.TOO_EXPENSIVE;
}

/** Lists the required items, each with the owned and the required count. */
function fillCosts(list: UiComponent & { numItems: number; itemRenderer: unknown }, cost: string): void {
  const requiredItems = splitList(cost);
  list.itemRenderer = (index: number, slot: UiComponent) => {
    // "1:205:30" gives id 205 and a required count of 30; the first part is skipped here, but the
    // slot below gets the whole text.
    const [, id, requiredCount] = requiredItems[index].split(':').map(Number);
    const ownedAndRequired = ComFunConfig.frameAbridgeColorCurrAndNeed(CharData.getResValue(id), requiredCount);
    ComSlot.setComSlot(slot, requiredItems[index]).setNum(ownedAndRequired);
  };
  list.numItems = requiredItems.length;
}
