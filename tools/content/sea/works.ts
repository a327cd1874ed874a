import type { Work } from '../kept/keptDrawings';
import type { Piece } from '../land/pictures';
import type { Ellipse } from '../land/LandPlan';
import { worldPlan } from '../land/worldMap';

const TILE = 2048;
const FIRST_NUMBER = 7;
/** Columns and rows of the tiles beside the land, which has 3 columns and 2 rows. `extendGround` places them. */
const TILES = [
  [3, 0],
  [3, 1],
  [0, 2],
  [1, 2],
  [2, 2],
  [3, 2],
];
/** Open sea in the east and in the south of the land, in units of the world map. */
const SEAS: Ellipse[] = [
  [8300, TILE, 1700, 4000],
  [4096, 6700, 12_000, 1900],
];

/** The coast and the sea around the land, for screens that show more than the whole map of legion cities. */
export function seaWorks(): Work[] {
  const world = worldPlan();
  const plan = { ...world, bendsOfRoads: 0, waters: [...(world.waters ?? []), ...SEAS] };
  return TILES.map(([column, row], i) => {
    const piece: Piece = {
      path: `res/bg/Legion/map_${FIRST_NUMBER + i}.jpg`,
      left: column * TILE,
      top: row * TILE,
      width: TILE,
      height: TILE,
      scale: 0.5,
      quality: 74,
    };
    return { files: [piece.path], source: 'land/pictures.ts', name: 'paintPiece', args: [piece, plan] };
  });
}
