import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { Snapshot } from '../../engine/Snapshot';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { UiObject } from '../../engine/ui/UiObject';
import { QF_Dialog } from './QF_Dialog';

/** Events after which the map or the main interface looks different. */
const CHANGES = [
  GameEventType.MAINUNDER_BUTTON_ANIMATION_PLAY,
  GameEventType.SCENE_JUMP_ANIMATION_HIDE,
  GameEventType.HOME_MAP_DISPLAY_SUCCESS,
];

/** A still picture of the map and the main interface, shown behind windows to save drawing time. */
export class MainScreenshot extends QF_Dialog {
  override onDisplay(record: ComPublicData | null = null): boolean {
    const scene = ManageBasis.SceneManage.CurrSceneID;
    if (record?.isBack() || (scene !== SceneType.HOME && scene !== SceneType.WMAP)) return false;
    super.onDisplay(record);
    for (const type of CHANGES) GameEventManager.on(type, this, this.redraw);
    if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM)) this.redraw();
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.clear();
  }

  private redraw(): void {
    timer.frameOnce(1, this, this.draw);
  }

  /** Takes new pictures of the map and the main interface, one above the other. */
  private draw(): void {
    this.clear();
    const { SceneManage, PanelManage } = ManageBasis;
    // The map of the home city is a panel, the world map is a scene.
    const worldMap = SceneManage.CurrSceneID === SceneType.WMAP ? SceneManage.getCurrSceneInst() : null;
    const openPanels = [PanelManageIdx.HOME_MAP, PanelManageIdx.MAIN_INTERFACE].filter((id) =>
      PanelManage.IsPanelShow(id),
    );
    const layers: (UiObject | null)[] = [worldMap, ...openPanels.map((id) => PanelManage.getPanelById(id))];
    for (const layer of layers) if (layer) this.node.addChild(new Snapshot(layer.node, stage.width, stage.height));
  }

  private clear(): void {
    for (const child of [...this.node.children]) if (child instanceof Snapshot) child.destroy();
  }
}
