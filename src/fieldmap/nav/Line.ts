import type { Box } from './box';
import { distance, type Spot, Vector2f } from './Vector2f';

/** A point is on a line if the parallelogram that it spans with the line has a smaller area than this. */
const MAX_LINE_ERROR = 0.005;

/**
 * A straight segment of a route or outline. Its bounds (`left`, `right`, `top`, `bottom`) let most intersection tests
 * end early.
 */
export class Line {
  readonly start = new Vector2f();
  readonly end = new Vector2f();
  left = 0;
  right = 0;
  top = 0;
  bottom = 0;

  static of(start: Spot, end: Spot): Line {
    return new Line().setData3(start, end);
  }

  setData3(start: Spot, end: Spot): this {
    return this.setData2(start.x, start.y, end.x, end.y);
  }

  /** Moves the line, so that a single line can be used for many tests. */
  setData2(x1: number, y1: number, x2: number, y2: number): this {
    this.start.x = x1;
    this.start.y = y1;
    this.end.x = x2;
    this.end.y = y2;
    this.left = Math.min(x1, x2);
    this.right = Math.max(x1, x2);
    this.top = Math.min(y1, y2);
    this.bottom = Math.max(y1, y2);
    return this;
  }

  distance(): number {
    return distance(this.start, this.end);
  }

  /** Positive if the point is on one side of the line, negative if it is on the other side, 0 if it is on the line. */
  PointAtLineLeftRight2({ x, y }: Spot): number {
    const { start, end } = this;
    return (start.x - x) * (end.y - y) - (start.y - y) * (end.x - x);
  }

  /** Whether the line meets a box. Touching counts. */
  meets(box: Box): boolean {
    const isBeside = this.left > box.right || this.right < box.left || this.top > box.bottom || this.bottom < box.top;
    // A diagonal line can still pass beside a corner of the box.
    return !isBeside && this.extensionMeets(box);
  }

  /** Whether the line would meet a box if it were endless in both directions. */
  private extensionMeets({ left, right, top, bottom }: Box): boolean {
    const { start, end } = this;
    const dx = end.x - start.x;
    const dy = end.y - start.y;
    const centreX = (left + right) / 2;
    const centreY = (top + bottom) / 2;
    // How far the centre of the box is from the line, and how far the box reaches towards the line. Both are multiplied
    // by twice the length of the line, which saves a division.
    const distance = 2 * Math.abs(dx * (centreY - start.y) - dy * (centreX - start.x));
    const reach = Math.abs(dx) * (bottom - top) + Math.abs(dy) * (right - left);
    return distance <= reach;
  }

  /** Whether a point is on the line, between its ends. */
  pointOnSegment(x: number, y: number): boolean {
    const { start, end } = this;
    return (
      this.left <= x &&
      x <= this.right &&
      this.top <= y &&
      y <= this.bottom &&
      // 0 if the point and both ends are on one straight line.
      Math.abs((start.x - x) * (end.y - y) - (end.x - x) * (start.y - y)) < MAX_LINE_ERROR
    );
  }

  /** Whether two segments intersect: the ends of each are on different sides of the other. Touching counts. */
  IsTwoLineSegmentIntersect(other: Line): boolean {
    const areApart =
      this.left > other.right || this.right < other.left || this.top > other.bottom || this.bottom < other.top;
    if (areApart) return false;
    if (sameSide(other.PointAtLineLeftRight2(this.start), other.PointAtLineLeftRight2(this.end))) return false;
    return !sameSide(this.PointAtLineLeftRight2(other.start), this.PointAtLineLeftRight2(other.end));
  }

  /** The point where this line intersects another one. The lines must intersect. */
  Inter({ start, end }: Line): Spot {
    // Proportional to the distances of the other line's ends from this line.
    const startDistance = Math.abs(this.PointAtLineLeftRight2(start));
    const endDistance = Math.abs(this.PointAtLineLeftRight2(end));
    const sum = startDistance + endDistance;
    // The lines lie on each other: take the centre of all four ends.
    if (!sum)
      return {
        x: (this.start.x + this.end.x + start.x + end.x) / 4,
        y: (this.start.y + this.end.y + start.y + end.y) / 4,
      };
    const between = (from: number, to: number) => (to * startDistance + from * endDistance) / sum;
    return { x: between(start.x, end.x), y: between(start.y, end.y) };
  }

  /** The point at a percentage of the way from start to end. */
  Intercept2(percent: number): Spot {
    const { start, end } = this;
    return { x: start.x + ((end.x - start.x) * percent) / 100, y: start.y + ((end.y - start.y) * percent) / 100 };
  }
}

/** Whether two results of `PointAtLineLeftRight2` are on the same side of the line. */
export const sameSide = (a: number, b: number) => (a > 0 && b > 0) || (a < 0 && b < 0);
