import { GROUND_MARKS, SHARE_OF_DUNES, drawDune, drawStone, drawTuft, drawWaves } from './marks';
import type { Ground } from './terrain';
import { MARGIN, Site, randomAt } from './Site';
import { PEAK_DEPTH } from './mountains';
import { drawTree } from './trees';

/** Width and height in units of a cell with at most one thing. */
const TREE_CELL = 17;
/** Least distance from roads and rivers, in units. */
const DISTANCE_OF_TREES = 13;
/** Land with fewer trees counts as open land. */
const LEAST_WOOD_DENSITY = 0.22;
/** Chance that a cell of open land has a tree, and that it has a tree or a stone. */
const TREE_CHANCE = 0.016;
const TREE_OR_STONE_CHANCE = 0.022;
/** Chance that a cell of open land has a tree, a stone or one of `GROUND_MARKS`. */
const CHANCE_WITH_MARKS = 0.07;
/** The share of trees that grow in a desert. */
const SHARE_IN_DESERT = 0.4;
/** Ground below this height is far enough under water for waves. */
const HIGHEST_WATER = -0.03;
/** Chance that a cell of the water has waves. */
const WAVE_CHANCE = 0.012;

/** Places trees, stones, and waves on the water. There is at most one of them in each cell of `TREE_CELL` units. */
export function placeTrees(site: Site, hasMarks: boolean): void {
  const { left, top, width, height } = site.terrain;
  for (let row = Math.floor((top - MARGIN) / TREE_CELL); row * TREE_CELL < top + height + MARGIN; row++) {
    for (let column = Math.floor((left - MARGIN) / TREE_CELL); column * TREE_CELL < left + width + MARGIN; column++)
      placeTree(site, column, row, hasMarks);
  }
}

/** Whether a tree or stone can stand here: not in cities, at shores, on mountains, on fields or on roads. */
function hasRoomForTree(site: Site, x: number, y: number, height: number): boolean {
  const isInCity = site.terrain.cityGroundAt(x, y) > 0.45;
  const isAtShore = height < 0.05;
  const isOnMountain = height > 0.46 || site.terrain.depthInRangeAt(x, y) > PEAK_DEPTH;
  if (isInCity || isAtShore || isOnMountain) return false;
  return !site.isField(x, y) && site.isFree(x, y, DISTANCE_OF_TREES);
}

/**
 * What is at a place of the land. `chance` is a random number from 0 to 1: the smaller, the likelier there is
 * something. Woods are dense, while few trees and stones stand on open land.
 */
function thingAt(
  site: Site,
  x: number,
  y: number,
  chance: number,
  hasMarks: boolean,
): 'tree' | 'stone' | 'mark' | 'waves' | null {
  const { terrain } = site;
  const woodDensity = terrain.woodDensityAt(x, y);
  const isOpenLand = woodDensity < LEAST_WOOD_DENSITY;
  if (isOpenLand && chance > (hasMarks ? CHANCE_WITH_MARKS : TREE_OR_STONE_CHANCE)) return null;
  const { height } = terrain.at(x, y);
  const isWater = height < HIGHEST_WATER;
  // Rivers have no waves.
  if (isWater) return chance < WAVE_CHANCE && terrain.toRiver(x, y) > 30 ? 'waves' : null;
  if (!hasRoomForTree(site, x, y, height)) return null;
  if (isOpenLand && chance > TREE_OR_STONE_CHANCE) return 'mark';
  if (isOpenLand) return chance <= TREE_CHANCE ? 'tree' : 'stone';
  const treeChanceInWood = 0.2 + woodDensity * 1.6;
  return chance < treeChanceInWood ? 'tree' : null;
}

/** Places a tree, a stone, a mark, waves or nothing in a cell of the land. */
function placeTree(site: Site, column: number, row: number, hasMarks: boolean): void {
  const { context, terrain } = site;
  const random = randomAt(terrain.plan.seed + 1, column, row);
  const x = (column + random()) * TREE_CELL;
  const y = (row + random()) * TREE_CELL;
  const colorShare = random();
  const size = (0.75 + random() * 0.45) * site.treeSize;
  const thing = thingAt(site, x, y, random(), hasMarks);
  if (!thing) return;
  const season = terrain.seasonAt(x, y, random());
  if (thing === 'waves') drawWaves(context, x, y, size);
  if (thing === 'stone') site.standing.push({ y, draw: () => drawStone(context, x, y, size * 0.8, season) });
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
    site.standing.push({ y, draw: () => drawTree(context, x, y, size, colorShare, isFir, season) });
  }
}

/** Whether a tree is a fir: on high or dry ground, and elsewhere if `chance`, from 0 to 1, is high. */
const growsFir = ({ height, moisture }: Ground, chance: number): boolean =>
  height > 0.24 || moisture < -0.12 || chance > 0.86;
