import { PanelManageIdx } from '../../../src/core/PanelManageIdx';
import { SceneType } from '../../../src/core/SceneType';
import { stage } from '../../../src/engine/Stage';
import { PanelManage } from '../../../src/ui/framework/PanelManage';
import { QF_SceneManage } from '../../../src/ui/framework/QF_SceneManage';

export const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

const SPEED = 4;

/** What nobody measures passes faster, and unseen. */
export async function hurry(pass: () => Promise<unknown>): Promise<void> {
  const { frame } = stage;
  stage.frame = (elapsed) => frame.call(stage, elapsed * SPEED);
  stage.drawing = false;
  await pass();
  stage.frame = frame;
  stage.drawing = true;
}

/** So much time of the game. */
export const pass = (ms: number) => hurry(() => wait(ms / SPEED));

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
  await hurry(async () => {
    while (!there()) await wait(50);
  });
  await pass(settled);
  // Pictures reach the graphics card when they are drawn first.
  await wait(settled / 5);
}
