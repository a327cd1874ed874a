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

enum State {
  LACKS,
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
  const affordable = canPay(cost);
  const state = left <= 0 ? State.NONE_LEFT : affordable ? State.CAN_PAY : State.LACKS;
  item.setPage('cState', state);
  fillCosts(item.getChild('lst_cost'), cost);
  fillRewards(item.getChild('lst_rewards'), rewards);
  const color = left > 0 ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
  item.getChild('text_num').text = TemplateReader.getLanguageById2(
    Text.LEFT,
    ComFunConfig.frameColor(String(left), color),
  );
  const button = item.getChild('btn_cost');
  button.setPage('c_state', state === State.CAN_PAY);
  button.enabled = state !== State.NONE_LEFT;
  button.showRedPoint(state === State.CAN_PAY && isReminded);
  button.offAll(button);
  button.onClick(button, press);
}

/** Lists the required items, each with the owned and the required count. */
function fillCosts(list: UiComponent & { numItems: number; itemRenderer: unknown }, cost: string): void {
  const entries = splitList(cost);
  list.itemRenderer = (index: number, slot: UiComponent) => {
    const [, id, need] = entries[index].split(':').map(Number);
    ComSlot.setComSlot(slot, entries[index]).setNum(
      ComFunConfig.frameAbridgeColorCurrAndNeed(CharData.getResValue(id), need),
    );
  };
  list.numItems = entries.length;
}
