import type { Area } from '../land/lines';
import { type FieldPlan, TILE_HEIGHT, TILE_WIDTH, centreOf } from './plan';
import { GROVES } from './groves';
import { Lattice } from './lattice';
import { MAP_SCALE } from './scenery';
import { MOUNTAINS } from './mountains';
import type { Spot } from '../items/shapes';
import { Survey } from './survey';
import { seeded } from '../../../src/core/seeded';
import { FIRST_TILE, MIRRORED } from './tileNumbers';

// Places the pictures of trees, rocks and mountains on the cells of a field map.

const BROADLEAVED = ['h10', 'h11', 'h12', 'h13', 'h14'];
const NEEDLES = ['h21', 'h22', 'h23', 'h24'];
/** Names of the pictures in `GROVES` that are placed alone on open land. */
const LONE_GROUPS = ['h14', 'h31', 'h32', 'h33'];
/** Pictures of woods, rocks and mountains. Their order is that of the tile set. */
export const PICTURES = { ...GROVES, ...MOUNTAINS };
/** Chance that a picture of trees or rocks is placed on a cell, by the kind of ground. */
const CHANCE: Record<string, number> = { wood: 0.3, rock: 0.16, grass: 0.02, hill: 0.03 };
/**
 * Width in pixels of a strip at the left and right edge of each picture. Cells whose centre is below such a strip do
 * not count as covered by the picture.
 */
const FREE_SIDE = 50;

/**
 * Woods and further mountains add these numbers to the seed of the land, so that their places do not depend on each
 * other.
 */
const ADDED_TO_SEED = { woods: 9, mountains: 13 };

/** Pictures on the cells of a map. `covered` holds the numbers of the cells below them, see `cellNumber`. */
interface Layer {
  data: number[];
  covered: Set<number>;
}

/** The number of a cell in the files of the map. */
export const cellNumber = ([x, y]: Spot): number => x * 1000 + y;

/** Share of a picture's height, from below, that counts as covered. The ground behind the tops of trees stays free. */
const SHARE_WITH_TRUNKS = 0.65;

/** The area in pixels that a picture covers. The cell at `column` and `row` is in the picture's lower left corner. */
function coveredArea(name: string, column: number, row: number): Area {
  const [centreX, centreY] = centreOf(column, row);
  const left = centreX - TILE_WIDTH / 2;
  const right = left + PICTURES[name].width * MAP_SCALE;
  const bottom = centreY + TILE_HEIGHT / 2;
  const top = bottom - PICTURES[name].height * MAP_SCALE * SHARE_WITH_TRUNKS;
  return { left: left + FREE_SIDE, right: right - FREE_SIDE, top, bottom };
}

/** The cells that a picture covers. The cell at `firstColumn` and `lastRow` is in its lower left corner. */
function cellsBelow(name: string, firstColumn: number, lastRow: number): Spot[] {
  const area = coveredArea(name, firstColumn, lastRow);
  const cells: Spot[] = [];
  for (let row = rowAt(area.top); row <= lastRow; row++)
    // Pictures are at most two cells wide.
    for (const column of [firstColumn, firstColumn + 1])
      if (contains(area, centreOf(column, row))) cells.push([column, row]);
  return cells;
}

/**
 * The row of cells at a distance in pixels from the upper edge of the map. Each row begins half a tile below the last.
 */
const rowAt = (pixelsFromTop: number): number => Math.floor(pixelsFromTop / (TILE_HEIGHT / 2));

const contains = ({ left, right, top, bottom }: Area, [x, y]: Spot): boolean =>
  x > left && x < right && y > top && y < bottom;

/** The pictures that fit a kind of ground: trees on "wood", mountains on "rock", and small groups elsewhere. */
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

/** The tile number of a picture, by its place in the tile set. */
function tileOf(name: string, isMirrored: boolean): number {
  const tile = FIRST_TILE.woods + Object.keys(PICTURES).indexOf(name);
  return isMirrored ? tile + MIRRORED : tile;
}

/**
 * Numbers of rows and columns at the edges of the map that get no picture, since a picture covers
 * further cells above its own and to the right.
 */
const FREE_EDGES = { top: 6, bottom: 1, left: 1, right: 2 };

/**
 * Places pictures of trees and mountains on the cells of a map: many in woods and on rock, a few on open land. They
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
  const fillCell = (column: number, row: number) => {
    // Each cell uses two random numbers, also if it stays empty.
    const placeChance = random();
    const pictureChance = random();
    const centre = centreOf(column, row);
    const ground = survey.groundAt(...centre);
    if (placeChance > (CHANCE[ground] ?? 0)) return;
    const { name, isMirrored } = choosePicture(picturesFor(ground, survey.isHigh(...centre)), pictureChance);
    const cells = cellsBelow(name, column, row);
    if (!cells.every((cell) => canCover(cell, ground))) return;
    layer.data[column + columns * row] = tileOf(name, isMirrored);
    for (const cell of cells) layer.covered.add(cellNumber(cell));
  };
  for (let row = FREE_EDGES.top; row < rows - FREE_EDGES.bottom; row++)
    for (let column = FREE_EDGES.left; column < columns - FREE_EDGES.right; column++) fillCell(column, row);
  addMountains(plan, survey, lattice, layer);
  return layer;
}

/** A mountain needs one of these distances, in pixels, from every other one. */
const MOUNTAIN_DISTANCE = { x: 230, y: 110 };

/**
 * Places further mountains on the bare rock between those in `layer`. They stand only on cells that are blocked anyway,
 * so they change no way of a team, and are not added to `layer.covered`.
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

  for (let row = FREE_EDGES.top; row < rows - FREE_EDGES.bottom; row++)
    for (let column = FREE_EDGES.left; column < columns - FREE_EDGES.right; column++) {
      const centre = centreOf(column, row);
      if (!isRock(centre) || !hasRoom(centre)) continue;
      const { name, isMirrored } = choosePicture(Object.keys(MOUNTAINS), random());
      if (!cellsBelow(name, column, row).every(isBlocked)) continue;
      layer.data[column + columns * row] = tileOf(name, isMirrored);
      mountains.push(centre);
    }
}
