import { ResConfig } from '../core/ResConfig';
import { stage } from '../engine/Stage';
import { UiLoader } from '../engine/ui/UiLoader';
import { SceneBasis } from '../ui/framework/SceneBasis';
import { BuildData } from './BuildData';

const PARTS = 4;

/** The player's city. */
export class HomeScene extends SceneBasis {
  private readonly ground: UiLoader[] = [];

  override SceneEnable(): void {
    super.SceneEnable();
    for (let part = 1; part <= PARTS; part++) {
      const picture = this.addChild(new UiLoader());
      picture.fill = 'cover';
      picture.url = ResConfig.getHomeBgUrl(BuildData.instance.m_nSkinID, part);
      this.ground.push(picture);
    }
    stage.on('resize', this, this.resize);
    this.resize();
  }

  override SceneDisable(): void {
    super.SceneDisable();
    stage.off('resize', this, this.resize);
  }

  /** The parts lie side by side and fill the screen. */
  private resize(): void {
    const width = stage.width / PARTS;
    this.ground.forEach((picture, part) => {
      picture.setXY(part * width, 0);
      picture.setSize(width + 1, stage.height);
    });
  }
}
