import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import type { EscortClasee } from './EscortClasee';

/** Shows a cart on the field map, where it can be followed or raided. */
export function followCart({ ownHeroIdsStr }: EscortClasee): void {
  for (const panel of [PanelManageIdx.EVENT_ESCORT, PanelManageIdx.AC_EVENT]) ManageBasis.PanelManage.hidePanel(panel);
  // Told before, the map does not open its help over the cart.
  ManageBasis.classes.TiledResouMap.MapJumpToMarching(ownHeroIdsStr);
  ManageBasis.SceneManage.changeScene(SceneType.RMAP);
}
