import { crossings, type Spot } from '../land/lines';
import { smooth } from '../land/noise';
import { type LandPlan, Terrain } from '../land/terrain';
import { UNIT } from './plan';
import { SQUARE } from './lattice';

/**
 * Longest distance, in units, from a point of a river to its nearest bridge. Where the distance would be longer, the
 * river gets another bridge.
 */
const FARTHEST_BRIDGE = 900;
/** Smallest distance of such a further bridge from both ends of the river, in units. */
const DISTANCE_FROM_ENDS = 260;
/** Distance from a bridge, in units, at which roads begin to turn towards it. */
const BEND_DISTANCE = 260;

/** A bridge straight across a river, as wide as one of the squares into which `Lattice` divides the map. */
export interface Bridge {
  /** The middle of the bridge, in pixels of the map. */
  x: number;
  y: number;
  /** Whether the bridge runs from top to bottom. Otherwise it runs from left to right. */
  upright: boolean;
  /**
   * The point where the planned road crosses the river, in units. The bridge lies a little beside it, in the middle of
   * a square.
   */
  crossing: Spot;
}

const middleOfSquare = (value: number) => (Math.floor(value / SQUARE) + 0.5) * SQUARE;

/** The roads of a plan, bent so that they pass over the middle of their bridges. */
export function roadsOver(bridges: readonly Bridge[], land: LandPlan): Spot[][] {
  return new Terrain(land, 0, 0, 1, 1).roads.map((way) =>
    way.map(([x, y]) => {
      const spot: Spot = [x, y];
      for (const bridge of bridges) {
        const share =
          1 - smooth(BEND_DISTANCE / 3, BEND_DISTANCE, Math.hypot(x - bridge.crossing[0], y - bridge.crossing[1]));
        spot[0] += (bridge.x / UNIT - bridge.crossing[0]) * share;
        spot[1] += (bridge.y / UNIT - bridge.crossing[1]) * share;
      }
      return spot;
    }),
  );
}

/** Places bridges where roads cross rivers, and further ones on long rivers. */
export function bridgesOf(land: LandPlan): Bridge[] {
  const { rivers, roads } = new Terrain({ ...land, waters: [], mountains: [], woods: [], places: [] }, 0, 0, 1, 1);
  const bridges: Bridge[] = [];
  for (const { way } of rivers) {
    const crossed = roads.flatMap((road) => crossings(way, road)).map(({ x, y }): Spot => [x, y]);
    const isFarFrom = (spot: Spot, from: Spot[], by: number) =>
      from.every(([x, y]) => Math.hypot(x - spot[0], y - spot[1]) > by);
    for (const spot of way)
      if (
        isFarFrom(spot, crossed, FARTHEST_BRIDGE) &&
        isFarFrom(spot, [way[0], way[way.length - 1]], DISTANCE_FROM_ENDS)
      )
        crossed.push(spot);
    for (const [x, y] of crossed) {
      const nearestSpot = way.reduce((best, spot, i) => {
        const by = ([a, b]: Spot) => Math.hypot(a - x, b - y);
        return by(spot) < by(way[best]) ? i : best;
      }, 0);
      const before = way[Math.max(0, nearestSpot - 4)];
      const after = way[Math.min(way.length - 1, nearestSpot + 4)];
      const upright = Math.abs(after[0] - before[0]) > Math.abs(after[1] - before[1]);
      const px = x * UNIT;
      const py = y * UNIT;
      const crossing: Spot = [x, y];
      bridges.push(
        upright
          ? { x: middleOfSquare(px), y: py, upright, crossing }
          : { x: px, y: middleOfSquare(py), upright, crossing },
      );
    }
  }
  return bridges;
}
