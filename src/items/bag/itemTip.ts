import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { Callback } from '../../engine/Callback';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { BagData } from '../BagData';
import { BagLogic } from '../BagLogic';
import { itemRow } from '../itemRow';

const { COMMON_BOX_VIEWINFOPOPUP: BOX, COMMON_ITEM_VIEWINFOPOPUP: ITEM } = PanelManageIdx;

/**
 * Shows the tip of an item, or the contents of a box. Only one of the two panels is open at a time; if it is open
 * already, it shows the new item.
 */
export function showItemTip(itemID: number, shown: Callback | null = null): void {
  const row = itemRow(itemID);
  if (!row) return;
  const { PanelManage } = ManageBasis;
  const isBox = BagLogic.getItemType(row);
  const panel = isBox ? BOX : ITEM;
  PanelManage.hidePanel(isBox ? ITEM : BOX);
  const fields = isBox ? { boxID: itemID } : { str: `${ComSlot.ITEM}:${itemID}:${BagData.inst.getItemNum(itemID)}` };
  const record = Object.assign(PanelManage.getPanelUIParam(panel)!, fields);
  const closesIfOpen = false;
  const reopensIfOpen = false;
  PanelManage.showPanel(panel, record, shown, closesIfOpen, reopensIfOpen);
}

export function hideItemTips(): void {
  for (const id of [BOX, ITEM]) ManageBasis.PanelManage.hidePanel(id);
}
