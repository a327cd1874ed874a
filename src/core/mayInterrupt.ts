import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { ManageBasis } from './ManageBasis';
import { PanelManageIdx } from './PanelManageIdx';
import { SceneType } from './SceneType';
import { SysGameConfig } from './SysGameConfig';

/** Whether a window may come up by itself: in no lesson, no battle, not at the login and not between scenes. */
export function mayInterrupt(): boolean {
  const { CurrSceneID: scene, IsChangeScene } = ManageBasis.SceneManage;
  return !SysGameConfig.GUIDE_ONGOING && !IsChangeScene && scene !== SceneType.LOGIN && scene !== SceneType.BATTLE;
}

/** Home and the world map: on the wide land and in a war the player follows something. */
export function isAtHomeOrMap(): boolean {
  const { CurrSceneID: scene } = ManageBasis.SceneManage;
  return scene === SceneType.HOME || scene === SceneType.WMAP;
}

/** Whether a window is open, or the ring of buttons of a building. */
export function isWindowOpen(): boolean {
  const { PanelManage } = ManageBasis;
  const ring = PanelManage.getPanelById(PanelManageIdx.HOME_MAP, false)?.m_comBuildFunWindow;
  return PanelManage.IsNoMainUIShow() || !!ring?.effectivelyVisible;
}

/** Milliseconds without a touch. */
const AT_REST = 2500;
/** Whether the player only looks at the land: no window and no ring is open or will be, no march is being sent, no finger on its way. */
export function isAtRest(): boolean {
  const isComing = !!ManageBasis.PanelManage.AddPackageShowOrder.one;
  return mayInterrupt() && !isWindowOpen() && !isComing && timer.now - stage.input.lastTouch >= AT_REST;
}
