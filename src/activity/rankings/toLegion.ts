import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { LegionData } from '../../legion/LegionData';

/** To the player's legion, or to those that he may join. */
export const toLegion = (): boolean =>
  openPanel(LegionData.isHaveLegion() ? PanelManageIdx.LEGION_INFO_DLG : PanelManageIdx.LEGION_JOIN);
