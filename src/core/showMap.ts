import { ManageBasis } from './ManageBasis';
import type { SceneType } from './SceneType';

/** Changes to the scene of a map. If the player is already there, closes the windows that cover it. */
export function showMap(scene: SceneType): void {
  const { PanelManage, SceneManage } = ManageBasis;
  if (SceneManage.CurrSceneID === scene) PanelManage.hideAllNoMainUI();
  else SceneManage.changeScene(scene);
}
