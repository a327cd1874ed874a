import { Line } from './Line';
import { boxesMeet, boxOf, type Obstacle } from './NavPoly';
import { distance, type Spot, Vector2f } from './Vector2f';

/** Halvings in the search for the place where a way may leave its line. */
const DEPTH = 20;
/** A corner may move when the line from just before it is free, in per cent of the way to it. */
const BEFORE_CORNER = 99.7;

/** Draws a way through the edges that it must cross tight, and leaves room around obstacles. */
export class Channel {
  private path: Vector2f[] = [];
  private _MyNoMovePolygons: Obstacle[] = [];
  private readonly OptimizationLine = new Line();

  /** The portals begin with the start and end with the end, as lines without length. */
  stringPull(portals: readonly Line[], obstacles: readonly Obstacle[]): Vector2f[] {
    const target = portals[portals.length - 1].start;
    let last: Spot = portals[0].start;
    this.path = [new Vector2f(last.x, last.y)];
    for (const { start, end } of portals) {
      const byStart = distance(last, start) + distance(start, target);
      last = byStart < distance(last, end) + distance(end, target) ? start : end;
      this.path.push(new Vector2f(last.x, last.y));
    }
    const PullRect = boxOf(this.path);
    this._MyNoMovePolygons = obstacles.filter((obstacle) => boxesMeet(obstacle.expansionBox, PullRect));
    this.passCorners();
    this.leaveCorners();
    while (this.stringPullOptimization1());
    this.stringPullOptimization3(1);
    this.stringPullOptimization3(-1);
    return this.path;
  }

  private isFree(from: Spot, to: Spot): boolean {
    const line = this.OptimizationLine.setData3(from, to);
    for (const obstacle of this._MyNoMovePolygons) if (obstacle.isLineIntersectRectangle2(line)) return false;
    return true;
  }

  /** Where the way runs through the corner of an obstacle it gets a point beside it. */
  private passCorners(): void {
    const { path } = this;
    for (let i = 0; i < path.length - 2; i++) {
      const from = path[i];
      const to = path[i + 1];
      const line = this.OptimizationLine.setData3(from, to);
      for (const { expansionBox, points, expansionSmallPosArr: ring } of this._MyNoMovePolygons) {
        if (!boxesMeet(expansionBox, line)) continue;
        for (let k = 0; k < points.length; k++) {
          const corner = points[k];
          if (line.pointOnSegment(corner.x, corner.y) && distance(corner, from) > 0.5 && distance(corner, to) > 0.5)
            path.splice(path.indexOf(to), 0, new Vector2f(ring[k].x, ring[k].y));
        }
      }
    }
  }

  /** Points on the corner of an obstacle move off it, those inside one go. */
  private leaveCorners(): void {
    const { path } = this;
    for (let i = 1; i < path.length - 1; i++) {
      const point = path[i];
      for (const obstacle of this._MyNoMovePolygons) {
        const { left, right, top, bottom } = obstacle.expansionBox;
        if (point.x < left || point.x >= right || point.y < top || point.y >= bottom) continue;
        const corner = obstacle.cornerAt(point);
        if (corner >= 0) {
          const beside = obstacle.expansionSmallPosArr[corner];
          point.setValue(beside.x, beside.y);
          break;
        }
        if (obstacle.contains(point.x, point.y)) {
          path.splice(i--, 1);
          break;
        }
      }
    }
  }

  /** Takes out points that the way need not visit. */
  private stringPullOptimization1(): boolean {
    const { path } = this;
    const before = path.length;
    for (let i = 0; i < path.length - 2; i++)
      while (i < path.length - 2 && this.isFree(path[i], path[i + 2])) path.splice(i + 1, 1);
    return path.length < before;
  }

  /** Each corner slides back along the way to it, as far as the line to the next point stays free. */
  private stringPullOptimization3(step: 1 | -1): void {
    const { path } = this;
    const first = step > 0 ? 0 : path.length - 1;
    for (let i = first; path[i + 2 * step]; i += step) {
      const from = path[i];
      const corner = path[i + step];
      const next = path[i + 2 * step];
      const line = Line.of(from, corner);
      const share = this.SegmentOptimization(line, next);
      if (share === undefined) continue;
      const to = line.Intercept2(share);
      if (distance(from, to) + distance(to, next) <= line.distance() + distance(corner, next))
        corner.setValue(to.x, to.y);
    }
  }

  /** The first place on a line, in per cent of it, from which the target can be reached straight and sooner. */
  private SegmentOptimization(line: Line, target: Spot): number | undefined {
    if (!this.isFree(line.Intercept2(BEFORE_CORNER), target)) return undefined;
    // All lines that are tried lie between these three points.
    const between = {
      left: Math.min(line.left, target.x),
      right: Math.max(line.right, target.x),
      top: Math.min(line.top, target.y),
      bottom: Math.max(line.bottom, target.y),
    };
    const walls: Line[] = [];
    for (const { expansionBox, expansionEdges } of this._MyNoMovePolygons)
      if (boxesMeet(expansionBox, between))
        for (const edge of expansionEdges) if (boxesMeet(edge, between)) walls.push(edge);
    const whole = Math.round(line.distance() + distance(line.end, target));
    let low = 0;
    let high = 100;
    let best: number | undefined;
    for (let depth = 0; depth < DEPTH; depth++) {
      const middle = (low + high) / 2;
      const point = line.Intercept2(middle);
      const way = this.OptimizationLine.setData3(point, target);
      let isOpen = Math.round(distance(line.start, point) + distance(point, target)) < whole;
      for (let i = 0; isOpen && i < walls.length; i++) isOpen = !walls[i].IsTwoLineSegmentIntersect(way);
      if (isOpen) best = high = middle;
      else low = middle;
    }
    return best;
  }
}
