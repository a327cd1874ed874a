import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { CampData } from '../hero/troops/CampData';

/** Opens the player's own troops of a type, or a preview if the player has none. */
export function showTroop(id: number): void {
  if (CampData.inst.getCamp(id)?.islock === 1) openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: id, type: 1 });
  else openPanel(PanelManageIdx.CAMP_SHARE, { id, isPreview: true });
}
