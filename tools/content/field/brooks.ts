import { crossings } from '../land/crossings';
import { curve, type Spot } from '../land/lines';
import { seeded } from '../../../src/core/seeded';
import { type FieldPlan, TILE_HEIGHT, TILE_WIDTH, UNIT } from './plan';
import type { Survey } from './survey';

// Brooks and footpaths near the start areas. Brooks are so shallow that teams and sites ignore them.

/** The course of a brook from north to south, in pixels from the middle of a start area, whose castle it passes. */
const BROOK: Spot[] = [
  [950, -2700],
  [560, -2250],
  [900, -1750],
  [760, -1250],
  [380, -900],
  [290, -620],
  [540, -400],
  [600, -180],
  [570, 60],
  [690, 290],
  [430, 500],
  [560, 800],
  [900, 1050],
  [480, 1600],
  [620, 2100],
  [1000, 2700],
];
/** A footpath from the castle, which hides its beginning, to the fields beyond the gate. */
const FOOTPATH: Spot[] = [
  [-20, 10],
  [-150, 130],
  [-330, 260],
  [-620, 300],
  [-900, 470],
  [-1250, 480],
  [-1600, 680],
  [-2050, 640],
];
/** The points of these lines are moved by up to half of this number of pixels, so that no two areas look alike. */
const VARIATION = 180;
/** The points within this distance of an area's middle stay in place, because the castle is near. */
const FIXED_DISTANCE = 800;
/** Pixels between two spots of these lines. */
const SPOT_DISTANCE = 40;
/** Added to the seed of the land, so that brooks and woods do not depend on each other. */
const ADDED_TO_SEED = 21;
/** Half the length of a small bridge in pixels. */
const HALF_BRIDGE = 86;

export interface Brooks {
  brooks: Spot[][];
  /** The ponds in which brooks begin and end. Each lies in the middle of four cells. */
  ponds: Spot[];
  footpaths: Spot[][];
  /** Where roads cross brooks. Each bridge runs from left to right. */
  smallBridges: Spot[][];
}

/** The nearest point at which four cells meet. */
function cornerOfCells([x, y]: Spot): Spot {
  const row = Math.round((y * 2) / TILE_HEIGHT);
  // In every second row, the corners are shifted by half a cell.
  const shift = row % 2 ? 0 : 0.5;
  return [(Math.round(x / TILE_WIDTH - shift) + shift) * TILE_WIDTH, (row * TILE_HEIGHT) / 2];
}

/** The part of a line around the spot `middle` on which `isOpen` is true without a gap. */
function openPart(line: Spot[], middle: number, isOpen: (spot: Spot) => boolean): Spot[] {
  let [first, last] = [middle, middle];
  while (first > 0 && isOpen(line[first - 1])) first--;
  while (last + 1 < line.length && isOpen(line[last + 1])) last++;
  return line.slice(first, last + 1);
}

/** A small bridge over a brook, for a road that crosses it at x, y in this direction. */
function smallBridgeAt({ x, y, angle }: { x: number; y: number; angle: number }): Spot[] {
  const [dx, dy] = [Math.cos(angle) * HALF_BRIDGE, Math.sin(angle) * HALF_BRIDGE];
  const ends: Spot[] = [
    [x - dx, y - dy],
    [x + dx, y + dy],
  ];
  // From left to right, because the picture shows the near side of the bridge below the road.
  return dx < 0 ? ends.reverse() : ends;
}

/** The brook and the footpath of each start area. They end at mountains and waters. `roads` are in pixels. */
export function brooksOf({ land }: FieldPlan, survey: Survey, roads: Spot[][]): Brooks {
  const random = seeded(land.seed + ADDED_TO_SEED);
  const isOpen = ([x, y]: Spot) => {
    const isOnMap = x > 0 && y > 0 && x < land.width * UNIT && y < land.height * UNIT;
    return isOnMap && !['rock', 'water'].includes(survey.groundAt(x, y));
  };
  const vary = (value: number) => value + (random() - 0.5) * VARIATION;
  /** The open part of a line beside the castle of an area. */
  const lineNear = ([areaX, areaY]: Spot, course: Spot[]): Spot[] => {
    const points = course.map(([dx, dy]): Spot => {
      const isAtCastle = Math.hypot(dx, dy) < FIXED_DISTANCE;
      return isAtCastle ? [areaX + dx, areaY + dy] : [vary(areaX + dx), vary(areaY + dy)];
    });
    const line = curve(points, SPOT_DISTANCE);
    // Both lines lead from north to south.
    const besideCastle = line.findIndex(([, y]) => y > areaY);
    return openPart(line, besideCastle, isOpen);
  };
  const areas = land.places!.map(([x, y]): Spot => [x * UNIT, y * UNIT]);
  const brooks = areas.map((area) => {
    const brook = lineNear(area, BROOK);
    return [cornerOfCells(brook[0]), ...brook.slice(1, -1), cornerOfCells(brook.at(-1)!)];
  });
  return {
    brooks,
    ponds: brooks.flatMap((brook) => [brook[0], brook.at(-1)!]),
    footpaths: areas.map((area) => lineNear(area, FOOTPATH)),
    smallBridges: roads.flatMap((road) => brooks.flatMap((brook) => crossings(road, brook).map(smallBridgeAt))),
  };
}
