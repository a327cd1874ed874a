export type Spot = [x: number, y: number];

export interface Area {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** Side of a block of cells for which `valueIn` is called once. */
const BLOCK = 16;

/** A smooth curve (a Catmull-Rom spline) through the points, with a spot about every `step` pixels. */
export function curve(points: Spot[], step = 24): Spot[] {
  const result: Spot[] = [];
  for (let i = 0; i + 1 < points.length; i++) {
    const before = points[i - 1] ?? points[i];
    const from = points[i];
    const to = points[i + 1];
    const after = points[i + 2] ?? points[i + 1];
    const spots = Math.max(1, Math.round(Math.hypot(to[0] - from[0], to[1] - from[1]) / step));
    for (let spot = 0; spot < spots; spot++) {
      const share = spot / spots;
      const valueAt = (axis: 0 | 1) =>
        0.5 *
        (2 * from[axis] +
          (to[axis] - before[axis]) * share +
          (2 * before[axis] - 5 * from[axis] + 4 * to[axis] - after[axis]) * share * share +
          (3 * from[axis] - before[axis] - 3 * to[axis] + after[axis]) * share * share * share);
      result.push([valueAt(0), valueAt(1)]);
    }
  }
  result.push(points[points.length - 1]);
  return result;
}

/**
 * The distance of a point from a line of spots, or from its part between the spots `first` and `last`. `share` is the
 * share of the line before the nearest point.
 */
export function nearest(
  line: Spot[],
  x: number,
  y: number,
  [first, last]: Spot = [0, line.length - 1],
): { distance: number; share: number } {
  let leastSquared = Infinity;
  let share = 0;
  for (let i = first; i < last; i++) {
    const [fromX, fromY] = line[i];
    const dx = line[i + 1][0] - fromX;
    const dy = line[i + 1][1] - fromY;
    const shareOfPart = Math.min(1, Math.max(0, ((x - fromX) * dx + (y - fromY) * dy) / (dx * dx + dy * dy || 1)));
    // From the nearest point of this part to x, y.
    const offX = x - fromX - dx * shareOfPart;
    const offY = y - fromY - dy * shareOfPart;
    const squaredDistance = offX * offX + offY * offY;
    if (squaredDistance >= leastSquared) continue;
    leastSquared = squaredDistance;
    share = (i + shareOfPart) / (line.length - 1);
  }
  return { distance: Math.sqrt(leastSquared), share };
}

/** The first and last spot of the part of a line that comes within `reach` of a rectangle. Null when no part does. */
export function partNear(line: Spot[], { left, top, right, bottom }: Area, reach: number): Spot | null {
  let part: Spot | null = null;
  for (let i = 0; i + 1 < line.length; i++) {
    const [fromX, fromY] = line[i];
    const [toX, toY] = line[i + 1];
    if (Math.max(fromX, toX) < left - reach || Math.min(fromX, toX) > right + reach) continue;
    if (Math.max(fromY, toY) < top - reach || Math.min(fromY, toY) > bottom + reach) continue;
    if (part) part[1] = i + 1;
    else part = [i, i + 1];
  }
  return part;
}

/**
 * The line with bends to both sides, up to `widestBend` wide, so that rivers and roads look natural. The bends get
 * smaller towards both ends, which stay in their places.
 */
export function winding(line: Spot[], widestBend: number, noise: (x: number, y: number) => number): Spot[] {
  let lengthSoFar = 0;
  return line.map(([x, y], i) => {
    const before = line[Math.max(0, i - 1)];
    const after = line[Math.min(line.length - 1, i + 1)];
    const dx = after[0] - before[0];
    const dy = after[1] - before[1];
    const length = Math.hypot(dx, dy) || 1;
    // `length` spans the pieces before and after this spot.
    lengthSoFar += length / 2;
    const shift =
      widestBend * noise(lengthSoFar / 150, line[0][0] / 100) * Math.min(1, i / 5, (line.length - 1 - i) / 5);
    return [x - (dy / length) * shift, y + (dx / length) * shift];
  });
}

/** The points where two lines cross, with the direction of the first line there. */
export function crossings(line: Spot[], other: Spot[]): { x: number; y: number; angle: number }[] {
  const points: { x: number; y: number; angle: number }[] = [];
  for (let i = 0; i + 1 < line.length; i++) {
    const [fromX, fromY] = line[i];
    const dx = line[i + 1][0] - fromX;
    const dy = line[i + 1][1] - fromY;
    for (let k = 0; k + 1 < other.length; k++) {
      const [otherX, otherY] = other[k];
      const otherDx = other[k + 1][0] - otherX;
      const otherDy = other[k + 1][1] - otherY;
      const cross = dx * otherDy - dy * otherDx;
      const areParallel = !cross;
      if (areParallel) continue;
      const shareOfLine = ((otherX - fromX) * otherDy - (otherY - fromY) * otherDx) / cross;
      const shareOfOther = ((otherX - fromX) * dy - (otherY - fromY) * dx) / cross;
      if (shareOfLine >= 0 && shareOfLine < 1 && shareOfOther >= 0 && shareOfOther < 1)
        points.push({ x: fromX + dx * shareOfLine, y: fromY + dy * shareOfLine, angle: Math.atan2(dy, dx) });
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
