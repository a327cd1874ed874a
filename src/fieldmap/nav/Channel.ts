import { Line } from './Line';
import { boxesMeet, boxOf, type NavPoly, type Obstacle } from './NavPoly';
import { distance, type Spot, Vector2f } from './Vector2f';

/** Precision in pixels of the point that `SegmentOptimization` finds on a line. */
const PRECISION = 0.1;
/** A point within this many pixels of a corner counts as on the corner. */
const CORNER_TOLERANCE = 0.5;
/**
 * A corner of a route is moved only if the next point is visible from a point shortly before the corner. This is the
 * position of that point, in percent of the line that leads to the corner.
 */
const BEFORE_CORNER = 99.7;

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
    // Only obstacles near the route can be in its way.
    const PullRect = boxOf(this.path);
    this._MyNoMovePolygons = obstacles.filter((obstacle) => boxesMeet(obstacle.expansionBox, PullRect));
    // Removes unnecessary points until all of them are needed, then moves the corners of the route in both directions.
    while (this.stringPullOptimization1());
    this.stringPullOptimization3(1);
    this.stringPullOptimization3(-1);
    return this.path;
  }

  /** Leads a first route through one end of each portal: the one that makes the shorter way to the target. */
  private passPortals(portals: readonly Line[], ground: readonly NavPoly[]): void {
    const target = portals[portals.length - 1].start;
    let last: Spot = portals[0].start;
    this.path = [new Vector2f(last.x, last.y)];
    for (let i = 0; i < ground.length; i++) {
      const { start, end } = portals[i];
      const lengthByStart = distance(last, start) + distance(start, target);
      const lengthByEnd = distance(last, end) + distance(end, target);
      const next = lengthByStart < lengthByEnd ? start : end;
      // The polygon between the last portal and this one.
      const polygon = ground[Math.max(i - 1, 0)];
      this.passCorners(last, next, polygon);
      this.addPoint(next, polygon);
      last = next;
    }
    this.path.push(new Vector2f(target.x, target.y));
  }

  private isFree(from: Spot, to: Spot): boolean {
    const line = this.OptimizationLine.setData3(from, to);
    for (const obstacle of this._MyNoMovePolygons) if (obstacle.isLineIntersectRectangle2(line)) return false;
    return true;
  }

  /** If the line between two points runs through corners of obstacles, adds a point beside each of these corners. */
  private passCorners(from: Spot, to: Spot, ground: NavPoly): void {
    if (!ground.corners.length) return;
    const line = this.OptimizationLine.setData3(from, to);
    for (const { at: corner, beside } of ground.corners) {
      const isBetween =
        line.pointOnSegment(corner.x, corner.y) &&
        distance(corner, from) > CORNER_TOLERANCE &&
        distance(corner, to) > CORNER_TOLERANCE;
      if (isBetween) this.addPoint(beside, ground);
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
   * Removes each point whose neighbours can be connected by a free straight line. Returns whether any point was
   * removed.
   */
  private stringPullOptimization1(): boolean {
    const { path } = this;
    const before = path.length;
    for (let i = 0; i < path.length - 2; i++)
      while (i < path.length - 2 && this.isFree(path[i], path[i + 2])) path.splice(i + 1, 1);
    return path.length < before;
  }

  /**
   * Shortens the route: moves each corner back along the line that leads to it, while the line to the next point stays
   * free. `step`: direction in which the corners are processed.
   */
  private stringPullOptimization3(step: 1 | -1): void {
    const { path } = this;
    const first = step > 0 ? 0 : path.length - 1;
    for (let i = first; path[i + 2 * step]; i += step) {
      const from = path[i];
      const corner = path[i + step];
      const next = path[i + 2 * step];
      const line = Line.of(from, corner);
      // The new place of the corner on the line, for example 80 for the last fifth.
      const percent = this.SegmentOptimization(line, next);
      if (percent === undefined) continue;
      const earlierCorner = line.Intercept2(percent);
      const length = line.distance() + distance(corner, next);
      const newLength = distance(from, earlierCorner) + distance(earlierCorner, next);
      if (newLength <= length) corner.setValue(earlierCorner.x, earlierCorner.y);
    }
  }

  /**
   * Edges of obstacles that reach into the triangle of a line and a target. Only these can block the view from the line
   * to the target.
   */
  private wallsBetween(line: Line, target: Spot): Line[] {
    const triangleBox = boxOf([line.start, line.end, target]);
    const sides = [line, Line.of(line.end, target), Line.of(target, line.start)];
    const innerSide = line.PointAtLineLeftRight2(target);
    const walls: Line[] = [];
    for (const { expansionBox, expansionEdges } of this._MyNoMovePolygons)
      if (boxesMeet(expansionBox, triangleBox))
        for (const edge of expansionEdges)
          if (boxesMeet(edge, triangleBox) && !isOutside(edge, sides, innerSide)) walls.push(edge);
    return walls;
  }

  /**
   * The first point on a line, in percent of its length, from which the target is visible and the route becomes
   * shorter. Found by halving the remaining part of the line again and again.
   */
  private SegmentOptimization(line: Line, target: Spot): number | undefined {
    // The corner stays if the target is hidden from a point just before it.
    if (!this.isFree(line.Intercept2(BEFORE_CORNER), target)) return undefined;
    const walls = this.wallsBetween(line, target);
    const length = line.distance();
    const lengthWithCorner = Math.round(length + distance(line.end, target));
    let low = 0;
    let high = 100;
    let best: number | undefined;
    while ((high - low) * length > 100 * PRECISION) {
      const middle = (low + high) / 2;
      const point = line.Intercept2(middle);
      const shortcut = this.OptimizationLine.setData3(point, target);
      const lengthWithShortcut = Math.round((middle * length) / 100 + distance(point, target));
      const isShorter = lengthWithShortcut < lengthWithCorner;
      // Continues in the half before a usable point, to find an earlier one, and otherwise in the half behind it.
      if (isShorter && !crossesAny(shortcut, walls)) best = high = middle;
      else low = middle;
    }
    return best;
  }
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
