import { seeded } from '../../../src/core/seeded';
import { nearest, type Spot } from '../land/lines';
import { clouds, makeNoise } from '../land/noise';
import type { Bridge } from './bridges';
import { COUNTRY } from './countryPictures';
import { FARMLAND } from './farmland';
import type { Lattice } from './lattice';
import { centreOf, type FieldPlan, TILE_HEIGHT, TILE_WIDTH, UNIT } from './plan';
import type { Survey } from './survey';
import { FIRST_TILE, MIRRORED } from './tileNumbers';
import { OUTPOSTS, WARLAND } from './warland';
import { cellNumber } from './woods';

// Places farmland or war camps around the start areas, and trees, ponds and flowers on all open land. These are pictures only: they
// change neither the open cells nor the ways of teams.

/** Number of fields from the middle of a start area to the edge of its farmland. */
const FIELDS_TO_EDGE = 4;
/** Chance that there is a field beside the castle, and by how much the chance falls with each field in between. */
const FIELD_CHANCE = { near: 0.84, loss: 0.1 };
/** Distance in cells from the middle of a castle within which no picture is placed. */
const CASTLE_GROUND = 1.9;
/** Least distance in pixels from the middle of a cell with a picture to roads, brooks and footpaths. */
const DISTANCE_FROM_WAYS = 105;
const DISTANCE_FROM_BRIDGES = 420;

/** Where these plants grow: in the places where a slowly changing noise is above `from`, but not above that before it. */
const GROUPS: { from: number; chance: number; names: string[] }[] = [
  { from: 0.24, chance: 0.2, names: ['grove', 'copse', 'copse', 'oaks'] },
  { from: 0.1, chance: 0.12, names: ['oaks', 'oak', 'copse', 'daisies'] },
  { from: -0.1, chance: 0.13, names: ['oak', 'oaks', 'boulders', 'bluebells', 'copse', 'daisies', 'pond', 'grove'] },
  { from: -0.24, chance: 0.11, names: ['poppies', 'daisies', 'poppies', 'oak'] },
  { from: -1, chance: 0.14, names: ['daisies', 'bluebells', 'boulders', 'boulders'] },
];
/** On a map of war, so many of these places have an outpost instead of plants. */
const OUTPOST_SHARE = 0.65;
/** Width and height of these groups, in pixels of the map. */
const GROUP_SIZE = { width: 1500, height: 1100 };

/** Added to the seed of the land, so that plants and hills do not depend on each other. */
const ADDED_TO_SEED = { pictures: 17, groups: 18 };

/** What decides where a picture can be. */
export interface OpenLand {
  plan: FieldPlan;
  survey: Survey;
  lattice: Lattice;
  /** Numbers of the cells below woods and rocks, see `cellNumber`. */
  covered: ReadonlySet<number>;
  bridges: Bridge[];
  /** Roads, brooks and footpaths, in pixels of the map. */
  ways: Spot[][];
}

/** The cell with its middle at a point of the map. */
const cellAt = ([x, y]: Spot): Spot => [Math.floor(x / TILE_WIDTH), Math.round((y * 2) / TILE_HEIGHT)];

/** The pictures of `COUNTRY` on the cells of a map. */
class Countryside {
  /** A tile number for each cell, or 0. */
  readonly tiles: number[];
  private readonly random: () => number;
  private readonly takenCells = new Set<number>();

  constructor(private readonly land: OpenLand) {
    const { columns, rows, land: plan } = land.plan;
    this.tiles = new Array<number>(columns * rows).fill(0);
    this.random = seeded(plan.seed + ADDED_TO_SEED.pictures);
  }

  /** Places a picture if `canHold` allows it on all cells below it. Returns whether the picture was placed. */
  private place(name: string, [x, y]: Spot, canHold = this.isFree): boolean {
    const [across, down] = [TILE_WIDTH / 2, TILE_HEIGHT / 2];
    const isWide = COUNTRY[name].cells > 1;
    const cellsBelow: Spot[] = isWide
      ? [
          [x, y - down],
          [x - across, y],
          [x + across, y],
          [x, y + down],
        ]
      : [[x, y]];
    if (!cellsBelow.every(canHold)) return false;
    for (const middle of cellsBelow) this.takenCells.add(cellNumber(cellAt(middle)));

    // The lower left corner of the picture is that of this cell.
    const [column, row] = cellAt(isWide ? [x - across, y + 2 * down] : [x, y]);
    const tile = FIRST_TILE.country + Object.keys(COUNTRY).indexOf(name);
    const isMirrored = this.random() < 0.5;
    this.tiles[column + this.land.plan.columns * row] = isMirrored ? tile + MIRRORED : tile;
    return true;
  }

  /** Whether the cell with this middle is open land without anything on it. */
  private readonly isFree = (middle: Spot): boolean => {
    const { plan, survey, lattice, covered, bridges, ways } = this.land;
    const [x, y] = middle;
    const cell = cellNumber(cellAt(middle));
    if (this.takenCells.has(cell) || covered.has(cell) || !lattice.canStand(x, y)) return false;
    if (!['grass', 'sand', 'hill'].includes(survey.groundAt(x, y))) return false;
    const isAtCastle = plan.land.places!.some(([placeX, placeY]) => {
      const [dx, dy] = [x - placeX * UNIT, y - placeY * UNIT];
      return Math.abs(dx) / TILE_WIDTH + Math.abs(dy) / TILE_HEIGHT < CASTLE_GROUND;
    });
    const isAtBridge = bridges.some((bridge) => Math.hypot(bridge.x - x, bridge.y - y) < DISTANCE_FROM_BRIDGES);
    return !isAtCastle && !isAtBridge && ways.every((way) => nearest(way, x, y).distance > DISTANCE_FROM_WAYS);
  };

  /** Places the ponds at the ends of brooks, where `isFree` allows nothing. */
  placePonds(ponds: Spot[]): void {
    const { width, height } = this.land.plan.land;
    const isOnMap = ([x, y]: Spot) => x > 0 && y > 0 && x < width * UNIT && y < height * UNIT;
    for (const pond of ponds) this.place('pond', pond, isOnMap);
  }

  /**
   * Places fields around the middle of a start area, in units. There are fewer of them far from the castle. On a map of
   * war, there are camps and burnt land instead of fields.
   */
  placeFields(areaX: number, areaY: number): void {
    const kinds = Object.keys(this.land.plan.isAtWar ? WARLAND : FARMLAND);
    const firstKind = Math.floor(this.random() * kinds.length);
    for (let row = -FIELDS_TO_EDGE; row < FIELDS_TO_EDGE; row++)
      for (let column = -FIELDS_TO_EDGE; column < FIELDS_TO_EDGE; column++) {
        // The distance from the castle in cells, along both directions in which cells touch each other.
        const [u, v] = [2 * column + 0.5, 2 * row + 0.5];
        const fieldsBetween = Math.max(Math.abs(u), Math.abs(v)) / 2 - 1;
        if (this.random() > FIELD_CHANCE.near - FIELD_CHANCE.loss * fieldsBetween) continue;
        const x = areaX * UNIT + ((u - v) * TILE_WIDTH) / 2;
        const y = areaY * UNIT + ((u + v) * TILE_HEIGHT) / 2;
        // With this order, equal fields are far apart.
        const kind = firstKind + column + FIELDS_TO_EDGE + 3 * (row + FIELDS_TO_EDGE);
        this.place(kinds[kind % kinds.length], [x, y]);
      }
  }

  /** Places trees, flowers, rocks and ponds on the remaining land, and outposts on a map of war. */
  placeWildPlants(): void {
    const { columns, rows, land, isAtWar } = this.land.plan;
    const outposts = Object.keys(OUTPOSTS);
    const noise = makeNoise(land.seed + ADDED_TO_SEED.groups);
    for (let row = 0; row < rows - 2; row++)
      for (let column = 0; column < columns - 2; column++) {
        const [x, y] = centreOf(column, row);
        const moisture = clouds(noise, x / GROUP_SIZE.width, y / GROUP_SIZE.height, 2);
        const { chance, names } = GROUPS.find(({ from }) => moisture > from)!;
        if (this.random() > chance) continue;
        const kinds = isAtWar && this.random() < OUTPOST_SHARE ? outposts : names;
        const name = kinds[Math.floor(this.random() * kinds.length)];
        // The middle of a wide picture is a corner of the cell.
        this.place(name, COUNTRY[name].cells > 1 ? [x, y + TILE_HEIGHT / 2] : [x, y]);
      }
  }
}

/** The layer of the map with the pictures of `COUNTRY`: a tile number for each cell, or 0. */
export function countryside(land: OpenLand, ponds: Spot[]): number[] {
  const country = new Countryside(land);
  country.placePonds(ponds);
  for (const [x, y] of land.plan.land.places!) country.placeFields(x, y);
  country.placeWildPlants();
  return country.tiles;
}
