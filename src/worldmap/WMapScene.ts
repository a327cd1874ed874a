import { GameEventManager } from '../core/GameEventManager';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneBasis } from '../ui/framework/SceneBasis';
import { WorldMap } from './WorldMap';

/** The scene of the world map. */
export class WMapScene extends SceneBasis {
  private static _inst: WMapScene | null = null;
  private map: WorldMap | null = null;
  override isShowLowPerformanceTips = true;

  constructor() {
    super();
    WMapScene._inst = this;
  }

  static get inst(): WMapScene | null {
    return WMapScene._inst;
  }

  override SceneEnable(): void {
    super.SceneEnable();
    this.map = new WorldMap();
    this.map.onDisplay();
    this.addChild(this.map);
    openPanel(PanelManageIdx.MAIN_INTERFACE);
  }

  override SceneDisable(): void {
    super.SceneDisable();
    GameEventManager.offAllCaller(this);
    this.map?.dispose();
    this.map = null;
  }

  override onDestroy(): void {
    super.onDestroy();
    WMapScene._inst = null;
  }
}
