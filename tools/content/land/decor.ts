import type { SKRSContext2D } from '@napi-rs/canvas';
import { seeded } from '../../../src/core/seeded';
import { drawFarm, drawField, FIELD_LENGTH, FIELD_WIDTH, slanted } from './farms';
import { nearest, type Spot } from './lines';
import { drawDune, drawStone, drawTuft, drawWaves, GROUND_MARKS, SHARE_OF_DUNES } from './marks';
import { drawPeak } from './peaks';
import type { Ground, Terrain } from './terrain';
import { drawTree } from './trees';
import { drawBridge, drawRoads, drawStreets, middleOfPlot } from './ways';
import type { LandPlan } from './LandPlan';
import { crossings } from './crossings';

/**
 * Width in units of a strip around each piece of land. Things in this strip are drawn too, as they may reach into the
 * piece.
 */
const MARGIN = 90;
const TREE_CELL = 17;
const PEAK_CELL: Spot = [64, 40];
/** Depth in a mountain range from which there are peaks instead of trees. */
const PEAK_DEPTH = 0.4;
/** Least distances from roads and rivers, in units. */
const DISTANCE_OF_FIELDS = 36;
const DISTANCE_OF_TREES = 13;
const DISTANCE_OF_PEAKS = 40;
/** The share of farms among the fields. */
const FARM_SHARE = 0.17;
/** Length of a bridge on each bank, in units. */
const BRIDGE_LANDING = 13;
/** Chance that a cell of open land has a tree, and that it has a tree or a stone. */
const TREE_CHANCE = 0.016;
const TREE_OR_STONE_CHANCE = 0.022;
/** Chance that a cell of open land has a tree, a stone or one of `GROUND_MARKS`. */
const CHANCE_WITH_MARKS = 0.07;
/** The share of trees that grow in a desert. */
const SHARE_IN_DESERT = 0.4;
/** Chance that a cell of the water has waves. */
const WAVE_CHANCE = 0.012;
/** Land with fewer trees counts as open land. */
const LEAST_WOOD_DENSITY = 0.22;
/** Ground below this height is far enough under water for waves. */
const HIGHEST_WATER = -0.03;
/** Mountains stand only on ground that is at least this high. */
const LOWEST_MOUNTAIN_GROUND = 0.22;

/** Random numbers for a cell of the land. All pieces of the land that show the cell get the same numbers. */
const randomAt = (seed: number, column: number, row: number) => seeded(seed * 7919 + column * 104729 + row * 1299709);
/** Size of a peak at the edge of its mountain range, and how much larger peaks are in the middle of the range. */
const SMALLEST_PEAK = 0.15;
const PEAK_GROWTH = 1.05;

export interface DecorOptions {
  roadWidth?: number;
  /** Whether there are fields and farms around the places. */
  farms?: boolean;
  treeSize?: number;
  /** Whether open land has tufts of grass, dunes and snowdrifts. */
  hasMarks?: boolean;
}

/** Draws an unused plot around x, y: a few low trees and stones, which a building covers completely. */
function drawMeadow(context: SKRSContext2D, x: number, y: number, { seed, season = 'summer' }: LandPlan): void {
  const random = randomAt(seed + 5, Math.round(x), Math.round(y));
  const pointAt = slanted(x, y + 12);
  const plants = Array.from({ length: 7 }, () => {
    const [plantX, plantY] = pointAt((random() - 0.5) * 62, (random() - 0.5) * 62);
    return { x: plantX, y: plantY, kind: random(), size: 0.9 + random() * 0.5 };
  });
  for (const plant of plants.sort((a, b) => a.y - b.y)) {
    if (plant.kind < 0.3) drawStone(context, plant.x, plant.y, plant.size, season);
    else drawTree(context, plant.x, plant.y, plant.size, random(), plant.kind > 0.8, season);
  }
}

/** Whether a tree is a fir: on high or dry ground, and elsewhere if `chance`, from 0 to 1, is high. */
const growsFir = ({ height, moisture }: Ground, chance: number): boolean =>
  height > 0.24 || moisture < -0.12 || chance > 0.86;

/** The edges of the ring of fields around a city, as multiples of the city's radius. */
const FIELD_RING = { inner: 1.05, outer: 2.1 };

/**
 * Decides where things are on a piece of land, and draws them. Its methods must be called in the order of `drawDecor`,
 * because later things avoid earlier ones. Where a thing is depends only on the land's `seed` and on the place, so
 * neighbouring pieces of the land fit each other.
 */
class Decor {
  private readonly fields: Spot[] = [];
  /** Things that stand upright, such as trees. `drawStanding` draws them at the end, from the back to the front. */
  private readonly standing: { y: number; draw(): void }[] = [];

  constructor(
    private readonly context: SKRSContext2D,
    private readonly terrain: Terrain,
    private readonly treeSize: number,
    private readonly hasMarks: boolean,
  ) {}

  /** Whether something at this place can be visible in the piece of land. */
  private isNear(x: number, y: number): boolean {
    const { left, top, width, height } = this.terrain;
    return x > left - MARGIN && x < left + width + MARGIN && y > top - MARGIN && y < top + height + MARGIN;
  }

  /** Whether the place is dry land at this distance from rivers and roads. */
  private isFree(x: number, y: number, distance: number): boolean {
    const { terrain } = this;
    return (
      terrain.toRiver(x, y) > distance &&
      terrain.at(x, y).height > 0.06 &&
      terrain.roads.every((way) => nearest(way, x, y).distance > distance)
    );
  }

  private isField(x: number, y: number): boolean {
    return this.fields.some(([fieldX, fieldY]) => Math.abs(fieldX - x) + Math.abs(fieldY - y) * 1.7 < 50);
  }

  /** Draws fields and farms in a ring around each place that stays free for a city. */
  drawFields(): void {
    for (const [placeX, placeY, radius] of this.terrain.plan.places ?? []) {
      const pointAt = slanted(placeX, placeY);
      // Fields are longer than wide, so these are enough in both directions.
      const fieldsToEdge = Math.ceil((radius * 2.2) / FIELD_WIDTH);
      for (let row = -fieldsToEdge; row <= fieldsToEdge; row++)
        for (let column = -fieldsToEdge; column <= fieldsToEdge; column++) {
          const [x, y] = pointAt(column * FIELD_LENGTH, row * FIELD_WIDTH);
          // The ring is an ellipse, since the land is seen at an angle.
          const distance = Math.hypot(x - placeX, (y - placeY) * 1.5) / radius;
          if (distance >= FIELD_RING.inner && distance <= FIELD_RING.outer) this.drawFieldAt(x, y);
        }
    }
  }

  /** Whether a field can be here. Fields form groups, whose edges `irregularity`, from 0 to 1, makes uneven. */
  private isFarmland(x: number, y: number, irregularity: number): boolean {
    const { terrain } = this;
    const isInCity = terrain.inPlace(x, y) > 0.5;
    const isInGroup = terrain.farmland(x, y) + irregularity * 0.3 >= 0.16;
    if (isInCity || !isInGroup || !this.isNear(x, y)) return false;
    const isInWood = () => terrain.inWood(x, y) > 0.16;
    return this.isFree(x, y, DISTANCE_OF_FIELDS) && terrain.isEven(x, y) && !isInWood();
  }

  /** Draws a field, or sometimes a farm, if the ground is suitable. */
  private drawFieldAt(x: number, y: number): void {
    const { context, terrain } = this;
    const random = randomAt(terrain.plan.seed + 3, Math.round(x), Math.round(y));
    if (!this.isFarmland(x, y, random())) return;
    this.fields.push([x, y]);
    const isFarm = random() < FARM_SHARE;
    const season = terrain.seasonAt(x, y);
    if (isFarm) this.standing.push({ y, draw: () => drawFarm(context, x, y, season, random) });
    else drawField(context, x, y, season, random);
  }

  /** Draws roads with their bridges, and streets with the plots between them. */
  drawWays(roadWidth: number): void {
    const { context, terrain } = this;
    const { plan } = terrain;
    const roads = terrain.roads.filter((road) => road.some(([x, y]) => this.isNear(x, y)));
    drawRoads(context, roads, roadWidth, ([x, y]) => terrain.seasonAt(x, y) === 'winter');
    drawStreets(context, plan.streets ?? []);
    for (const street of plan.streets ?? []) drawMeadow(context, ...middleOfPlot(street), plan);

    for (const road of roads)
      for (const river of terrain.rivers)
        for (const { x, y, angle } of crossings(road, river.way))
          if (this.isNear(x, y)) drawBridge(context, x, y, angle, river.width + 2 * BRIDGE_LANDING);
  }

  /** Places trees, stones, and waves on the water. There is at most one of them in each cell of `TREE_CELL` units. */
  placeTrees(): void {
    const { left, top, width, height } = this.terrain;
    for (let row = Math.floor((top - MARGIN) / TREE_CELL); row * TREE_CELL < top + height + MARGIN; row++) {
      for (let column = Math.floor((left - MARGIN) / TREE_CELL); column * TREE_CELL < left + width + MARGIN; column++)
        this.placeTree(column, row);
    }
  }

  /** Whether a tree or stone can stand here: not in cities, at shores, on mountains, on fields or on roads. */
  private hasRoomForTree(x: number, y: number, height: number): boolean {
    const isInCity = this.terrain.inPlace(x, y) > 0.45;
    const isAtShore = height < 0.05;
    const isOnMountain = height > 0.46 || this.terrain.inRange(x, y) > PEAK_DEPTH;
    if (isInCity || isAtShore || isOnMountain) return false;
    return !this.isField(x, y) && this.isFree(x, y, DISTANCE_OF_TREES);
  }

  /**
   * What is at a place of the land. `chance` is a random number from 0 to 1: the smaller, the likelier there is something.
   * Woods are dense, while few trees and stones stand on open land.
   */
  private thingAt(x: number, y: number, chance: number): 'tree' | 'stone' | 'mark' | 'waves' | null {
    const { terrain } = this;
    const woodDensity = terrain.inWood(x, y);
    const isOpenLand = woodDensity < LEAST_WOOD_DENSITY;
    if (isOpenLand && chance > (this.hasMarks ? CHANCE_WITH_MARKS : TREE_OR_STONE_CHANCE)) return null;
    const { height } = terrain.at(x, y);
    const isWater = height < HIGHEST_WATER;
    // Rivers have no waves.
    if (isWater) return chance < WAVE_CHANCE && terrain.toRiver(x, y) > 30 ? 'waves' : null;
    if (!this.hasRoomForTree(x, y, height)) return null;
    if (isOpenLand && chance > TREE_OR_STONE_CHANCE) return 'mark';
    if (isOpenLand) return chance <= TREE_CHANCE ? 'tree' : 'stone';
    const treeChanceInWood = 0.2 + woodDensity * 1.6;
    return chance < treeChanceInWood ? 'tree' : null;
  }

  /** Places a tree, a stone, a mark, waves or nothing in a cell of the land. */
  private placeTree(column: number, row: number): void {
    const { context, terrain } = this;
    const random = randomAt(terrain.plan.seed + 1, column, row);
    const x = (column + random()) * TREE_CELL;
    const y = (row + random()) * TREE_CELL;
    const colorShare = random();
    const size = (0.75 + random() * 0.45) * this.treeSize;
    const thing = this.thingAt(x, y, random());
    if (!thing) return;
    const season = terrain.seasonAt(x, y, random());
    if (thing === 'waves') drawWaves(context, x, y, size);
    if (thing === 'stone') this.standing.push({ y, draw: () => drawStone(context, x, y, size * 0.8, season) });
    if (thing === 'mark') {
      // A tuft of grass, or in some places a dune or snowdrift.
      const mark = GROUND_MARKS[season];
      const chance = random();
      if ('tuft' in mark) drawTuft(context, x, y, size, mark.tuft);
      else if (chance < SHARE_OF_DUNES) drawDune(context, x, y, size, mark.crest, mark.shade);
    }
    // The crowns of palms need more room.
    const hasRoom = season !== 'desert' || random() < SHARE_IN_DESERT;
    if (thing === 'tree' && hasRoom) {
      const isFir = growsFir(terrain.at(x, y), colorShare);
      this.standing.push({ y, draw: () => drawTree(context, x, y, size, colorShare, isFir, season) });
    }
  }

  /** Places mountains where a mountain range is high enough. There is at most one of them in each cell of a grid. */
  placePeaks(): void {
    const { left, top, width, height } = this.terrain;
    const [cellWidth, cellHeight, margin] = [...PEAK_CELL, MARGIN].map((length) => length * this.treeSize);
    const firstRow = Math.floor((top - margin) / cellHeight);
    // Every second row is shifted to the right by half a cell, so one more cell at the left may be visible.
    const firstColumn = Math.floor((left - margin) / cellWidth) - 1;
    for (let row = firstRow; row * cellHeight < top + height + margin; row++)
      for (let column = firstColumn; column * cellWidth < left + width + margin; column++)
        this.placePeak(column, row, cellWidth, cellHeight);
  }

  /**
   * Places a mountain at a random point of a cell, if the cell lies in a mountain range. Mountains are larger towards the
   * middle of their range.
   */
  private placePeak(column: number, row: number, cellWidth: number, cellHeight: number): void {
    const { context, terrain, treeSize } = this;
    const random = randomAt(terrain.plan.seed + 2, column, row);
    // Every second row is shifted by half a cell.
    const rowShift = (row % 2) / 2;
    const x = (column + rowShift + random() * 0.6) * cellWidth;
    const y = (row + random() * 0.7) * cellHeight;
    // From 0 at the edge of the range to about 1 in its middle.
    const depthInRange = terrain.inRange(x, y);
    if (depthInRange < PEAK_DEPTH || terrain.at(x, y).height < LOWEST_MOUNTAIN_GROUND) return;
    if (!this.isFree(x, y, DISTANCE_OF_PEAKS) || this.isField(x, y)) return;
    const size = (SMALLEST_PEAK + depthInRange * PEAK_GROWTH) * treeSize;
    const season = terrain.seasonAt(x, y);
    this.standing.push({ y, draw: () => drawPeak(context, x, y, size, season, random) });
  }

  /** Draws trees, stones, farms and mountains from the back to the front, so that near ones cover far ones. */
  drawStanding(): void {
    for (const thing of this.standing.sort((a, b) => a.y - b.y)) thing.draw();
  }
}

/**
 * Draws everything that stands on the ground: fields and farms, roads and bridges, woods, stones and waves. The context
 * must be scaled to units of the map.
 */
export function drawDecor(
  context: SKRSContext2D,
  terrain: Terrain,
  { roadWidth = 10, farms = true, treeSize = 1, hasMarks = false }: DecorOptions = {},
): void {
  const decor = new Decor(context, terrain, treeSize, hasMarks);
  if (farms) decor.drawFields();
  decor.drawWays(roadWidth);
  decor.placeTrees();
  decor.placePeaks();
  decor.drawStanding();
}
