import { Container, Sprite } from 'pixi.js';
import { Callback } from '../../engine/Callback';
import { loader } from '../../engine/Loader';
import { textures } from '../../engine/Textures';
import { cellCentre, cellKey, cellOfKey, isInRect, type Point, type Rect, TILE_HEIGHT, TILE_WIDTH } from '../grid';
import { ResouMapData } from '../ResouMapData';
import { type MapTile, tileOf, Flip } from './tilePictures';

/** Factor by which the pictures of the map file are enlarged. */
const SCALE = 1.25;
/** Opacity of a picture that covers a march, so that the march can be seen through it. */
const COVERING_OPACITY = 0.5;
/** A march at least this many pixels above the foot of a picture is behind it. */
const BEHIND_HEIGHT = 50;
/** Part of a picture's height, from its foot, in which a march counts as covered. */
const VISIBLE_HEIGHT = 0.8;
/** More than the height of any map. Subtracted from the depth of flat pictures, so that all others cover them. */
const BELOW_ALL = 1e6;

/**
 * A picture of the map file. Its lower left corner is half a tile to the left of the cell's centre and half a tile
 * below it.
 */
export class RMap_BackObj extends Sprite {
  private url = '';
  /** See `I_givesWay`. 0 for pictures that always stay. */
  private givesWay = 0;
  private isFlat = false;

  /** Shows a picture on a cell. Called again when this object is reused for another cell. */
  setState({ id, flip }: MapTile, x: number, y: number): void {
    const place = cellCentre(x, y);
    const isMirrored = flip === Flip.MIRRORED || flip === Flip.BOTH;
    const isUpsideDown = flip === Flip.UPSIDE_DOWN || flip === Flip.BOTH;
    this.scale.set(isMirrored ? -SCALE : SCALE, isUpsideDown ? -SCALE : SCALE);
    // The corner of the picture that is at the lower left after mirroring it.
    this.anchor.set(isMirrored ? 1 : 0, isUpsideDown ? 0 : 1);
    this.position.set(place.x - TILE_WIDTH / 2, place.y + TILE_HEIGHT / 2);
    const { url = '', I_flat: isFlat = false, I_givesWay: givesWay = 0 } = ResouMapData.TextureMap.get(id) ?? {};
    this.zIndex = isFlat ? this.y - BELOW_ALL : this.y;
    this.alpha = 1;
    this.givesWay = givesWay;
    this.isFlat = isFlat;
    this.url = url;
    loader.load(
      { url, type: 'image', priority: 2 },
      Callback.of(null, () => this.fill(url)),
    );
  }

  /** Called when a picture has been loaded. This object may show another one by now. */
  private fill(url: string): void {
    const texture = textures.get(url);
    const isStillNeeded = this.url === url && !this.destroyed;
    if (texture && isStillNeeded) this.texture = texture;
  }

  /**
   * Hides trees, flowers and fields on whose ground an element stands, and trees that would cover one behind them.
   * `elements`: where they stand.
   */
  makeRoomFor(elements: readonly Point[]): void {
    const cells = this.givesWay;
    const middle = { x: this.x + (cells * TILE_WIDTH) / 2, y: this.y - ((2 * cells - 1) * TILE_HEIGHT) / 2 };
    const isTaken = ({ x, y }: Point) => {
      const across = Math.abs(x - middle.x) / TILE_WIDTH;
      if (this.isFlat) return across + Math.abs(y - middle.y) / TILE_HEIGHT < cells / 2;
      const down = Math.abs(y - middle.y + TILE_HEIGHT / 4) / TILE_HEIGHT;
      return across + down < cells / 2 + 0.3;
    };
    this.visible = !cells || !elements.some(isTaken);
  }

  /** Makes the picture transparent while it covers a march. */
  UpData(marches: readonly { CurrPos: Point }[]): void {
    const [left, foot] = [this.x, this.y];
    const top = foot - this.height * VISIBLE_HEIGHT;
    const isCovered = ({ CurrPos: { x, y } }: { CurrPos: Point }) =>
      x > left && x < left + this.width && y < foot - BEHIND_HEIGHT && y > top;
    this.alpha = marches.some(isCovered) ? COVERING_OPACITY : 1;
  }
}

/** A layer of the map file. Only pictures in view exist. */
export class TileLayer extends Container {
  readonly shown = new Map<number, RMap_BackObj>();
  private readonly spare: RMap_BackObj[] = [];

  constructor(
    private readonly data: readonly number[],
    private readonly columns: number,
  ) {
    super({ sortableChildren: true });
  }

  /** Shows the pictures on a rectangle of cells. Pictures outside are reused. */
  show(cells: Rect): void {
    const { x, y, width, height } = cells;
    for (const [key, picture] of this.shown) {
      if (isInRect(cellOfKey(key), cells)) continue;
      picture.visible = false;
      this.spare.push(picture);
      this.shown.delete(key);
    }
    for (let row = y; row < y + height; row++)
      for (let column = x; column < x + width; column++) {
        const key = cellKey(column, row);
        const tile = this.data[column + row * this.columns];
        if (!tile || this.shown.has(key)) continue;
        const picture = this.spare.pop() ?? this.addChild(new RMap_BackObj());
        picture.visible = true;
        picture.setState(tileOf(tile), column, row);
        this.shown.set(key, picture);
      }
  }

  makeRoomFor(elements: readonly Point[]): void {
    for (const picture of this.shown.values()) picture.makeRoomFor(elements);
  }

  UpData(marches: readonly { CurrPos: Point }[]): void {
    for (const picture of this.shown.values()) picture.UpData(marches);
  }
}
