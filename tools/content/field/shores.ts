import type { Spot } from '../land/lines';
import { Terrain } from '../land/terrain';
import { planAround, UNIT } from './plan';
import type { LandPlan } from '../land/LandPlan';

/** Side, in units, of the squares at whose corners the land is sampled. */
const STEP = 8;
/** Side, in units, of the parts of the map for which a `Terrain` is computed. */
const CHUNK = 1024;
/** Shores with fewer spots belong to puddles, which get no bank. */
const FEWEST_SPOTS = 16;
/** How often the corners of a shore are rounded. */
const ROUNDS = 6;
/** Width, in units, of a strip of land between two rivers that counts as water. */
const NARROW_STRIP = 14;
const HEIGHT_OF_STRIP = -0.03;
/** Directions in which such a strip can be crossed. */
const DIRECTIONS: Spot[] = [
  [0, 1],
  [1, 0],
  [0.7, 0.7],
  [0.7, -0.7],
];

/** The height of the land. Where a river flows into another one, the narrow strip of land between them is under water. */
export function heightAt(terrain: Terrain, x: number, y: number): number {
  const { height } = terrain.at(x, y);
  const isAtRiver = height >= 0 && terrain.toRiver(x, y) < NARROW_STRIP;
  if (!isAtRiver) return height;
  const isWater = (dx: number, dy: number) => terrain.at(x + dx * NARROW_STRIP, y + dy * NARROW_STRIP).height < 0;
  const isStrip = DIRECTIONS.some(([dx, dy]) => isWater(dx, dy) && isWater(-dx, -dy));
  return isStrip ? HEIGHT_OF_STRIP : height;
}

/** Heights at the corners of squares that cover the whole map, row by row. */
function sampleHeights(land: LandPlan, columns: number, rows: number): Float32Array {
  const { width, height } = land;
  const heights = new Float32Array(columns * rows);
  for (let top = 0; top < height; top += CHUNK)
    for (let left = 0; left < width; left += CHUNK) {
      const terrain = new Terrain(planAround(land, left, top, CHUNK, CHUNK), left, top, CHUNK, CHUNK);
      for (let y = top; y < Math.min(top + CHUNK, height); y += STEP)
        for (let x = left; x < Math.min(left + CHUNK, width); x += STEP)
          heights[(y / STEP) * columns + x / STEP] = heightAt(terrain, x, y);
    }
  return heights;
}

/** Rounds the corners of a line: each spot moves towards the middle of its neighbours. */
const roundCorners = (line: Spot[]): Spot[] =>
  line.map(([x, y], i) => {
    const [beforeX, beforeY] = line[Math.max(0, i - 1)];
    const [afterX, afterY] = line[Math.min(line.length - 1, i + 1)];
    return [(beforeX + 2 * x + afterX) / 4, (beforeY + 2 * y + afterY) / 4];
  });

/**
 * The shores of all rivers and lakes, in pixels of the map. Seen along a shore, the land is to the left and the water to
 * the right.
 */
export function shoresOf(land: LandPlan): Spot[][] {
  const columns = Math.ceil(land.width / STEP);
  const rows = Math.ceil(land.height / STEP);
  const heights = sampleHeights(land, columns, rows);

  // Each side of a square that a shore crosses, with the spot of the crossing, leads to the next side that it crosses.
  // Two squares share a side, so its key does not depend on its direction.
  const spots = new Map<string, Spot>();
  const nextSides = new Map<string, string>();
  const addCrossing = (corner: number, other: number): string => {
    const key = `${Math.min(corner, other)},${Math.max(corner, other)}`;
    const share = heights[corner] / (heights[corner] - heights[other]);
    const between = (from: number, to: number) => (from + (to - from) * share) * STEP * UNIT;
    const [row, otherRow] = [corner, other].map((i) => Math.floor(i / columns));
    spots.set(key, [between(corner % columns, other % columns), between(row, otherRow)]);
    return key;
  };
  for (let row = 0; row + 1 < rows; row++)
    for (let column = 0; column + 1 < columns; column++) {
      const corner = row * columns + column;
      const clockwise = [corner, corner + 1, corner + columns + 1, corner + columns];
      const intoWater: string[] = [];
      const ontoLand: string[] = [];
      clockwise.forEach((from, i) => {
        const to = clockwise[(i + 1) % clockwise.length];
        if (heights[from] >= 0 && heights[to] < 0) intoWater.push(addCrossing(from, to));
        if (heights[from] < 0 && heights[to] >= 0) ontoLand.push(addCrossing(from, to));
      });
      ontoLand.forEach((side, i) => nextSides.set(side, intoWater[i]));
    }

  /** Follows a shore from one of its sides to its end, and removes it from `nextSides`. */
  const followShore = (firstSide: string): Spot[] => {
    const shore = [spots.get(firstSide)!];
    for (let side = firstSide; nextSides.has(side);) {
      const next = nextSides.get(side)!;
      nextSides.delete(side);
      shore.push(spots.get(next)!);
      side = next;
    }
    return shore;
  };
  // First the shores that begin at the edge of the map. What remains are closed shores.
  const laterSides = new Set(nextSides.values());
  const shores = [...nextSides.keys()].filter((side) => !laterSides.has(side)).map(followShore);
  for (const side of nextSides.keys()) shores.push(followShore(side));
  return shores
    .filter(({ length }) => length >= FEWEST_SPOTS)
    .map((shore) => {
      let rounded = shore;
      for (let round = 0; round < ROUNDS; round++) rounded = roundCorners(rounded);
      return rounded;
    });
}
