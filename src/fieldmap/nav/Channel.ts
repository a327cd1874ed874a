import { Line } from './Line';
import { type NavPoly, type Obstacle } from './NavPoly';
import { boxesMeet, boxOf } from './box';
import { distance, type Spot, Vector2f } from './Vector2f';
import { routeOverPortals } from './firstRoute';

// Last part of the search for a route. `AStar` has found the polygons through which the route leads, and
// `routeOverPortals` a first route over them, with detours. `Channel` shortens it like a string that is pulled tight:
// first it leaves out the points that are not needed (`stringPullOptimization1`), then it cuts the corners that remain
// (`stringPullOptimization3`). The route always keeps its distance from obstacles.

/** Precision in pixels of the point that `firstPercent` finds on a line. */
const PRECISION = 0.1;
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
  /** The route, which each step of `stringPull` shortens. */
  private path: Vector2f[] = [];
  /** The obstacles near the route. */
  private _MyNoMovePolygons: Obstacle[] = [];
  /** Only for `isFree`: one object for many tests. */
  private readonly OptimizationLine = new Line();

  /**
   * Finds the shortest route. `portals`: the edges between polygons that the route crosses. The first and the last portal
   * are lines of length 0 at the start and the end of the route. Between two portals is one polygon of `ground`.
   */
  stringPull(portals: readonly Line[], ground: readonly NavPoly[], obstacles: readonly Obstacle[]): Vector2f[] {
    this.path = routeOverPortals(portals, ground);
    // Only obstacles near the first route can be in its way.
    const PullRect = boxOf(this.path);
    this._MyNoMovePolygons = obstacles.filter((obstacle) => boxesMeet(obstacle.expansionBox, PullRect));

    // Removes points that the route does not need, and then cuts its corners.
    this.stringPullOptimization1();
    this.stringPullOptimization3(FORWARDS);
    this.stringPullOptimization3(BACKWARDS);
    return this.path;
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

  /** Whether a straight way keeps its distance from all obstacles. */
  private isFree(from: Spot, to: Spot): boolean {
    const line = this.OptimizationLine.setData3(from, to);
    for (const obstacle of this._MyNoMovePolygons) if (obstacle.isLineIntersectRectangle2(line)) return false;
    return true;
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
      return lengthWithTurn < lengthWithCorner && !crossesAny(Line.of(turn, target), walls);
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
    // Above 0 for points on one side of the line, below 0 for those on the other.
    const innerSide = line.PointAtLineLeftRight2(target);
    const reachesIn = (edge: Line) => boxesMeet(edge, triangleBox) && !isOutside(edge, triangle, innerSide);
    const obstacles = this._MyNoMovePolygons.filter(({ expansionBox }) => boxesMeet(expansionBox, triangleBox));
    return obstacles.flatMap(({ expansionEdges }) => expansionEdges.filter(reachesIn));
  }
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
