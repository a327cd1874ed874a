import { ManageBasis } from './ManageBasis';
import type { SceneType } from './SceneType';

/** The way to a map. Whoever stands on it already sees it once the windows over it are closed. */
export function showMap(scene: SceneType): void {
  const { PanelManage, SceneManage } = ManageBasis;
  if (SceneManage.CurrSceneID === scene) PanelManage.hideAllNoMainUI();
  else SceneManage.changeScene(scene);
}
