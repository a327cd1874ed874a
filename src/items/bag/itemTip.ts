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
  const isBox = BagLogic.getItemType(row);
  if (isBox) {
    ManageBasis.PanelManage.hidePanel(ITEM);
    showOrUpdate(BOX, { boxID: itemID }, shown);
  } else {
    ManageBasis.PanelManage.hidePanel(BOX);
    showOrUpdate(ITEM, { str: `${ComSlot.ITEM}:${itemID}:${BagData.inst.getItemNum(itemID)}` }, shown);
  }
}

/** Opens one of the two panels. If it is open already, it stays open and shows the new data. */
function showOrUpdate(panel: typeof BOX | typeof ITEM, data: object, shown: Callback | null): void {
  const { PanelManage } = ManageBasis;
  const record = Object.assign(PanelManage.getPanelUIParam(panel)!, data);
  const closesIfOpen = false;
  const reopensIfOpen = false;
  PanelManage.showPanel(panel, record, shown, closesIfOpen, reopensIfOpen);
}

export function hideItemTips(): void {
  for (const id of [BOX, ITEM]) ManageBasis.PanelManage.hidePanel(id);
}
