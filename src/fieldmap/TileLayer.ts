import { Container, Sprite } from 'pixi.js';
import { Callback } from '../engine/Callback';
import { loader } from '../engine/Loader';
import { textures } from '../engine/Textures';
import { cellCentre, cellKey, cellOfKey, type Point, type Rect, TILE_HEIGHT, TILE_WIDTH } from './grid';
import { ResouMapData } from './ResouMapData';
import { type MapTile, tileOf } from './tilePictures';

/** Factor by which the pictures of the map file are enlarged. */
const SCALE = 1.25;
/** Opacity of a picture that covers a march, so that the march can be seen through it. */
const COVERING_OPACITY = 0.5;
/** A march at least this many pixels above the foot of a picture is behind it. */
const BEHIND_HEIGHT = 50;

/**
 * A picture of the map file. Its lower left corner is half a tile to the left of the cell's centre and half a tile
 * below it.
 */
export class RMap_BackObj extends Sprite {
  private url = '';

  setState({ id, flip }: MapTile, x: number, y: number): void {
    const place = cellCentre(x, y);
    const isMirrored = flip === -8 || flip === -4;
    const isUpsideDown = flip === 4 || flip === -4;
    this.anchor.set(isMirrored ? 1 : 0, isUpsideDown ? 0 : 1);
    this.scale.set(isMirrored ? -SCALE : SCALE, isUpsideDown ? -SCALE : SCALE);
    this.position.set(place.x - TILE_WIDTH / 2, place.y + TILE_HEIGHT / 2);
    this.zIndex = this.y;
    this.alpha = 1;
    const url = ResouMapData.TextureMap.get(id)?.url ?? '';
    this.url = url;
    loader.load(
      { url, type: 'image', priority: 2 },
      Callback.of(null, () => this.fill(url)),
    );
  }

  private fill(url: string): void {
    const texture = textures.get(url);
    if (texture && this.url === url && !this.destroyed) this.texture = texture;
  }

  UpData(marches: readonly { CurrPos: Point }[]): void {
    const isCovering = marches.some(
      ({ CurrPos: { x, y } }) =>
        x > this.x && x < this.x + this.width && y < this.y - BEHIND_HEIGHT && y > this.y - this.height * 0.8,
    );
    this.alpha = isCovering ? COVERING_OPACITY : 1;
  }
}

/** One layer of the map file. Only pictures in view exist. */
export class TileLayer extends Container {
  readonly shown = new Map<number, RMap_BackObj>();
  private readonly spare: RMap_BackObj[] = [];

  constructor(
    private readonly data: readonly number[],
    private readonly columns: number,
  ) {
    super({ sortableChildren: true });
  }

  show({ x, y, width, height }: Rect): void {
    for (const [key, picture] of this.shown) {
      const cell = cellOfKey(key);
      if (cell.x >= x && cell.x < x + width && cell.y >= y && cell.y < y + height) continue;
      picture.visible = false;
      this.spare.push(picture);
      this.shown.delete(key);
    }
    for (let row = y; row < y + height; row++)
      for (let column = x; column < x + width; column++) {
        const tile = this.data[column + row * this.columns];
        if (!tile || this.shown.has(cellKey(column, row))) continue;
        const picture = this.spare.pop() ?? this.addChild(new RMap_BackObj());
        picture.visible = true;
        picture.setState(tileOf(tile), column, row);
        this.shown.set(cellKey(column, row), picture);
      }
  }

  UpData(marches: readonly { CurrPos: Point }[]): void {
    for (const picture of this.shown.values()) picture.UpData(marches);
  }
}
