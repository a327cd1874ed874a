import type { PointData } from 'pixi.js';
import { GameConfig } from '../core/GameConfig';
import { ResConfig } from '../core/ResConfig';
import { loader } from '../engine/Loader';
import { stage } from '../engine/Stage';
import { CharData } from '../player/CharData';

// The ground of the world map is cut into square tiles, which are numbered row by row.

/** Size of a tile in pixels. */
export const TILE = 512;
export const TILE_COLUMNS = 29;
const LAST_TILE_ROW = 12;
const LAST_TILE_COLUMN = 28;
/** Clouds over the cities that are not open yet. The screen WolrdMap/WolrdMap places them. */
const CLOUD_PICTURES = [1, 2, 3, 4].map((shape) => `res/bg/worldMap/cloud${shape}.webp`);

/** Urls of the clouds, and of the tiles that the screen shows when this point of the map is in its middle. */
export function picturesAround(centre: PointData): string[] {
  // Size of the visible part of the map, in its own pixels.
  const height = GameConfig.height;
  const width = Math.ceil(stage.width / (stage.height / height));
  // New players wait only for the visible tiles. The others also get one tile beyond each edge of the screen, and a
  // second row below it.
  const isNewPlayer = !(CharData?.lv >= 2);
  const margin = isNewPlayer ? 0 : 1;
  const secondRowBelow = isNewPlayer ? 0 : 1;
  const rows = tilesAround(centre.y, height, margin, LAST_TILE_ROW);
  const columns = tilesAround(centre.x, width, margin, LAST_TILE_COLUMN);
  return [...CLOUD_PICTURES, ...tileUrls({ first: rows.first, end: rows.end + secondRowBelow }, columns)];
}

/** Rows or columns of tiles from `first` up to, but not including, `end`. */
interface TileRange {
  first: number;
  end: number;
}

/** Urls of the tiles in these rows and columns. At the edges of the map some tiles have no picture. */
function tileUrls(rows: TileRange, columns: TileRange): string[] {
  const urls: string[] = [];
  for (let row = rows.first; row < rows.end; row++) {
    for (let column = columns.first; column < columns.end; column++)
      urls.push(ResConfig.getWorldMapBack(TILE_COLUMNS * row + column));
  }
  return urls.filter((url) => loader.published.knows(url));
}

/** Rows or columns of tiles that cover `length` pixels around `centre`, with `margin` further tiles on each side. */
function tilesAround(centre: number, length: number, margin: number, highestEnd: number): TileRange {
  const first = Math.max(0, Math.floor((centre - length / 2) / TILE) - margin);
  const count = Math.ceil(length / TILE) + 2 * margin;
  return { first, end: Math.min(highestEnd, first + count) };
}
