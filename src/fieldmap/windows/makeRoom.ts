import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { RMap_LeftUI } from '../hud/RMap_LeftUI';
import { ResouMapData } from '../ResouMapData';

/** Hides the main interface while a window at the lower edge needs the map, or shows it again. */
export function makeRoom(on: boolean): void {
  ResouMapData.ShowMainUI(!on);
  if (on) ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_MARCHING_PANEL);
  else if (ResouMapData.TiledResInt) openPanel(PanelManageIdx.RMAP_MARCHING_PANEL);
  if (!on) RMap_LeftUI.inst?.UpDate();
  GameEventManager.event(GameEventType.RMAP_CHANGE_UI);
}
