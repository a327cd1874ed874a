import { GameEventManager } from '../core/GameEventManager';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { stage } from '../engine/Stage';
import { UiLoader } from '../engine/ui/UiLoader';
import { SceneBasis } from '../ui/framework/SceneBasis';
import { openPanel } from '../ui/widgets/openPanel';
import { BuildData } from './BuildData';

const PARTS = 4;
/** The middle of the clearing, as a share of the height. */
const CLEARING = 0.5;

/** The player's city. */
export class HomeScene extends SceneBasis {
  private static _inst: HomeScene | null = null;
  private readonly ground: UiLoader[] = [];

  constructor() {
    super();
    HomeScene._inst = this;
  }

  static get inst(): HomeScene {
    return (HomeScene._inst ??= new HomeScene());
  }

  override SceneEnable(): void {
    super.SceneEnable();
    while (this.ground.length < PARTS) {
      const picture = this.addChildAt(new UiLoader(), this.ground.length);
      picture.fill = 'stretch';
      this.ground.push(picture);
    }
    this.ground.forEach((picture, i) => (picture.url = ResConfig.getHomeBgUrl(BuildData.instance.m_nSkinID, i + 1)));
    stage.on('resize', this, this.resize);
    this.resize();
    openPanel(PanelManageIdx.MAIN_INTERFACE);
  }

  override SceneDisable(): void {
    super.SceneDisable();
    stage.off('resize', this, this.resize);
    GameEventManager.offAllCaller(this);
  }

  override onDestroy(): void {
    super.onDestroy();
    HomeScene._inst = null;
  }

  /** Two rows of two squares cover the screen. */
  private resize(): void {
    const side = Math.ceil(Math.max(stage.width, stage.height) / 2);
    const top = (stage.height - 2 * side) * CLEARING;
    this.ground.forEach((picture, part) => {
      picture.setXY((part % 2) * side, top + Math.floor(part / 2) * side);
      picture.setSize(side + 1, side + 1);
    });
  }
}
