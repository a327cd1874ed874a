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

  /** Two rows of two fill the screen. */
  private resize(): void {
    const side = Math.max(stage.width, stage.height * (16 / 9)) / 2;
    const height = side * (9 / 16);
    this.ground.forEach((picture, part) => {
      picture.setXY((part % 2) * side, Math.floor(part / 2) * height);
      picture.setSize(side + 1, height + 1);
    });
  }
}
