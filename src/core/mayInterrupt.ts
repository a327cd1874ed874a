import { ManageBasis } from './ManageBasis';
import { SceneType } from './SceneType';
import { SysGameConfig } from './SysGameConfig';

/** Whether a window may come up by itself: in no lesson, no battle, not at the login and not between scenes. */
export function mayInterrupt(): boolean {
  const { CurrSceneID: scene, IsChangeScene } = ManageBasis.SceneManage;
  return !SysGameConfig.GUIDE_ONGOING && !IsChangeScene && scene !== SceneType.LOGIN && scene !== SceneType.BATTLE;
}
