import { seeded } from '../../../src/core/seeded';
import type { Bridge } from './bridges';
import type { Area, Spot } from '../land/lines';
import type { Lattice } from './lattice';
import { type FieldPlan, centreOf, TILE_HEIGHT, TILE_WIDTH } from './plan';
import { BRIDGES, GROVES, MAP_SCALE, MOUNTAINS } from './scenery';
import type { Survey } from './survey';

// Writes a field map in the format that the game reads: the squares that block the way, and the pictures of trees, mountains
// and bridges with their places.

const GROUNDS = ['grass', 'wood', 'sand', 'hill', 'rock', 'water'];
const BROADLEAVED = ['h10', 'h11', 'h12', 'h13', 'h14'];
const NEEDLES = ['h21', 'h22', 'h23', 'h24'];
/** Names of the pictures in `GROVES` that are placed alone on open land. */
const LONE_GROUPS = ['h14', 'h31', 'h32', 'h33'];
/** Pictures of woods, rocks and mountains. Their order is that of the tile set. */
const PICTURES = { ...GROVES, ...MOUNTAINS };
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
const FIRST_TILE = { ground: 1, woods: 101, bridges: 201, clouds: 301 };
/** Clouds, with the pixels that they drift per frame. Each block of `SKY` cells gets one cloud. */
const CLOUDS = { cloud1: 0.25, cloud2: 0.4, cloud3: 0.32 };
const SKY = { columns: 12, rows: 30 };
/** Woods, clouds and further mountains add these numbers to the seed of the land, so that their places do not depend on each other. */
const ADDED_TO_SEED = { woods: 9, clouds: 5, mountains: 13 };

const tilesOf = (folder: string, names: string[]) => names.map((name, id) => ({ id, image: `${folder}/${name}.png` }));

/** The tile set with the pictures of woods and rocks, for all maps. */
export const woodsTileSet = () => ({ name: 'Hall', columns: 0, tiles: tilesOf('hall', Object.keys(PICTURES)) });

/** Pictures on the cells of a map. `covered` holds the numbers of the cells below them, see `cellNumber`. */
interface Layer {
  data: number[];
  covered: Set<number>;
}

/** The number of a cell in the files of the map. */
export const cellNumber = ([x, y]: Spot): number => x * 1000 + y;

/** Share of a picture's height, from below, that counts as covered. The ground behind the tops of trees stays free. */
const SHARE_WITH_TRUNKS = 0.65;

/** The area of a picture, in pixels, that trees or rocks cover. The cell x, y is in the picture's lower left corner. */
function coveredArea(name: string, x: number, y: number): Area {
  const [centreX, centreY] = centreOf(x, y);
  const left = centreX - TILE_WIDTH / 2;
  const right = left + PICTURES[name].width * MAP_SCALE;
  const bottom = centreY + TILE_HEIGHT / 2;
  const top = bottom - PICTURES[name].height * MAP_SCALE * SHARE_WITH_TRUNKS;
  return { left: left + FREE_SIDE, right: right - FREE_SIDE, top, bottom };
}

/** The cells that a picture of trees or rocks covers. The cell x, y is in its lower left corner. */
function cellsBelow(name: string, x: number, y: number): Spot[] {
  const area = coveredArea(name, x, y);
  const cells: Spot[] = [];
  for (let row = rowAt(area.top); row <= y; row++)
    // Pictures are at most two cells wide.
    for (const column of [x, x + 1]) if (contains(area, centreOf(column, row))) cells.push([column, row]);
  return cells;
}

/** The row of cells that begins at or above this height of the map. Each row begins half a tile below the one before it. */
const rowAt = (y: number): number => Math.floor(y / (TILE_HEIGHT / 2));

const contains = ({ left, right, top, bottom }: Area, [x, y]: Spot): boolean =>
  x > left && x < right && y > top && y < bottom;

/** The pictures that fit a kind of ground: trees in woods, crags on mountains, and small groups elsewhere. */
function picturesFor(ground: string, isHigh: boolean): string[] {
  if (ground === 'wood') return isHigh ? NEEDLES : BROADLEAVED;
  return ground === 'rock' ? Object.keys(MOUNTAINS) : LONE_GROUPS;
}

/** Chooses a picture by a random number from 0 to 1. Half of them are mirrored, so that fewer look alike. */
function choosePicture(names: string[], chance: number): { name: string; isMirrored: boolean } {
  const choice = chance * names.length;
  const fraction = choice % 1;
  return { name: names[Math.floor(choice)], isMirrored: fraction < 0.5 };
}

/** The tile number of a picture of trees or rocks, by its place in the tile set. */
function tileOf(name: string, isMirrored: boolean): number {
  const tile = FIRST_TILE.woods + Object.keys(PICTURES).indexOf(name);
  return isMirrored ? tile + MIRRORED : tile;
}

/**
 * Numbers of rows and columns at the edges of the map that get no picture of trees or rocks, since a picture covers
 * further cells above its own and to the right.
 */
const FREE_EDGES = { top: 6, bottom: 1, left: 1, right: 2 };

/**
 * Places pictures of trees and rocks on the cells of a map: many in woods and on mountains, a few on open land. They
 * never overlap, and leave roads and the ground for buildings free.
 */
export function groves(plan: FieldPlan, survey: Survey, lattice: Lattice): Layer {
  const { columns, rows, land } = plan;
  const random = seeded(land.seed + ADDED_TO_SEED.woods);
  const layer: Layer = { data: new Array<number>(columns * rows).fill(0), covered: new Set() };
  const canCover = (cell: Spot, ground: string) => {
    const centre = centreOf(...cell);
    // Rocks may also stand on blocked ground, because mountains are blocked.
    const isGroundAllowed = ground === 'rock' || lattice.canStand(...centre);
    return !layer.covered.has(cellNumber(cell)) && isGroundAllowed && !survey.isOpen(...centre);
  };
  /** Places a picture on a cell, or leaves the cell empty. */
  const fillCell = (x: number, y: number) => {
    // Each cell uses two random numbers, also if it stays empty.
    const placeChance = random();
    const pictureChance = random();
    const centre = centreOf(x, y);
    const ground = survey.groundAt(...centre);
    if (placeChance > (CHANCE[ground] ?? 0)) return;
    const { name, isMirrored } = choosePicture(picturesFor(ground, survey.isHigh(...centre)), pictureChance);
    const cells = cellsBelow(name, x, y);
    if (!cells.every((cell) => canCover(cell, ground))) return;
    layer.data[x + columns * y] = tileOf(name, isMirrored);
    for (const cell of cells) layer.covered.add(cellNumber(cell));
  };
  for (let y = FREE_EDGES.top; y < rows - FREE_EDGES.bottom; y++)
    for (let x = FREE_EDGES.left; x < columns - FREE_EDGES.right; x++) fillCell(x, y);
  addMountains(plan, survey, lattice, layer);
  return layer;
}

/** A mountain needs one of these distances, in pixels, from every other one. */
const MOUNTAIN_DISTANCE = { x: 230, y: 110 };

/**
 * Places further mountains on the bare rock between those in `layer`. They stand only on cells that are blocked anyway,
 * so they change no way of a team.
 */
function addMountains({ columns, rows, land }: FieldPlan, survey: Survey, lattice: Lattice, layer: Layer): void {
  const random = seeded(land.seed + ADDED_TO_SEED.mountains);
  const isBlocked = (cell: Spot) => layer.covered.has(cellNumber(cell)) || !lattice.canStand(...centreOf(...cell));
  const isRock = (centre: Spot) => survey.groundAt(...centre) === 'rock';
  const mountains = layer.data
    .map((tile, i): [tile: number, centre: Spot] => [tile, centreOf(i % columns, Math.floor(i / columns))])
    .flatMap(([tile, centre]) => (tile && isRock(centre) ? [centre] : []));
  const hasRoom = ([x, y]: Spot) =>
    mountains.every(
      ([otherX, otherY]) => Math.abs(otherX - x) > MOUNTAIN_DISTANCE.x || Math.abs(otherY - y) > MOUNTAIN_DISTANCE.y,
    );

  for (let y = FREE_EDGES.top; y < rows - FREE_EDGES.bottom; y++)
    for (let x = FREE_EDGES.left; x < columns - FREE_EDGES.right; x++) {
      const centre = centreOf(x, y);
      if (!isRock(centre) || !hasRoom(centre)) continue;
      const { name, isMirrored } = choosePicture(Object.keys(MOUNTAINS), random());
      if (!cellsBelow(name, x, y).every(isBlocked)) continue;
      layer.data[x + columns * y] = tileOf(name, isMirrored);
      mountains.push(centre);
    }
}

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

/** The layer of the map with the pictures of bridges: a tile number for each cell, or 0. */
function bridgeLayer({ columns, rows }: FieldPlan, bridges: Bridge[]): number[] {
  const data = new Array<number>(columns * rows).fill(0);
  const pictureNames = Object.keys(BRIDGES);
  for (const bridge of bridges) {
    const [x, y] = cellForBridge(bridge);
    const isOnMap = x >= 0 && x < columns && y >= 0 && y < rows;
    if (isOnMap) data[x + columns * y] = FIRST_TILE.bridges + pictureNames.indexOf(pictureOfBridge(bridge));
  }
  return data;
}

/** The layer of the map with its clouds: one at a random place in each block of `SKY` cells. */
function clouds({ columns, rows, land }: FieldPlan): number[] {
  const random = seeded(land.seed + ADDED_TO_SEED.clouds);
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
        ? { firstgid: FIRST_TILE.woods, ...woodsTileSet() }
        : { firstgid: FIRST_TILE.woods, source: 'Hall.json' },
      { firstgid: FIRST_TILE.bridges, name: 'road', columns: 0, tiles: tilesOf('road', Object.keys(BRIDGES)) },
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
