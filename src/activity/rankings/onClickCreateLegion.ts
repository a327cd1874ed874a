import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { LegionData } from '../../legion/LegionData';
import type { ActivityView } from '../ActivityBinding';

/** Closes a ranking, and opens the player's legion or the list of legions to join. */
export function onClickCreateLegion(this: ActivityView): void {
  this.leave();
  openPanel(LegionData.isHaveLegion() ? PanelManageIdx.LEGION_INFO_DLG : PanelManageIdx.LEGION_JOIN);
}
