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

  private draw(): void {
    this.clear();
    const { SceneManage, PanelManage } = ManageBasis;
    const shown: (UiObject | null)[] = [
      SceneManage.CurrSceneID === SceneType.WMAP ? SceneManage.getCurrSceneInst() : null,
    ];
    for (const id of [PanelManageIdx.HOME_MAP, PanelManageIdx.MAIN_INTERFACE])
      if (PanelManage.IsPanelShow(id)) shown.push(PanelManage.getPanelById(id));
    for (const object of shown) if (object) this.node.addChild(new Snapshot(object.node, stage.width, stage.height));
  }

  private clear(): void {
    for (const child of [...this.node.children]) if (child instanceof Snapshot) child.destroy();
  }
}
