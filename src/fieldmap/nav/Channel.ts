import { Line } from './Line';
import { type NavPoly, type Obstacle } from './NavPoly';
import { boxesMeet, boxOf } from './box';
import { distance, type Spot, Vector2f } from './Vector2f';

// Second part of the search for a route. `AStar` has found the polygons through which the route leads. `Channel` finds
// the shortest way through them that keeps its distance from obstacles.
//
// The way leads over portals, the edges that neighbouring polygons share. `stringPull` first connects one end of each
// portal, and then shortens this way like a string that is pulled tight: it leaves out points that are not needed, and
// cuts the corners that remain.

/** Precision in pixels of the point that `firstPercent` finds on a line. */
const PRECISION = 0.1;
/** A point within this many pixels of a corner counts as on the corner. */
const CORNER_TOLERANCE = 0.5;
/**
 * A corner of a route is moved only if the next point is visible from a point shortly before the corner. This is the
 * position of that point, in percent of the line that leads to the corner.
 */
const BEFORE_CORNER = 99.7;

/** Directions in which the corners of a route are processed. */
const FORWARDS = 1;
const BACKWARDS = -1;

/** Finds the shortest route through a chain of polygons that keeps its distance from obstacles. */
export class Channel {
  private path: Vector2f[] = [];
  private _MyNoMovePolygons: Obstacle[] = [];
  private readonly OptimizationLine = new Line();

  /**
   * Finds the route in two steps: a first route from portal to portal, which is then shortened like a string that is
   * pulled tight. `portals`: the edges between polygons that the route crosses. The first and the last portal are lines
   * of length 0 at the start and the end of the route. Between two portals is one polygon of `ground`.
   */
  stringPull(portals: readonly Line[], ground: readonly NavPoly[], obstacles: readonly Obstacle[]): Vector2f[] {
    this.passPortals(portals, ground);
    // Only obstacles near the first route can be in its way.
    const PullRect = boxOf(this.path);
    this._MyNoMovePolygons = obstacles.filter((obstacle) => boxesMeet(obstacle.expansionBox, PullRect));
    // Leaves out the points that are not needed.
    this.stringPullOptimization1();
    // Cuts the corners that remain.
    this.stringPullOptimization3(FORWARDS);
    this.stringPullOptimization3(BACKWARDS);
    return this.path;
  }

  /**
   * Leads a first route through one end of each portal: the one that makes the shorter way to the target. The first
   * portal is the start itself, the last one the target. `ground`: the polygons between them.
   */
  private passPortals(portals: readonly Line[], ground: readonly NavPoly[]): void {
    const target = portals[portals.length - 1].start;
    let last: Spot = portals[0].start;
    this.path = [new Vector2f(last.x, last.y)];
    for (let i = 0; i < ground.length; i++) {
      // The first portal is the start itself, which has no polygon before it.
      const polygonBefore = ground[Math.max(i - 1, 0)];
      const next = shorterEnd(portals[i], last, target);
      this.passCorners(last, next, polygonBefore);
      this.addPoint(next, polygonBefore);
      last = next;
    }
    this.path.push(new Vector2f(target.x, target.y));
  }

  private isFree(from: Spot, to: Spot): boolean {
    const line = this.OptimizationLine.setData3(from, to);
    for (const obstacle of this._MyNoMovePolygons) if (obstacle.isLineIntersectRectangle2(line)) return false;
    return true;
  }

  /**
   * If the line between two points touches corners of obstacles, leads the route past each of them at some distance.
   * `addPoint` does the same for corners at `from` and `to`.
   */
  private passCorners(from: Spot, to: Spot, polygon: NavPoly): void {
    if (!polygon.corners.length) return;
    const line = this.OptimizationLine.setData3(from, to);
    for (const { at: corner, beside } of polygon.corners) {
      if (!line.pointOnSegment(corner.x, corner.y)) continue;
      const isAtEnd = distance(corner, from) <= CORNER_TOLERANCE || distance(corner, to) <= CORNER_TOLERANCE;
      if (!isAtEnd) this.addPoint(beside, polygon);
    }
  }

  /**
   * Adds a point to the route. A point on the corner of an obstacle is moved beside it, and a point inside an obstacle
   * is left out.
   */
  private addPoint(point: Spot, { corners, obstacles }: NavPoly): void {
    const corner = corners.find(({ at }) => distance(at, point) <= CORNER_TOLERANCE);
    const isBlocked = !corner && obstacles.some((obstacle) => obstacle.contains(point.x, point.y));
    if (isBlocked) return;
    const { x, y } = corner?.beside ?? point;
    this.path.push(new Vector2f(x, y));
  }

  /**
   * Removes each point whose neighbours can be connected by a free straight line, until all remaining points are
   * needed.
   */
  private stringPullOptimization1(): void {
    const { path } = this;
    let lengthBefore: number;
    do {
      lengthBefore = path.length;
      for (let i = 0; i < path.length - 2; i++)
        while (i < path.length - 2 && this.isFree(path[i], path[i + 2])) path.splice(i + 1, 1);
    } while (path.length < lengthBefore);
  }

  /**
   * Cuts the corners of the route: it turns earlier towards the next point, if nothing is in the way. `BACKWARDS` follows
   * the route from its end to its start.
   */
  private stringPullOptimization3(step: typeof FORWARDS | typeof BACKWARDS): void {
    const { path } = this;
    const firstCorner = step === FORWARDS ? 1 : path.length - 2;
    // The last point of the route is no corner.
    for (let i = firstCorner; path[i + step]; i += step) {
      const [previous, corner, next] = [path[i - step], path[i], path[i + step]];
      const earlierCorner = this.SegmentOptimization(Line.of(previous, corner), next);
      if (!earlierCorner) continue;
      const lengthOver = (point: Spot) => distance(previous, point) + distance(point, next);
      if (lengthOver(earlierCorner) <= lengthOver(corner)) corner.setValue(earlierCorner.x, earlierCorner.y);
    }
  }

  /**
   * A route follows `line` to a corner at its end, and then goes to `target`. Returns the first point of the line from
   * which the route can go to the target directly; undefined if it must pass the corner.
   */
  private SegmentOptimization(line: Line, target: Spot): Spot | undefined {
    const pointAt = (percent: number): Spot => line.Intercept2(percent);
    // If an obstacle hides the target even shortly before the corner, the route cannot turn earlier.
    if (!this.isFree(pointAt(BEFORE_CORNER), target)) return undefined;
    const walls = this.wallsBetween(line, target);
    const length = line.distance();
    // Lengths are compared in whole pixels.
    const lengthWithCorner = Math.round(length + distance(line.end, target));
    const canTurnAt = (percent: number): boolean => {
      const turn = pointAt(percent);
      const lengthWithTurn = Math.round((percent * length) / 100 + distance(turn, target));
      return lengthWithTurn < lengthWithCorner && !crossesAny(this.OptimizationLine.setData3(turn, target), walls);
    };
    const percent = firstPercent(length, canTurnAt);
    return percent === undefined ? undefined : pointAt(percent);
  }

  /**
   * Edges of obstacles, with their margin, that reach into the triangle between a line and a target. Only these can
   * block the view from the line to the target.
   */
  private wallsBetween(line: Line, target: Spot): Line[] {
    const triangle = [line, Line.of(line.end, target), Line.of(target, line.start)];
    const triangleBox = boxOf([line.start, line.end, target]);
    const innerSide = line.PointAtLineLeftRight2(target);
    const reachesIn = (edge: Line) => boxesMeet(edge, triangleBox) && !isOutside(edge, triangle, innerSide);
    const obstacles = this._MyNoMovePolygons.filter(({ expansionBox }) => boxesMeet(expansionBox, triangleBox));
    return obstacles.flatMap(({ expansionEdges }) => expansionEdges.filter(reachesIn));
  }
}

/** The end of a portal over which the way between two points is shorter. */
function shorterEnd({ start, end }: Line, from: Spot, to: Spot): Spot {
  const lengthOver = (point: Spot) => distance(from, point) + distance(point, to);
  return lengthOver(start) < lengthOver(end) ? start : end;
}

/**
 * The first point of a line that is usable, in percent of the line's `length` in pixels. A binary search: supposes that
 * behind a usable point all others are usable too.
 */
function firstPercent(length: number, isUsable: (percent: number) => boolean): number | undefined {
  let low = 0;
  let high = 100;
  let best: number | undefined;
  const precisionPercent = (100 * PRECISION) / length;
  while (high - low > precisionPercent) {
    const middle = (low + high) / 2;
    if (isUsable(middle)) best = high = middle;
    else low = middle;
  }
  return best;
}

function crossesAny(line: Line, walls: readonly Line[]): boolean {
  for (const wall of walls) if (wall.IsTwoLineSegmentIntersect(line)) return true;
  return false;
}

/**
 * Whether a wall lies completely outside one side of a triangle. Such a wall cannot reach into the triangle.
 * `innerSide`: above or below 0, as `PointAtLineLeftRight2` returns it for points inside.
 */
function isOutside({ start, end }: Line, sides: readonly Line[], innerSide: number): boolean {
  for (const side of sides)
    if (side.PointAtLineLeftRight2(start) * innerSide < 0 && side.PointAtLineLeftRight2(end) * innerSide < 0)
      return true;
  return false;
}
