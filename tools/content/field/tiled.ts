import { seeded } from '../../../src/core/seeded';
import type { Bridge } from './bridges';
import type { Lattice } from './lattice';
import { type FieldPlan, centreOf, TILE_HEIGHT, TILE_WIDTH } from './plan';
import { BRIDGES, GROVES, MAP_SCALE } from './scenery';
import type { Survey } from './survey';

const GROUNDS = ['grass', 'wood', 'sand', 'hill', 'rock', 'water'];
const BROADLEAVED = ['h10', 'h11', 'h12', 'h13', 'h14'];
const NEEDLES = ['h21', 'h22', 'h23', 'h24'];
/** Names of the pictures in `GROVES` that are placed alone on open land. */
const LONE_GROUPS = ['h14', 'h31', 'h32', 'h33'];
const CRAGS = ['c1', 'c2', 'c3'];
/** Chance that a picture of trees or rocks is placed on a cell, by the kind of ground. */
const CHANCE: Record<string, number> = { wood: 0.3, rock: 0.16, grass: 0.02, hill: 0.03 };
/**
 * Width in pixels of a strip at the left and right edge of each picture. Cells whose centre is below such a strip do
 * not count as covered by the picture.
 */
const FREE_SIDE = 50;

/** Added to the number of a tile that is shown mirrored. */
const MIRRORED = 2 ** 31;
/** The number of the first tile of each tile set. */
const FIRST_TILE = { ground: 1, hall: 101, road: 201, cloud: 301 };
/** Clouds, with the pixels that they drift per frame. Each block of `SKY` cells gets one cloud. */
const CLOUDS = { cloud1: 0.25, cloud2: 0.4, cloud3: 0.32 };
const SKY = { columns: 12, rows: 30 };

const tilesOf = (folder: string, names: string[]) => names.map((name, id) => ({ id, image: `${folder}/${name}.png` }));

/** The tile set with the pictures of woods and rocks, for all maps. */
export const woodsTileSet = () => ({ name: 'Hall', columns: 0, tiles: tilesOf('hall', Object.keys(GROVES)) });

/** Pictures on the cells of a map. `covered` holds the cells below them, as x * 1000 + y. */
interface Layer {
  data: number[];
  covered: Set<number>;
}

/** The cells that a picture covers when it is placed on the cell x, y. */
function cellsBelow(name: string, x: number, y: number): number[] {
  const [centreX, centreY] = centreOf(x, y);
  const left = centreX - TILE_WIDTH / 2;
  const bottom = centreY + TILE_HEIGHT / 2;
  const right = left + GROVES[name].width * MAP_SCALE;
  // Trees and rocks stand in the lower two thirds of a picture. The ground behind their tops stays free.
  const top = bottom - GROVES[name].height * MAP_SCALE * 0.65;
  const cells: number[] = [];
  for (let cellRow = Math.floor((top * 2) / TILE_HEIGHT); cellRow <= y; cellRow++)
    for (let column = x - 1; column <= x + 2; column++) {
      const [cellX, cellY] = centreOf(column, cellRow);
      if (cellX > left + FREE_SIDE && cellX < right - FREE_SIDE && cellY > top && cellY < bottom)
        cells.push(column * 1000 + cellRow);
    }
  return cells;
}

/** The pictures that fit a kind of ground: trees in woods, crags on mountains, and small groups elsewhere. */
function picturesFor(ground: string, isHigh: boolean): string[] {
  if (ground === 'wood') return isHigh ? NEEDLES : BROADLEAVED;
  return ground === 'rock' ? CRAGS : LONE_GROUPS;
}

/**
 * Places pictures of trees and rocks on the cells of a map: many in woods and on mountains, a few on open land. They
 * never overlap, and leave roads and the ground for buildings free.
 */
export function groves({ columns, rows, land }: FieldPlan, survey: Survey, lattice: Lattice): Layer {
  const random = seeded(land.seed + 9);
  const pictureNames = Object.keys(GROVES);
  const layer: Layer = { data: new Array<number>(columns * rows).fill(0), covered: new Set() };
  // The edges of the map stay free, since a picture covers further cells above and beside its own.
  for (let y = 6; y < rows - 1; y++)
    for (let x = 1; x < columns - 2; x++) {
      const placeChance = random();
      const pictureChance = random();
      const [pixelX, pixelY] = centreOf(x, y);
      const ground = survey.groundAt(pixelX, pixelY);
      if (placeChance > (CHANCE[ground] ?? 0)) continue;
      const pictures = picturesFor(ground, survey.isHigh(pixelX, pixelY));
      const choice = pictureChance * pictures.length;
      const name = pictures[Math.floor(choice)];
      const cells = cellsBelow(name, x, y);
      const isFree = cells.every((cell) => {
        const centre = centreOf(Math.floor(cell / 1000), cell % 1000);
        // Mountains are blocked already, so crags may cover blocked ground.
        const isGroundAllowed = ground === 'rock' || lattice.canStand(...centre);
        return !layer.covered.has(cell) && isGroundAllowed && !survey.isOpen(...centre);
      });
      if (!isFree) continue;
      // Half of the pictures are mirrored, so that fewer of them look alike.
      const isMirrored = choice % 1 < 0.5;
      layer.data[x + columns * y] = FIRST_TILE.hall + pictureNames.indexOf(name) + (isMirrored ? MIRRORED : 0);
      for (const cell of cells) layer.covered.add(cell);
    }
  return layer;
}

/** The layer of the map with the pictures of bridges. `data` holds a tile number for each cell, or 0. */
function bridgeLayer({ columns, rows }: FieldPlan, bridges: Bridge[]): number[] {
  const data = new Array<number>(columns * rows).fill(0);
  for (const bridge of bridges) {
    const name = bridge.upright ? 'b1' : 'b2';
    const left = bridge.x - (BRIDGES[name].width * MAP_SCALE) / 2 + TILE_WIDTH / 2;
    const bottom = bridge.y + (BRIDGES[name].height * MAP_SCALE) / 2 - TILE_HEIGHT / 2;
    // A picture can only be placed on a cell. Choose the cell from which the picture comes nearest to the bridge.
    const row = Math.round((bottom * 2) / TILE_HEIGHT);
    const cells = [row - 1, row, row + 1].map((y): [number, number] => [
      Math.round((left - (y % 2 ? TILE_WIDTH / 2 : 0)) / TILE_WIDTH),
      y,
    ]);
    // A shift across the road is more visible than a shift along the road, so it counts four times.
    const distanceFrom = ([x, y]: [number, number]) => {
      const dx = Math.abs(centreOf(x, y)[0] - left);
      const dy = Math.abs(centreOf(x, y)[1] - bottom);
      return bridge.upright ? dx * 4 + dy : dx + dy * 4;
    };
    const [x, y] = cells.sort((a, b) => distanceFrom(a) - distanceFrom(b))[0];
    if (x >= 0 && x < columns && y >= 0 && y < rows) data[x + columns * y] = FIRST_TILE.road + Number(!bridge.upright);
  }
  return data;
}

/** Places a cloud at random in each block of cells. The client counts the rows of this layer from the bottom. */
function clouds({ columns, rows, land }: FieldPlan): number[] {
  const random = seeded(land.seed + 5);
  const data = new Array<number>(columns * rows).fill(0);
  for (let left = 0; left < columns - SKY.columns; left += SKY.columns)
    for (let top = 0; top < rows - SKY.rows; top += SKY.rows) {
      const x = left + Math.floor(random() * SKY.columns);
      const y = top + Math.floor(random() * SKY.rows);
      data[x + columns * y] = FIRST_TILE.cloud + Math.floor(random() * Object.keys(CLOUDS).length);
    }
  return data;
}

/** The map in the format of map editors: the ground of each cell, and the pictures on it. */
export function tiledMap(
  plan: FieldPlan,
  survey: Survey,
  bridges: Bridge[],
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
      layer('road', bridgeLayer(plan, bridges)),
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
        ? { firstgid: FIRST_TILE.hall, ...woodsTileSet() }
        : { firstgid: FIRST_TILE.hall, source: 'Hall.json' },
      { firstgid: FIRST_TILE.road, name: 'road', columns: 0, tiles: tilesOf('road', Object.keys(BRIDGES)) },
      {
        firstgid: FIRST_TILE.cloud,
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
