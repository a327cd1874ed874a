import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { Setting } from '../../core/settings';
import { splitPlaces } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { drawEmpty, type Slot, SlotState, SlotCost } from './slots';

/** Price of a slot in gold; 0 if only the player level opens it. The setting has "key:price" for each slot. */
export const slotPrice = (index: number): number =>
  Number(splitPlaces(TemplateReader.getGameConfig(Setting.AUTO_SLOT_PRICES))[index]?.split(':')[1]) || 0;

/** Draws a slot that is still locked, with the level or the price that opens it. */
export function showLocked(slot: Slot, index: number): void {
  drawEmpty(slot, SlotState.LOCKED);
  const level = FunctionManage.inst.getOpenLV(FunctionManageIdx.TROOPS_AUTO_CW_SLOT + index);
  slot.getChild('text_unlock').text = TemplateReader.getLanguageById2(Text.OPENS_FROM_LEVEL, level);
  const price = slotPrice(index);
  slot.setPage('c_cost', price ? SlotCost.GOLD : SlotCost.PLAYER_LEVEL);
  slot.getChild('com_cost').text = TemplateReader.getLanguageById2(Text.UNLOCK_FOR, price);
}
