import type { PointData } from 'pixi.js';
import { ResConfig } from '../core/ResConfig';
import { loader } from '../engine/Loader';
import type { UiComponent } from '../engine/ui/UiComponent';
import { UiLoader } from '../engine/ui/UiLoader';
import { TILE, TILE_COLUMNS } from './mapBackground';

const LAST_ROW = 13;
const LAST_COLUMN = 28;

/** A part of the map, in its own pixels. */
export interface Rect {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** Ground of the map. Only the visible tiles exist. */
export class MapTiles {
  /** Visible tiles by number. */
  private readonly m_MapBIcon = new Map<number, UiLoader>();
  /** Tiles that are not visible now and are reused at other places of the map. */
  private readonly m_HideBIconArr: UiLoader[] = [];

  constructor(private readonly ground: UiComponent) {}

  /** Shows the tiles in an area of the map. `corner` is the point of the map at the upper left corner of `ground`. */
  show(area: Rect, corner: PointData): void {
    const missingTiles = tilesIn(area);
    for (const [number, tile] of this.m_MapBIcon) {
      const isNeeded = missingTiles.delete(number);
      if (!isNeeded) this.release(number, tile);
    }
    for (const number of missingTiles) {
      const url = ResConfig.getWorldMapBack(number);
      // Some tiles at the edges of the map have no picture.
      if (!loader.published.knows(url)) continue;
      const tile = this.m_HideBIconArr.shift() ?? makeTile();
      tile.url = url;
      tile.visible = true;
      this.m_MapBIcon.set(number, tile);
      this.ground.addChildAt(tile, 0);
    }
    // Also moves the tiles that were already visible: `corner` changes when the player can reach more of the map.
    for (const [number, tile] of this.m_MapBIcon)
      tile.setXY((number % TILE_COLUMNS) * TILE - corner.x, Math.floor(number / TILE_COLUMNS) * TILE - corner.y);
  }

  private release(number: number, tile: UiLoader): void {
    tile.url = '';
    tile.visible = false;
    this.m_MapBIcon.delete(number);
    this.m_HideBIconArr.push(tile);
  }

  /** Removes the tiles only: the ground is reused at the next visit. */
  dispose(): void {
    for (const tile of [...this.m_MapBIcon.values(), ...this.m_HideBIconArr]) tile.dispose();
    this.m_MapBIcon.clear();
    this.m_HideBIconArr.length = 0;
  }
}

/** Numbers of the tiles in an area of the map. They are counted row by row. */
function tilesIn({ left, top, right, bottom }: Rect): Set<number> {
  const numbers = new Set<number>();
  const firstRow = Math.max(0, Math.floor(top / TILE));
  const firstColumn = Math.max(0, Math.floor(left / TILE));
  const lastRow = Math.min(LAST_ROW, Math.ceil(bottom / TILE));
  const lastColumn = Math.min(LAST_COLUMN, Math.ceil(right / TILE));
  for (let row = firstRow; row <= lastRow; row++)
    for (let column = firstColumn; column <= lastColumn; column++) numbers.add(TILE_COLUMNS * row + column);
  return numbers;
}

function makeTile(): UiLoader {
  const tile = new UiLoader();
  tile.touchable = false;
  // Tiles overlap by half a pixel; otherwise seams would be visible at odd scales.
  tile.setSize(TILE + 0.5, TILE + 0.5);
  tile.fill = 'stretch';
  return tile;
}
