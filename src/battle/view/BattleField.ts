import { Container, Rectangle, Sprite, Texture } from 'pixi.js';
import { Callback } from '../../engine/Callback';
import { loader } from '../../engine/Loader';
import { stage } from '../../engine/Stage';
import { textures } from '../../engine/Textures';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import { BattleViewLogic } from './BattleViewLogic';
import { fieldOnScreen, noteVisiblePart } from './fieldOnScreen';
import type { EffectLayers } from './FigureWithBuffs';
import { ShakeCamera } from './ShakeCamera';

/** The battlefield: its layers, its size on the screen, and the pictures of the ground. */
export class BattleField extends Container {
  readonly mapLayer = new Container();
  readonly shadownLayer = new Container();
  readonly downEffLayer = new Container();
  readonly unitLayer = new Container();
  readonly mountLayer = new Container();
  readonly effLayer = new Container();
  /** Layers for effects of units: above and below them. */
  readonly effPair: EffectLayers = [this.effLayer, this.downEffLayer];

  // Layers above the field; the scene creates them.
  textLayer!: UiComponent;
  midLayer!: UiComponent;
  mountSkLayer!: UiComponent;
  specialEffLayer!: UiComponent;

  battleData: BattleData | null = null;
  /** The pictures of the ground by row and column, such as "0x2". */
  readonly bgImgs: Record<string, Sprite> = {};

  constructor() {
    super();
    this.addChild(this.mapLayer, this.shadownLayer, this.downEffLayer, this.unitLayer, this.mountLayer, this.effLayer);
    stage.on('resize', this, this.changeScale);
  }

  /** Adapts the battlefield and the layers above it to the size of the screen. */
  changeScale(): void {
    if (!this.battleData) return;
    const { scale, x, y } = fieldOnScreen(this.battleData);
    this.scale.set(scale);
    this.position.set(x, y);
    ShakeCamera.ins.moved(this);
    for (const layer of [this.textLayer, this.midLayer, this.mountSkLayer, this.specialEffLayer]) {
      layer.setScale(scale, scale);
      layer.setXY(x, y);
    }
    // Units and names of skills must stay in the visible part of the field.
    noteVisiblePart(this.battleData);
  }

  // Background pictures

  initBg(): void {
    for (const image of Object.values(this.bgImgs)) {
      const { texture } = image;
      image.texture = Texture.EMPTY;
      texture.destroy();
    }
    this.drawBg();
  }

  /** Draws the ground, which consists of rows of pictures. */
  drawBg(): void {
    const { mapId, mapWidth, mapHeight, displayHd } = this.battleData!;
    // The map has half its full size if `displayHd` is off, and each picture is drawn at half its size. The pictures
    // are listed for the full size.
    const scale = displayHd ? 1 : 0.5;
    const [fullWidth, fullHeight] = [mapWidth / scale, mapHeight / scale];
    const pictureWidth = BattleConfig.BG_IMG_UNIT_WIDTH * scale;
    const pictureHeight = BattleConfig.BG_IMG_UNIT_HEIGHT * scale;
    BattleViewLogic.getBgResArr(mapId, fullWidth, fullHeight).forEach((urlsOfRow, row) =>
      urlsOfRow.forEach((url, column) => {
        const image = (this.bgImgs[`${row}x${column}`] ??= this.mapLayer.addChild(new Sprite()));
        image.position.set(column * pictureWidth, row * pictureHeight);
        this.loadGround(image, url, pictureWidth, pictureHeight);
      }),
    );
  }

  /** Shows a picture of the ground. The pictures of the last row and column are cut off at the edge of the map. */
  private loadGround(image: Sprite, url: string, width: number, height: number): void {
    const { mapWidth, mapHeight } = this.battleData!;
    const shownWidth = Math.min(width, mapWidth - image.x);
    const shownHeight = Math.min(height, mapHeight - image.y);
    image.label = url;
    const show = () => {
      const texture = textures.get(url);
      // The next battle may already show another map.
      const isStillNeeded = image.label === url;
      if (!texture || !isStillNeeded) return;
      const right = texture.width * (shownWidth / width);
      const bottom = texture.height * (shownHeight / height);
      image.texture = new Texture({ source: texture.source, frame: new Rectangle(0, 0, right, bottom) });
      image.setSize(shownWidth, shownHeight);
    };
    loader.load({ url, type: 'image' }, Callback.of(this, show));
  }
}
