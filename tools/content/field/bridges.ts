import { type Spot } from '../land/lines';
import { smooth } from '../land/noise';
import { Terrain } from '../land/terrain';
import { UNIT } from './plan';
import { SQUARE } from './lattice';
import type { LandPlan } from '../land/LandPlan';
import { crossings } from '../land/crossings';

/**
 * Longest distance, in units, from a point of a river to its nearest bridge. Where the distance would be longer, the
 * river gets another bridge.
 */
const FARTHEST_BRIDGE = 900;
/** Smallest distance of such a further bridge from both ends of the river, in units. */
const DISTANCE_FROM_ENDS = 260;
/** Distance from a bridge, in units, at which roads begin to turn towards it. */
const BEND_DISTANCE = 260;
/** Distance from a bridge, in units, within which roads are moved as far as the bridge. */
const FULL_MOVE_DISTANCE = BEND_DISTANCE / 3;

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

/** The middle of the square that contains a position, in pixels. */
const middleOfSquare = (value: number) => (Math.floor(value / SQUARE) + 0.5) * SQUARE;

/** The roads of a plan with their bends. The terrain's area has no effect on them, so the smallest one is enough. */
const roadsOf = (land: LandPlan): Spot[][] => new Terrain(land, 0, 0, 1, 1).roads;

/**
 * The roads of a plan, moved so that they pass over the middle of their bridges. A bridge can lie a little beside the
 * point where the planned road crosses the river.
 */
export function roadsOver(bridges: readonly Bridge[], land: LandPlan): Spot[][] {
  const moveToBridges = ([x, y]: Spot): Spot => {
    let [newX, newY] = [x, y];
    for (const bridge of bridges) {
      const [crossingX, crossingY] = bridge.crossing;
      const distance = Math.hypot(x - crossingX, y - crossingY);
      const shareOfMove = 1 - smooth(FULL_MOVE_DISTANCE, BEND_DISTANCE, distance);
      // Bridges are given in pixels, and roads in units.
      const [bridgeX, bridgeY] = [bridge.x / UNIT, bridge.y / UNIT];
      newX += (bridgeX - crossingX) * shareOfMove;
      newY += (bridgeY - crossingY) * shareOfMove;
    }
    return [newX, newY];
  };
  return roadsOf(land).map((road) => road.map(moveToBridges));
}

/**
 * The bridge over a river at one of its points, given in units. The bridge runs from top to bottom if the river flows
 * mainly sideways there, and otherwise from left to right.
 */
function bridgeOver(river: Spot[], crossing: Spot): Bridge {
  const [x, y] = crossing;
  const distanceOf = ([spotX, spotY]: Spot) => Math.hypot(spotX - x, spotY - y);
  const nearestSpot = river.reduce((best, spot, i) => (distanceOf(spot) < distanceOf(river[best]) ? i : best), 0);
  // The direction of the river, from a few points before the crossing to a few points after it.
  const [upstreamX, upstreamY] = river[Math.max(0, nearestSpot - 4)];
  const [downstreamX, downstreamY] = river[Math.min(river.length - 1, nearestSpot + 4)];
  const upright = Math.abs(downstreamX - upstreamX) > Math.abs(downstreamY - upstreamY);
  // A bridge is as wide as a square, so it is moved sideways to the middle of one.
  return upright
    ? { x: middleOfSquare(x * UNIT), y: y * UNIT, upright, crossing }
    : { x: x * UNIT, y: middleOfSquare(y * UNIT), upright, crossing };
}

const isFarFromAll = ([x, y]: Spot, others: Spot[], distance: number) =>
  others.every(([otherX, otherY]) => Math.hypot(otherX - x, otherY - y) > distance);

/** The points of a river that get a bridge: where roads cross it, and wherever the next bridge would be too far away. */
function bridgePointsOf(river: Spot[], roads: Spot[][]): Spot[] {
  const bridgePoints = roads.flatMap((road) => crossings(river, road)).map(({ x, y }): Spot => [x, y]);
  const riverEnds = [river[0], river[river.length - 1]];
  for (const spot of river) {
    // Each bridge that this loop adds counts for the following spots.
    const needsBridge = isFarFromAll(spot, bridgePoints, FARTHEST_BRIDGE);
    if (needsBridge && isFarFromAll(spot, riverEnds, DISTANCE_FROM_ENDS)) bridgePoints.push(spot);
  }
  return bridgePoints;
}

/** Places bridges where roads cross rivers, and further ones on long rivers, so that teams need no long detours. */
export function bridgesOf(land: LandPlan): Bridge[] {
  // `Terrain` gives rivers and roads their bends. Nothing else of it is needed here.
  const { rivers, roads } = new Terrain({ ...land, waters: [], mountains: [], woods: [], places: [] }, 0, 0, 1, 1);
  return rivers.flatMap(({ way: river }) => bridgePointsOf(river, roads).map((point) => bridgeOver(river, point)));
}
