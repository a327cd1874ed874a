import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { openIfFree } from '../core/openWhenFree';
import { LegionData } from './LegionData';

/**
 * Announces a new post of the player in his legion, once. Called every second, until the player is not disturbed by the
 * window.
 */
export function showNewJob(): void {
  // Both are texts that describe a change of the player's post, or empty.
  const { m_nLegionMark: lastChange, shownMark: announcedChange } = LegionData.inst;
  if (!lastChange) {
    // The same change can happen again, and is then announced again.
    LegionData.inst.shownMark = '';
    return;
  }
  if (lastChange === announcedChange) return;
  // The window opens over that of the legion (`urgent`), but over no other one (`news`).
  const isLegionOpen = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.LEGION_INFO_DLG);
  openIfFree(isLegionOpen ? 'urgent' : 'news', () => {
    LegionData.inst.shownMark = lastChange;
    openPanel(PanelManageIdx.LEGION_JOB_CHANGE);
  });
}
