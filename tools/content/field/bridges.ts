import { crossings, type Spot } from '../land/lines';
import { type LandPlan, Terrain } from '../land/terrain';
import { UNIT } from './plan';
import { SQUARE } from './lattice';

/** Units of a river without a bridge, at most. */
const APART = 900;
/** Units between a bridge and the end of its river. */
const END = 260;

/** Leads straight across a river, as wide as a square of the ground. */
export interface Bridge {
  /** Its middle, in pixels of the map. */
  x: number;
  y: number;
  /** Runs from top to bottom, else from left to right. */
  upright: boolean;
}

const middle = (value: number) => (Math.floor(value / SQUARE) + 0.5) * SQUARE;

/** Where roads cross rivers, and now and then between. */
export function bridgesOf(land: LandPlan): Bridge[] {
  const { rivers, roads } = new Terrain({ ...land, waters: [], mountains: [], woods: [], places: [] }, 0, 0, 1, 1);
  const bridges: Bridge[] = [];
  for (const { way } of rivers) {
    const crossed = roads.flatMap((road) => crossings(way, road)).map(({ x, y }): Spot => [x, y]);
    const far = (spot: Spot, from: Spot[], by: number) =>
      from.every(([x, y]) => Math.hypot(x - spot[0], y - spot[1]) > by);
    for (const spot of way)
      if (far(spot, crossed, APART) && far(spot, [way[0], way[way.length - 1]], END)) crossed.push(spot);
    for (const [x, y] of crossed) {
      const at = way.reduce((best, spot, i) => {
        const by = ([a, b]: Spot) => Math.hypot(a - x, b - y);
        return by(spot) < by(way[best]) ? i : best;
      }, 0);
      const [before, after] = [way[Math.max(0, at - 4)], way[Math.min(way.length - 1, at + 4)]];
      const upright = Math.abs(after[0] - before[0]) > Math.abs(after[1] - before[1]);
      const [px, py] = [x * UNIT, y * UNIT];
      bridges.push(upright ? { x: middle(px), y: py, upright } : { x: px, y: middle(py), upright });
    }
  }
  return bridges;
}
