import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { LegionData } from '../../legion/LegionData';
import type { ActivityView } from '../ActivityBinding';

/** Leaves a ranking for the player's legion, or for those that he may join. */
export function onClickCreateLegion(this: ActivityView): void {
  this.leave();
  openPanel(LegionData.isHaveLegion() ? PanelManageIdx.LEGION_INFO_DLG : PanelManageIdx.LEGION_JOIN);
}
