import type { SKRSContext2D } from '@napi-rs/canvas';
import { clamp } from '../../../src/engine/clamp';

export type Spot = [x: number, y: number];

export interface Area {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** Side of a block of cells for which `valueIn` is called once. */
const BLOCK = 16;

/** A coordinate of a Catmull-Rom spline between `from` and `to`. `share` goes from 0 at `from` to 1 at `to`. */
const splineValue = (before: number, from: number, to: number, after: number, share: number): number =>
  0.5 *
  (2 * from +
    (to - before) * share +
    (2 * before - 5 * from + 4 * to - after) * share * share +
    (3 * from - before - 3 * to + after) * share * share * share);

/** A smooth curve through the points, with a spot about every `step` pixels. */
export function curve(points: Spot[], step = 24): Spot[] {
  const result: Spot[] = [];
  for (let i = 0; i + 1 < points.length; i++) {
    const from = points[i];
    const to = points[i + 1];
    const before = points[i - 1] ?? from;
    const after = points[i + 2] ?? to;
    const spots = Math.max(1, Math.round(Math.hypot(to[0] - from[0], to[1] - from[1]) / step));
    for (let spot = 0; spot < spots; spot++) {
      const share = spot / spots;
      result.push([
        splineValue(before[0], from[0], to[0], after[0], share),
        splineValue(before[1], from[1], to[1], after[1], share),
      ]);
    }
  }
  result.push(points[points.length - 1]);
  return result;
}

/** A part of a line, by the indexes of its first and last spot. */
type PartOfLine = [first: number, last: number];

/** How far from the beginning (0) to the end (1) of the straight way dx, dy its nearest point to x, y lies. */
const shareBeforeNearest = (x: number, y: number, dx: number, dy: number): number =>
  clamp((x * dx + y * dy) / (dx * dx + dy * dy || 1), 0, 1);

/**
 * Finds the point of a line that is nearest to x, y. Returns its distance, and which `share` of the line lies before it:
 * each piece between two spots counts the same. With the last argument, only this part of the line is searched.
 */
export function nearest(
  line: Spot[],
  x: number,
  y: number,
  [first, last]: PartOfLine = [0, line.length - 1],
): { distance: number; share: number } {
  let leastSquared = Infinity;
  let share = 0;
  for (let i = first; i < last; i++) {
    const [fromX, fromY] = line[i];
    const dx = line[i + 1][0] - fromX;
    const dy = line[i + 1][1] - fromY;
    const shareOfPiece = shareBeforeNearest(x - fromX, y - fromY, dx, dy);
    const distanceX = x - fromX - dx * shareOfPiece;
    const distanceY = y - fromY - dy * shareOfPiece;
    const squaredDistance = distanceX * distanceX + distanceY * distanceY;
    if (squaredDistance >= leastSquared) continue;
    leastSquared = squaredDistance;
    share = (i + shareOfPiece) / (line.length - 1);
  }
  return { distance: Math.sqrt(leastSquared), share };
}

/** The part of a line between its first and last piece within `reach` of a rectangle. Null if there is no such piece. */
export function partNear(line: Spot[], { left, top, right, bottom }: Area, reach: number): PartOfLine | null {
  let part: PartOfLine | null = null;
  for (let i = 0; i + 1 < line.length; i++) {
    const [fromX, fromY] = line[i];
    const [toX, toY] = line[i + 1];
    const isBeside = Math.max(fromX, toX) < left - reach || Math.min(fromX, toX) > right + reach;
    const isAboveOrBelow = Math.max(fromY, toY) < top - reach || Math.min(fromY, toY) > bottom + reach;
    if (isBeside || isAboveOrBelow) continue;
    part = [part ? part[0] : i, i + 1];
  }
  return part;
}

/** Length of the bends of rivers and roads, in units. */
const BEND_LENGTH = 150;
/** Number of spots at each end of a line over which its bends get smaller. */
const FADING_SPOTS = 5;

/**
 * The line with bends to both sides, up to `widestBend` wide, so that rivers and roads look natural. The bends get
 * smaller towards both ends, which stay in their places.
 */
export function winding(line: Spot[], widestBend: number, noise: (x: number, y: number) => number): Spot[] {
  // Each line gets bends of its own.
  const seed = line[0][0] / 100;
  let lengthSoFar = 0;
  return line.map(([x, y], i) => {
    const { directionX, directionY, pieceLength } = courseAt(line, i);
    lengthSoFar += pieceLength;
    const fading = Math.min(1, i / FADING_SPOTS, (line.length - 1 - i) / FADING_SPOTS);
    const shift = widestBend * noise(lengthSoFar / BEND_LENGTH, seed) * fading;
    // Moves the spot sideways, at a right angle to the line.
    return [x - directionY * shift, y + directionX * shift];
  });
}

/** The direction of a line at one of its spots, and the mean length of the pieces before and after this spot. */
function courseAt(line: Spot[], i: number): { directionX: number; directionY: number; pieceLength: number } {
  const [beforeX, beforeY] = line[Math.max(0, i - 1)];
  const [afterX, afterY] = line[Math.min(line.length - 1, i + 1)];
  const dx = afterX - beforeX;
  const dy = afterY - beforeY;
  const lengthOfTwoPieces = Math.hypot(dx, dy) || 1;
  return {
    directionX: dx / lengthOfTwoPieces,
    directionY: dy / lengthOfTwoPieces,
    pieceLength: lengthOfTwoPieces / 2,
  };
}

/** How far along a straight way another one crosses it, from 0 to below 1. Null if they do not cross. */
function shareAtCrossing([fromX, fromY]: Spot, [toX, toY]: Spot, otherFrom: Spot, otherTo: Spot): number | null {
  const [dx, dy] = [toX - fromX, toY - fromY];
  const [otherDx, otherDy] = [otherTo[0] - otherFrom[0], otherTo[1] - otherFrom[1]];
  const [gapX, gapY] = [otherFrom[0] - fromX, otherFrom[1] - fromY];
  const cross = dx * otherDy - dy * otherDx;
  const areParallel = !cross;
  if (areParallel) return null;
  const share = (gapX * otherDy - gapY * otherDx) / cross;
  const otherShare = (gapX * dy - gapY * dx) / cross;
  const isOnBoth = share >= 0 && share < 1 && otherShare >= 0 && otherShare < 1;
  return isOnBoth ? share : null;
}

/** The points where two lines cross, with the direction of the first line there. */
export function crossings(line: Spot[], other: Spot[]): { x: number; y: number; angle: number }[] {
  const points: { x: number; y: number; angle: number }[] = [];
  for (let i = 0; i + 1 < line.length; i++) {
    const [from, to] = [line[i], line[i + 1]];
    const dx = to[0] - from[0];
    const dy = to[1] - from[1];
    for (let k = 0; k + 1 < other.length; k++) {
      const share = shareAtCrossing(from, to, other[k], other[k + 1]);
      if (share !== null) points.push({ x: from[0] + dx * share, y: from[1] + dy * share, angle: Math.atan2(dy, dx) });
    }
  }
  return points;
}

/**
 * A value that changes slowly: computed every `step` pixels, and interpolated between. `valueIn` gets an area, so that
 * it can leave out what is too far away to matter there.
 */
export class Grid {
  private readonly values: Float32Array;
  private readonly columns: number;

  constructor(
    private readonly left: number,
    private readonly top: number,
    width: number,
    height: number,
    private readonly step: number,
    valueIn: (area: Area) => (x: number, y: number) => number,
  ) {
    this.columns = Math.ceil(width / step) + 2;
    const rows = Math.ceil(height / step) + 2;
    this.values = new Float32Array(this.columns * rows);
    for (let high = 0; high < rows; high += BLOCK)
      for (let wide = 0; wide < this.columns; wide += BLOCK) {
        const right = Math.min(wide + BLOCK, this.columns);
        const bottom = Math.min(high + BLOCK, rows);
        const value = valueIn({
          left: left + wide * step,
          top: top + high * step,
          right: left + right * step,
          bottom: top + bottom * step,
        });
        for (let row = high; row < bottom; row++)
          for (let column = wide; column < right; column++)
            this.values[row * this.columns + column] = value(left + column * step, top + row * step);
      }
  }

  /** The value at a point, interpolated between the four computed values around it. */
  at(x: number, y: number): number {
    const columnPosition = Math.max(0, (x - this.left) / this.step);
    const rowPosition = Math.max(0, (y - this.top) / this.step);
    const column = Math.min(Math.floor(columnPosition), this.columns - 2);
    const row = Math.min(Math.floor(rowPosition), this.values.length / this.columns - 2);
    const i = row * this.columns + column;
    const across = Math.min(1, columnPosition - column);
    const down = Math.min(1, rowPosition - row);
    const { values, columns } = this;
    return (
      (values[i] * (1 - across) + values[i + 1] * across) * (1 - down) +
      (values[i + columns] * (1 - across) + values[i + columns + 1] * across) * down
    );
  }
}

/** Begins a path along the given points. */
export function trace(context: SKRSContext2D, way: Spot[]): void {
  context.beginPath();
  way.forEach(([x, y], i) => (i ? context.lineTo(x, y) : context.moveTo(x, y)));
}
