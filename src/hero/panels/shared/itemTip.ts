import { ManageBasis } from '../../../core/ManageBasis';
import { PanelManageIdx } from '../../../core/PanelManageIdx';

/** The explanation of an item or a skill goes with the window that it was opened from. */
export function hideItemTip(): void {
  const { PanelManage } = ManageBasis;
  if (PanelManage.IsPanelShow(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP))
    PanelManage.hidePanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP);
}
