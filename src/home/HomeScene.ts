/*
 * Opens the city map and the main interface when the scene is enabled, and shares one scene object
 * through a static field.
 */
import { GameEventManager } from '../core/GameEventManager';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneBasis } from '../ui/framework/SceneBasis';

/** The player's city. */
export class HomeScene extends SceneBasis {
  private static _inst: HomeScene | null = null;

  constructor() {
    super();
    HomeScene._inst = this;
  }

  static get inst(): HomeScene {
    return (HomeScene._inst ??= new HomeScene());
  }

  override SceneEnable(): void {
    super.SceneEnable();
    openPanel(PanelManageIdx.HOME_MAP);
    openPanel(PanelManageIdx.MAIN_INTERFACE);
  }

  /**
   * Hides only the map here; the main interface opened with it is left alone.
   */
  override SceneDisable(): void {
    super.SceneDisable();
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.HOME_MAP);
    GameEventManager.offAllCaller(this);
  }

  /**
   * Clearing the field makes the next `inst` build a new scene instead of returning the destroyed
   * one.
   */
  override onDestroy(): void {
    super.onDestroy();
    HomeScene._inst = null;
  }
}
