import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { SceneType } from '../core/SceneType';
import { Callback } from '../engine/Callback';
import { GuideMissionLogic } from '../tasks/GuideMissionLogic';
import { CommonWait } from '../ui/widgets/CommonWait';
import type { BattleScreen } from './CampaginLogic';
import { BattleConfig } from './sim/BattleConfig';
import type { BattleData } from './sim/BattleData';
import type { BattleSetup } from './sim/types';
import { BattleScene } from './view/BattleScene';
import { BattleViewConfig } from './view/BattleViewConfig';
import { BattleViewLogic } from './view/BattleViewLogic';

/**
 * Connects `CampaginLogic` to the screen: the layer that blocks taps during requests, the battle scene and the device
 * settings.
 */
class SceneScreen implements BattleScreen {
  starWait(code: number): void {
    CommonWait.starWait(String(code));
  }

  stopWait(code: number): void {
    CommonWait.stopWait(String(code));
  }

  options() {
    return {
      figures: BattleConfig.ARMY_NUM_GROUP,
      displayHd: BattleViewConfig.DISPLAY_HD,
      displayBlock: BattleViewConfig.DISPLAY_BLOCK,
    };
  }

  /** Changes to the battle scene, and loads the battle's files on the way. `shown` runs when the scene is visible. */
  showScene(battle: BattleData, shown: () => void): void {
    // Only the latest battle is shown: forgets one that still waits for another scene.
    GameEventManager.off(GameEventType.SCENE_CHANGE_COMPLETE, this, this.showScene);
    const scenes = ManageBasis.SceneManage;
    if (scenes.IsChangeScene) {
      // Another scene is still loading: the battle is shown after it.
      GameEventManager.once(GameEventType.SCENE_CHANGE_COMPLETE, this, this.showScene, [battle, shown]);
      return;
    }
    scenes.changeScene(SceneType.BATTLE, false, Callback.of(null, shown), BattleViewLogic.getPreLoadResArr(battle));
    ManageBasis.PanelManage.hideAllNoMainUI();
  }

  scene(): BattleScene | undefined {
    return ManageBasis.SceneManage.CurrSceneID === SceneType.BATTLE ? BattleScene.inst : undefined;
  }

  /** This client has no battle editor, so the setup is ignored. */
  editBattle(): void {}

  watchBattle({ type, instId = 0 }: BattleSetup): void {
    GuideMissionLogic.recvBattleInfo({ type, instId });
  }
}

export const battleScreen = new SceneScreen();
