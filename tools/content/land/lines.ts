export type Spot = [x: number, y: number];

export interface Area {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** Side of a block of cells for which `valueIn` is called once. */
const BLOCK = 16;

/** A smooth curve through the points, with a spot every `step` pixels. */
export function curve(points: Spot[], step = 24): Spot[] {
  const result: Spot[] = [];
  for (let i = 0; i + 1 < points.length; i++) {
    const a = points[i - 1] ?? points[i];
    const b = points[i];
    const c = points[i + 1];
    const d = points[i + 2] ?? points[i + 1];
    const count = Math.max(1, Math.round(Math.hypot(c[0] - b[0], c[1] - b[1]) / step));
    for (let k = 0; k < count; k++) {
      const t = k / count;
      const at = (axis: 0 | 1) =>
        0.5 *
        (2 * b[axis] +
          (c[axis] - a[axis]) * t +
          (2 * a[axis] - 5 * b[axis] + 4 * c[axis] - d[axis]) * t * t +
          (3 * b[axis] - a[axis] - 3 * c[axis] + d[axis]) * t * t * t);
      result.push([at(0), at(1)]);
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
  let least = Infinity;
  let share = 0;
  for (let i = first; i < last; i++) {
    const [ax, ay] = line[i];
    const dx = line[i + 1][0] - ax;
    const dy = line[i + 1][1] - ay;
    const along = Math.min(1, Math.max(0, ((x - ax) * dx + (y - ay) * dy) / (dx * dx + dy * dy || 1)));
    const offX = x - ax - dx * along;
    const offY = y - ay - dy * along;
    const far = offX * offX + offY * offY;
    if (far >= least) continue;
    least = far;
    share = (i + along) / (line.length - 1);
  }
  return { distance: Math.sqrt(least), share };
}

/** The first and last spot of the part of a line that comes within `reach` of a rectangle. Null when no part does. */
export function partNear(line: Spot[], { left, top, right, bottom }: Area, reach: number): Spot | null {
  let part: Spot | null = null;
  for (let i = 0; i + 1 < line.length; i++) {
    const [ax, ay] = line[i];
    const [bx, by] = line[i + 1];
    if (Math.max(ax, bx) < left - reach || Math.min(ax, bx) > right + reach) continue;
    if (Math.max(ay, by) < top - reach || Math.min(ay, by) > bottom + reach) continue;
    if (part) part[1] = i + 1;
    else part = [i, i + 1];
  }
  return part;
}

/** The line with bends to both sides, up to `by` wide. Its ends stay. */
export function winding(line: Spot[], by: number, noise: (x: number, y: number) => number): Spot[] {
  let way = 0;
  return line.map(([x, y], i) => {
    const before = line[Math.max(0, i - 1)];
    const after = line[Math.min(line.length - 1, i + 1)];
    const dx = after[0] - before[0];
    const dy = after[1] - before[1];
    const length = Math.hypot(dx, dy) || 1;
    way += length / 2;
    const off = by * noise(way / 150, line[0][0] / 100) * Math.min(1, i / 5, (line.length - 1 - i) / 5);
    return [x - (dy / length) * off, y + (dx / length) * off];
  });
}

/** The points where two lines cross, with the direction of the first line there. */
export function crossings(line: Spot[], other: Spot[]): { x: number; y: number; angle: number }[] {
  const found: { x: number; y: number; angle: number }[] = [];
  for (let i = 0; i + 1 < line.length; i++) {
    const [ax, ay] = line[i];
    const dx = line[i + 1][0] - ax;
    const dy = line[i + 1][1] - ay;
    for (let k = 0; k + 1 < other.length; k++) {
      const [bx, by] = other[k];
      const ex = other[k + 1][0] - bx;
      const ey = other[k + 1][1] - by;
      const cross = dx * ey - dy * ex;
      if (!cross) continue;
      const share = ((bx - ax) * ey - (by - ay) * ex) / cross;
      const there = ((bx - ax) * dy - (by - ay) * dx) / cross;
      if (share >= 0 && share < 1 && there >= 0 && there < 1)
        found.push({ x: ax + dx * share, y: ay + dy * share, angle: Math.atan2(dy, dx) });
    }
  }
  return found;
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

  at(x: number, y: number): number {
    const u = Math.max(0, (x - this.left) / this.step);
    const v = Math.max(0, (y - this.top) / this.step);
    const column = Math.min(Math.floor(u), this.columns - 2);
    const row = Math.min(Math.floor(v), this.values.length / this.columns - 2);
    const i = row * this.columns + column;
    const across = Math.min(1, u - column);
    const down = Math.min(1, v - row);
    const { values, columns } = this;
    return (
      (values[i] * (1 - across) + values[i + 1] * across) * (1 - down) +
      (values[i + columns] * (1 - across) + values[i + columns + 1] * across) * down
    );
  }
}
