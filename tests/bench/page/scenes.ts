import { PanelManageIdx } from '../../../src/core/PanelManageIdx';
import { SceneType } from '../../../src/core/SceneType';
import { stage } from '../../../src/engine/Stage';
import { PanelManage } from '../../../src/ui/framework/PanelManage';
import { QF_SceneManage } from '../../../src/ui/framework/QF_SceneManage';

export const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

const UNMEASURED_SPEED = 4;

/** Runs `pass` at a higher speed and without drawing, for parts of the game that are not measured. */
export async function withoutMeasuring(pass: () => Promise<unknown>): Promise<void> {
  const { frame } = stage;
  stage.frame = (elapsed) => frame.call(stage, elapsed * UNMEASURED_SPEED);
  stage.drawing = false;
  await pass();
  stage.frame = frame;
  stage.drawing = true;
}

/** Lets `ms` milliseconds of game time pass at a higher speed and without drawing. */
export const pass = (ms: number) => withoutMeasuring(() => wait(ms / UNMEASURED_SPEED));

/** Waits until the scene and the main interface are complete and no longer move. */
export async function enter(scene = SceneType.WMAP, settleMs = 5000): Promise<void> {
  const scenes = QF_SceneManage.inst;
  const isReady = () =>
    scenes.CurrSceneID === scene &&
    !scenes.IsChangeScene &&
    PanelManage.inst.IsPanelShow(PanelManageIdx.MAIN_INTERFACE) &&
    !PanelManage.inst.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM);
  if (isReady()) return;
  if (scenes.CurrSceneID !== scene && scenes.CurrSceneID !== SceneType.LOGIN && scenes.CurrSceneID)
    scenes.changeScene(scene, true);
  await withoutMeasuring(async () => {
    while (!isReady()) await wait(50);
  });
  await pass(settleMs);
  // Draw every picture once before measuring: the first drawing also sends the picture to the graphics card.
  await wait(settleMs / 5);
}
