import { drawParts } from '../buildings/drawParts';
import type { Parts } from '../buildings/slant';
import { FARMLAND } from './farmland';
import { TILE_HEIGHT, TILE_WIDTH } from './plan';
import { HAZE, MAP_SCALE, paintScenery, type Scenery } from './scenery';
import { OUTPOSTS, WARLAND } from './warland';
import { WIDE_WILD, WILD } from './wildland';

// The pictures of farmland, war camps, trees and flowers on open cells of the field map. They are only seen: teams walk over them.

/** Width and height in pixels of the picture of one cell. */
const CELL = { width: TILE_WIDTH / MAP_SCALE, height: TILE_HEIGHT / MAP_SCALE };
/** Pixels above the ground of a picture for trees and fences. */
const ROOM_ABOVE = 74;
/** Width and height of a cell in units of the drawings, in which things are placed. */
const UNITS_OF_CELL = { width: 173.2, height: 100 };

interface CountryPicture extends Scenery {
  /** Number of cells in each direction. */
  cells: number;
  /** Whether the picture lies on the ground: everything else is drawn above it. */
  isFlat: boolean;
  draw: () => Parts;
}

/**
 * The lower left corner of a picture is that of a cell. The middle of a picture for two cells in each direction lies one
 * cell further up, so the picture has an empty strip below its ground.
 */
const pictures = (drawings: Record<string, () => Parts>, cells: number, isFlat: boolean) =>
  Object.entries(drawings).map(([name, draw]): [string, CountryPicture] => {
    const emptyStrip = ((cells - 1) * CELL.height) / 2;
    const height = Math.ceil(ROOM_ABOVE + cells * CELL.height + emptyStrip);
    return [name, { width: Math.ceil(cells * CELL.width), height, cells, isFlat, draw }];
  });

/** The pictures by their names. Their order is that of the tile set. */
export const COUNTRY: Record<string, CountryPicture> = Object.fromEntries([
  ...pictures(FARMLAND, 2, true),
  ...pictures(WIDE_WILD, 2, false),
  ...pictures(WILD, 1, false),
  ...pictures(WARLAND, 2, false),
  ...pictures(OUTPOSTS, 1, false),
]);

/** Paints the picture `name` of `COUNTRY`. */
export async function paintCountry(out: string, path: string, name: string): Promise<void> {
  const picture = COUNTRY[name];
  const scale = [CELL.width / UNITS_OF_CELL.width, CELL.height / UNITS_OF_CELL.height].join(' ');
  const parts = `<g transform="translate(${picture.width / 2} ${ROOM_ABOVE}) scale(${scale})">${drawParts(picture.draw())}</g>`;
  await paintScenery(out, path, picture, parts, picture.isFlat ? HAZE.flat : HAZE.upright);
}
