import { Line } from './Line';
import type { NavPoly } from './NavPoly';
import { distance, type Spot, Vector2f } from './Vector2f';

// The first route over the polygons that `AStar` has found. It passes all obstacles, but makes detours, which `Channel`
// removes afterwards.
//
// Polygons of the ground end at the obstacles, so a straight way over them can touch the corner of an obstacle. The route
// then passes a point beside the corner instead (`Corner.beside`).

/** A point within this many pixels of a corner counts as on the corner. */
const CORNER_TOLERANCE = 0.5;

/**
 * Leads a route over one end of each portal: the one that makes the shorter way to the target. The first portal is the
 * start itself, the last one the target. Between two portals is one polygon of `ground`.
 */
export function routeOverPortals(portals: readonly Line[], ground: readonly NavPoly[]): Vector2f[] {
  const target = portals[portals.length - 1].start;
  let last: Spot = portals[0].start;
  const route = [new Vector2f(last.x, last.y)];
  for (let i = 0; i < ground.length; i++) {
    // The first portal is the start itself, which has no polygon before it.
    const polygonBefore = ground[Math.max(i - 1, 0)];
    const next = shorterEnd(portals[i], last, target);
    for (const point of [...pointsBesideCorners(last, next, polygonBefore), next]) {
      const walkable = walkablePoint(point, polygonBefore);
      if (walkable) route.push(new Vector2f(walkable.x, walkable.y));
    }
    last = next;
  }
  route.push(new Vector2f(target.x, target.y));
  return route;
}

/** The end of a portal over which the way between two points is shorter. */
function shorterEnd({ start, end }: Line, from: Spot, to: Spot): Spot {
  const lengthOver = (point: Spot) => distance(from, point) + distance(point, to);
  return lengthOver(start) < lengthOver(end) ? start : end;
}

/** The points beside all corners of obstacles that a straight way touches, except for corners at its ends. */
function pointsBesideCorners(from: Spot, to: Spot, { corners }: NavPoly): Spot[] {
  if (!corners.length) return [];
  const way = Line.of(from, to);
  const isAtEnd = (corner: Spot) =>
    distance(corner, from) <= CORNER_TOLERANCE || distance(corner, to) <= CORNER_TOLERANCE;
  return corners.flatMap(({ at, beside }) => (way.pointOnSegment(at.x, at.y) && !isAtEnd(at) ? beside : []));
}

/** Where a route can pass a point: beside it if it is the corner of an obstacle; null if it is inside an obstacle. */
function walkablePoint(point: Spot, { corners, obstacles }: NavPoly): Spot | null {
  const corner = corners.find(({ at }) => distance(at, point) <= CORNER_TOLERANCE);
  if (corner) return corner.beside;
  return obstacles.some((obstacle) => obstacle.contains(point.x, point.y)) ? null : point;
}
