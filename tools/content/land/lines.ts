import type { SKRSContext2D } from '@napi-rs/canvas';
import { clamp } from '../../../src/engine/clamp';

export type Spot = [x: number, y: number];

export interface Area {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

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

/** Begins a path along the given points. */
export function trace(context: SKRSContext2D, way: Spot[]): void {
  context.beginPath();
  way.forEach(([x, y], i) => (i ? context.lineTo(x, y) : context.moveTo(x, y)));
}
