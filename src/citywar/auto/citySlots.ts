import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { Setting } from '../../core/settings';
import { splitPlaces } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { Marked } from '../../player/Marked';
import { drawEmpty, type Slot, SlotState } from './slots';

/** Pages of the controller `c_cost`, which shows how the player can open another slot for a group. */
const FOR_GOLD = 1;
const BY_LEVEL = 2;

/**
 * Whether a slot for a group of the automatic city war is open: the player has reached the required level, or has
 * bought the slot.
 */
export const isSlotOpen = (index: number): boolean =>
  FunctionManage.inst.IsOpen(FunctionManageIdx.TROOPS_AUTO_CW_SLOT + index) ||
  CharData.checkComRwdSign(`autoGroupUnLock_${index}`, Marked.EVER);

/** Price of a slot in gold; 0 if only the player level opens it. */
export const slotPrice = (index: number): number =>
  Number(splitPlaces(TemplateReader.getGameConfig(Setting.AUTO_SLOT_PRICES))[index]?.split(':')[1]) || 0;

export function showLocked(slot: Slot, index: number): void {
  drawEmpty(slot, SlotState.LOCKED);
  const level = FunctionManage.inst.getOpenLV(FunctionManageIdx.TROOPS_AUTO_CW_SLOT + index);
  slot.getChild('text_unlock').text = TemplateReader.getLanguageById2(Text.OPENS_FROM_LEVEL, level);
  const price = slotPrice(index);
  slot.setPage('c_cost', price ? FOR_GOLD : BY_LEVEL);
  slot.getChild('com_cost').text = TemplateReader.getLanguageById2(Text.UNLOCK_FOR, price);
}
