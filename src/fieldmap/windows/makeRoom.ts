import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { RMap_LeftUI } from '../hud/RMap_LeftUI';
import { ResouMapData } from '../ResouMapData';

/** Hides the interface of the map for a window at the lower edge of the screen. */
export function makeRoom(): void {
  ResouMapData.ShowMainUI(false);
  ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_MARCHING_PANEL);
  GameEventManager.event(GameEventType.RMAP_CHANGE_UI);
}

/** Shows the interface of the map again after such a window has closed. */
export function showInterfaceAgain(): void {
  ResouMapData.ShowMainUI(true);
  if (ResouMapData.TiledResInt) openPanel(PanelManageIdx.RMAP_MARCHING_PANEL);
  RMap_LeftUI.inst?.UpDate();
  GameEventManager.event(GameEventType.RMAP_CHANGE_UI);
}
