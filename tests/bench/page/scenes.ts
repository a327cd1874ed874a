import { PanelManageIdx } from '../../../src/core/PanelManageIdx';
import { SceneType } from '../../../src/core/SceneType';
import { PanelManage } from '../../../src/ui/framework/PanelManage';
import { QF_SceneManage } from '../../../src/ui/framework/QF_SceneManage';

export const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Until the scene and the main interface stand, and everything has flown to its place. */
export async function enter(scene = SceneType.WMAP, settled = 5000): Promise<void> {
  const scenes = QF_SceneManage.inst;
  const there = () =>
    scenes.CurrSceneID === scene &&
    !scenes.IsChangeScene &&
    PanelManage.inst.IsPanelShow(PanelManageIdx.MAIN_INTERFACE) &&
    !PanelManage.inst.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM);
  if (there()) return;
  if (scenes.CurrSceneID !== scene && scenes.CurrSceneID !== SceneType.LOGIN && scenes.CurrSceneID)
    scenes.changeScene(scene, true);
  while (!there()) await wait(50);
  await wait(settled);
}
