import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { itemRow } from '../../items/itemRow';
import { CommonGiftDetailLogic } from './CommonGiftDetailLogic';

/** Opens the window that explains what the rewards of a gift can be used for, if there is anything to explain. */
export function showGiftDetail(rewards: string): void {
  const itemTypeArr = CommonGiftDetailLogic.inst.getInitData(rewards);
  if (itemTypeArr.length) openPanel(PanelManageIdx.COMMON_GIFT_DETAIL, { itemTypeArr });
}

/**
 * Shows the equipment suit to which the first item of a choice box (an item whose content the player chooses) belongs.
 */
export function showSuit(box: string): void {
  const [firstItem] = splitList(TemplateReader.getTemplateById(TemplateReader.CHOOSE_BOX, box)?.item);
  const itemId = Number(firstItem?.split(':')[1]);
  // The two digits before the last one in the id of equipment are the number of its suit.
  const suitNumber = Math.floor(itemId / 10) % 100;
  const suitInfo = TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, suitNumber);
  const quality = itemRow(itemId)?.quality ?? 0;
  if (suitInfo) openPanel(PanelManageIdx.SMITHY_SUITPROPERTY_WND, { suitInfo, quality });
}

export const hasGiftDetail = (rewards: string) => CommonGiftDetailLogic.inst.getInitData(rewards).length > 0;
