import { seeded } from '../../../src/core/seeded';
import type { Bridge } from './bridges';
import type { Spot } from '../land/lines';
import { type FieldPlan, centreOf, TILE_HEIGHT, TILE_WIDTH } from './plan';
import { MAP_SCALE } from './scenery';
import type { Survey } from './survey';
import { BRIDGES } from './bridgePictures';
import { COUNTRY } from './countryPictures';
import { PICTURES } from './woods';
import { FIRST_TILE } from './tileNumbers';

// Writes a field map in the format that the game reads: layers with a tile for each cell, and tile sets with the pictures of
// these tiles.

const GROUNDS = ['grass', 'wood', 'sand', 'hill', 'rock', 'water'];
/** Clouds, with the pixels that they drift per frame. Each block of `SKY` cells gets one cloud. */
const CLOUDS = { cloud1: 0.25, cloud2: 0.4, cloud3: 0.32 };
const SKY = { columns: 12, rows: 30 };
const tilesOf = (folder: string, names: string[]) => names.map((name, id) => ({ id, image: `${folder}/${name}.png` }));

/** The tile set with the pictures of woods and rocks, for all maps. */
export const woodsTileSet = () => ({ name: 'Hall', columns: 0, tiles: tilesOf('hall', Object.keys(PICTURES)) });

const pictureOfBridge = ({ upright }: Bridge): string => (upright ? 'b1' : 'b2');

/** In each of the three rows nearest to a point of the map, the cell whose centre is nearest to this point. */
function cellsNear(x: number, y: number): Spot[] {
  // Each row of cells lies half a tile below the row before it.
  const nearestRow = Math.round(y / (TILE_HEIGHT / 2));
  return [nearestRow - 1, nearestRow, nearestRow + 1].map((row): Spot => {
    const [firstCentreX] = centreOf(0, row);
    return [Math.round((x - firstCentreX) / TILE_WIDTH), row];
  });
}

/**
 * The cell on which the picture of a bridge is placed. The picture begins at the lower left corner of a cell, so it can
 * lie a little beside the bridge.
 */
function cellForBridge(bridge: Bridge): Spot {
  const { width, height } = BRIDGES[pictureOfBridge(bridge)];
  const left = bridge.x - (width * MAP_SCALE) / 2;
  const bottom = bridge.y + (height * MAP_SCALE) / 2;
  // The centre of a cell that would have this lower left corner.
  const exactX = left + TILE_WIDTH / 2;
  const exactY = bottom - TILE_HEIGHT / 2;
  const visibleShift = (cell: Spot) => {
    const [x, y] = centreOf(...cell);
    const dx = Math.abs(x - exactX);
    const dy = Math.abs(y - exactY);
    const [acrossRoad, alongRoad] = bridge.upright ? [dx, dy] : [dy, dx];
    // A shift across the road is more visible than a shift along the road.
    return acrossRoad * 4 + alongRoad;
  };
  return cellsNear(exactX, exactY).sort((a, b) => visibleShift(a) - visibleShift(b))[0];
}

/** Adds the pictures of bridges to `country`, which has a tile number for each cell, or 0. */
function withBridges({ columns, rows }: FieldPlan, country: number[], bridges: Bridge[]): number[] {
  const data = [...country];
  const pictureNames = Object.keys(BRIDGES);
  for (const bridge of bridges) {
    const [x, y] = cellForBridge(bridge);
    const isOnMap = x >= 0 && x < columns && y >= 0 && y < rows;
    if (isOnMap) data[x + columns * y] = FIRST_TILE.bridges + pictureNames.indexOf(pictureOfBridge(bridge));
  }
  return data;
}

/** Added to the seed of the land, so that clouds and woods do not depend on each other. */
const ADDED_TO_SEED = 5;

/** The layer of the map with its clouds: one at a random place in each block of `SKY` cells. */
function clouds({ columns, rows, land }: FieldPlan): number[] {
  const random = seeded(land.seed + ADDED_TO_SEED);
  const data = new Array<number>(columns * rows).fill(0);
  const pictureCount = Object.keys(CLOUDS).length;
  for (let left = 0; left < columns - SKY.columns; left += SKY.columns)
    for (let top = 0; top < rows - SKY.rows; top += SKY.rows) {
      const x = left + Math.floor(random() * SKY.columns);
      const y = top + Math.floor(random() * SKY.rows);
      data[x + columns * y] = FIRST_TILE.clouds + Math.floor(random() * pictureCount);
    }
  return data;
}

/** The map in the format of map editors: the ground of each cell, and the pictures on it. */
export function tiledMap(
  plan: FieldPlan,
  survey: Survey,
  bridges: Bridge[],
  country: number[],
  woods: number[],
  containsWoodsTileSet: boolean,
): object {
  const { columns, rows } = plan;
  const ground = new Array<number>(columns * rows);
  for (let y = 0; y < rows; y++)
    for (let x = 0; x < columns; x++)
      ground[x + columns * y] = FIRST_TILE.ground + GROUNDS.indexOf(survey.groundAt(...centreOf(x, y)));
  const layer = (name: string, data: number[]) => ({ name, type: 'tilelayer', width: columns, height: rows, data });
  return {
    type: 'map',
    orientation: 'staggered',
    staggeraxis: 'y',
    staggerindex: 'odd',
    width: columns,
    height: rows,
    tilewidth: TILE_WIDTH,
    tileheight: TILE_HEIGHT,
    layers: [
      layer('ground', ground),
      layer('road', withBridges(plan, country, bridges)),
      layer('hall', woods),
      layer('cloud', clouds(plan)),
    ],
    tilesets: [
      {
        firstgid: FIRST_TILE.ground,
        name: 'ground',
        columns: 0,
        tiles: GROUNDS.map((name, id) => ({ id, image: `${name}/${name}.png` })),
      },
      containsWoodsTileSet
        ? { firstgid: FIRST_TILE.woods, ...woodsTileSet() }
        : { firstgid: FIRST_TILE.woods, source: 'Hall.json' },
      { firstgid: FIRST_TILE.bridges, name: 'road', columns: 0, tiles: tilesOf('road', Object.keys(BRIDGES)) },
      {
        firstgid: FIRST_TILE.country,
        name: 'country',
        columns: 0,
        tiles: Object.entries(COUNTRY).map(([name, { isFlat, cells }], id) => ({
          id,
          image: `country/${name}.png`,
          properties: [
            ...(isFlat ? [{ name: 'flat', type: 'bool', value: true }] : []),
            { name: 'givesWay', type: 'int', value: cells },
          ],
        })),
      },
      {
        firstgid: FIRST_TILE.clouds,
        name: 'cloud',
        columns: 0,
        tiles: Object.entries(CLOUDS).map(([name, speed], id) => ({
          id,
          image: `cloud/${name}.png`,
          properties: [{ name: 'speed', type: 'float', value: speed }],
        })),
      },
    ],
  };
}
