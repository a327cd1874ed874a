import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import type { EscortClasee } from './EscortClasee';

/** Shows a cart on the field map, where the player can watch or raid it. */
export function followCart({ ownHeroIdsStr }: EscortClasee): void {
  for (const panel of [PanelManageIdx.EVENT_ESCORT, PanelManageIdx.AC_EVENT]) ManageBasis.PanelManage.hidePanel(panel);
  // Must be called before the scene changes. Otherwise the map opens its help over the cart.
  ManageBasis.classes.TiledResouMap.MapJumpToMarching(ownHeroIdsStr);
  ManageBasis.SceneManage.changeScene(SceneType.RMAP);
}
