import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { ManageBasis } from './ManageBasis';
import { PanelManageIdx } from './PanelManageIdx';
import { SceneType } from './SceneType';
import { SysGameConfig } from './SysGameConfig';

/** Whether the player is neither in a battle, nor at the login, nor between two scenes. */
function isInQuietScene(): boolean {
  const { CurrSceneID: scene, IsChangeScene } = ManageBasis.SceneManage;
  return !IsChangeScene && scene !== SceneType.LOGIN && scene !== SceneType.BATTLE;
}

/** Whether a window may open without a tap: not during the tutorial, a battle, the login or a scene change. */
export const mayInterrupt = (): boolean => !SysGameConfig.GUIDE_ONGOING && isInQuietScene();

/** Whether the player sees a scene, and no battle, loading screen or window. The tutorial may be running. */
export function isSceneVisible(): boolean {
  const { PanelManage } = ManageBasis;
  return isInQuietScene() && !PanelManage.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM) && !PanelManage.IsNoMainUIShow();
}

/**
 * Whether the player is in the home city or on the world map. On field maps and in wars, a new window would cover the
 * events that the player is watching.
 */
export function isAtHomeOrMap(): boolean {
  const { CurrSceneID: scene } = ManageBasis.SceneManage;
  return scene === SceneType.HOME || scene === SceneType.WMAP;
}

/** Whether a window is open, or the ring of buttons around a building. */
export function isWindowOpen(): boolean {
  const { PanelManage } = ManageBasis;
  const buildingButtons = PanelManage.getPanelById(PanelManageIdx.HOME_MAP, false)?.m_comBuildFunWindow;
  return PanelManage.IsNoMainUIShow() || !!buildingButtons?.effectivelyVisible;
}

/** Milliseconds without a touch after which the player counts as idle. */
const IDLE_AFTER_MS = 2500;
/**
 * Whether the player only looks at the scene: no window is open or about to open, and he has not touched the screen for
 * a while.
 */
export function isIdle(): boolean {
  const isAboutToOpen = !!ManageBasis.PanelManage.AddPackageShowOrder.one;
  const hasNotTouched = timer.now - stage.input.lastTouch >= IDLE_AFTER_MS;
  return mayInterrupt() && !isWindowOpen() && !isAboutToOpen && hasNotTouched;
}
