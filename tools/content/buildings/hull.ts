import type { Flat } from './slant';

/** Whether the line from `a` over `b` to `c` turns right at `b`, as an outline does that is drawn clockwise. */
const turnsRight = (a: Flat, b: Flat, c: Flat) => (b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0]) > 0;

/** Half of the convex hull, through sorted points. The last point is left out: the other half begins there. */
function halfHull(sortedPoints: Flat[]): Flat[] {
  const outline: Flat[] = [];
  for (const point of sortedPoints) {
    // Removes points at which the outline would bend inwards.
    while (outline.length > 1 && !turnsRight(outline.at(-2)!, outline.at(-1)!, point)) outline.pop();
    outline.push(point);
  }
  return outline.slice(0, -1);
}

/** The convex hull of the points, which is the shortest outline around all of them. */
export function hull(points: Flat[]): Flat[] {
  const leftToRight = [...points].sort((a, b) => a[0] - b[0] || a[1] - b[1]);
  const upperHalf = halfHull(leftToRight);
  const lowerHalf = halfHull([...leftToRight].reverse());
  return [...upperHalf, ...lowerHalf];
}
