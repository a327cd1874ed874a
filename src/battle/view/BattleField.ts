import { Container, Rectangle, Sprite, Texture } from 'pixi.js';
import { Callback } from '../../engine/Callback';
import { clamp } from '../../engine/clamp';
import { loader } from '../../engine/Loader';
import { stage } from '../../engine/Stage';
import { textures } from '../../engine/Textures';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import { BattleViewConfig } from './BattleViewConfig';
import { BattleViewLogic } from './BattleViewLogic';
import { ShakeCamera } from './ShakeCamera';
import type { EffectLayers } from './FigureWithBuffs';

/** Height in pixels of the upper part of the interface, with the clock and the health bars of both sides. */
const HEIGHT_OF_BARS = 94;
const SKILL_NAME_HEIGHT = 50;
/** Pixels from the highest place for names of skills down to the feet of a hero whose head is there. */
const HEIGHT_BELOW_SKILL_NAMES = 120;
/** Share of the field's height that stays free below the lowest units. */
const SHARE_BELOW_FEET = 0.05;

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

  /**
   * Adapts the battlefield and the layers above it to the size of the screen. Also stores in `BattleViewConfig` which
   * part of the field is visible, so that units and names of skills stay inside.
   */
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
    BattleViewConfig.SCALE = scale;

    // Names of skills stay below the bars at the top of the interface.
    const interfaceScale = Math.min(stage.width / stage.designWidth, stage.height / stage.designHeight);
    // On an upright screen, the interface begins at the top of the field. Otherwise the field begins above the screen.
    const interfaceTop = Math.max(y, 0);
    const lowerEdgeOfBars = interfaceTop + HEIGHT_OF_BARS * interfaceScale;
    // In pixels of the field, which begins at `y` on the screen.
    BattleViewConfig.SKILL_NAMES_TOP = (lowerEdgeOfBars - y) / scale + SKILL_NAME_HEIGHT;

    // The feet of all units stay between `top` and `bottom`. For this, `FLATTENING` moves the units closer together.
    const lowestPlace = lowestPlaceOf(stage.height / (this.battleData.mapHeight * scale));
    BattleViewConfig.FLATTENING = flatteningOf(lowestPlace);
    BattleViewConfig.FEET.top = BattleViewConfig.SKILL_NAMES_TOP + HEIGHT_BELOW_SKILL_NAMES;
    BattleViewConfig.FEET.bottom = lowestPlace * this.battleData.mapHeight;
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

/** Rounds a scale up to two decimals. Rounded down, the field would leave a dark strip at the edges of the screen. */
const roundUp = (scale: number): number => Math.ceil(scale * 100) / 100;

/**
 * Scale, position and height of the battlefield on the screen. An upright screen shows the whole field. On other
 * screens the field covers everything, and its edges are cut off.
 */
export function fieldOnScreen({ mapWidth, mapHeight }: BattleData): {
  scale: number;
  x: number;
  y: number;
  height: number;
} {
  const byWidth = roundUp(stage.width / mapWidth);
  const byHeight = roundUp(stage.height / mapHeight);
  const isUpright = stage.width < stage.height;
  const scale = isUpright ? Math.min(byWidth, byHeight) : Math.max(byWidth, byHeight);
  const height = mapHeight * scale;
  return { scale, x: (stage.width - mapWidth * scale) / 2, y: (stage.height - height) / 2, height };
}

/**
 * The lowest place at which units are visible on a screen that shows `visibleShare` of the field's height. Also a share
 * of this height.
 */
const lowestPlaceOf = (visibleShare: number): number => 0.5 + Math.min(visibleShare, 1) / 2 - SHARE_BELOW_FEET;

/**
 * Vertical factor for the positions of all units (`FLATTENING`) with which the lowest ones are shown at `lowestPlace`.
 * `SPREAD_Y` is the part of the field's height on which units are shown, by its middle and half its length.
 */
function flatteningOf(lowestPlace: number): number {
  const { shownMiddle, shownHalf } = BattleViewConfig.SPREAD_Y;
  return clamp((lowestPlace - shownMiddle) / shownHalf, 0.3, 1);
}

/**
 * Called before each wave. Undoes how `fillField` has moved and stretched the positions of the units (`CAMERA`), so
 * that the last armies filled the field. In each step of the new wave, `fillField` adapts them again.
 */
export const resetCamera = () =>
  void Object.assign(BattleViewConfig.CAMERA, { x: 0, y: 0, wide: 1, high: BattleViewConfig.FLATTENING });
