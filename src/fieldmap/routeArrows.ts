import type { Point, Rect } from './grid';

/** Distance of the last arrow from the end of a route, as a multiple of the spacing. */
const LAST_ARROW_OFFSET = 0.6;

/**
 * Calls `addArrow` for each arrow of a route that is in view and ahead of the march. `way` and `lengths`: the points of
 * the route and the lengths of its segments. Arrows are counted from the end of the route, so that they stay in place
 * while the march approaches.
 */
export function arrowsInView(
  way: readonly Point[],
  lengths: readonly number[],
  passedDistance: number,
  view: Rect,
  spacing: number,
  addArrow: (x: number, y: number, angle: number) => void,
): void {
  // Lengths of the route before and after the current segment.
  let lengthBefore = lengths.reduce((sum, length) => sum + length, 0);
  let lengthAfter = 0;
  for (let i = lengths.length - 1; i >= 0 && lengthBefore > passedDistance; i--) {
    const from = way[i];
    const to = way[i + 1];
    const length = lengths[i];
    lengthBefore -= length;
    // Direction from the segment's end back to its start.
    const dx = (from.x - to.x) / length;
    const dy = (from.y - to.y) / length;
    const angle = Math.atan2(-dy, -dx);
    // The part of this segment that is in view and ahead of the march, as distances from the segment's end.
    const lengthAhead = Math.min(length, lengthBefore + length - passedDistance);
    const [nearest, farthest] = partInView(to, dx, dy, view, 0, lengthAhead);
    for (const distanceToEnd of arrowDistances(lengthAfter + nearest, lengthAfter + farthest, spacing)) {
      const distance = distanceToEnd - lengthAfter;
      addArrow(to.x + dx * distance, to.y + dy * distance, angle);
    }
    lengthAfter += length;
  }
}

/** Distances from the end of the route at which there are arrows, between `nearest` and `farthest`. */
function arrowDistances(nearest: number, farthest: number, spacing: number): number[] {
  const distances: number[] = [];
  // The arrow nearest to the end of the route has number 0.
  const distanceOf = (arrow: number) => (arrow + LAST_ARROW_OFFSET) * spacing;
  const firstArrow = Math.max(0, Math.ceil(nearest / spacing - LAST_ARROW_OFFSET));
  for (let arrow = firstArrow; distanceOf(arrow) <= farthest; arrow++) distances.push(distanceOf(arrow));
  return distances;
}

/**
 * The part of a line inside a rectangle, as distances from the line's start `{ x, y }`; [0, -1] if there is none. `dx`
 * and `dy`: direction of the line. `first` and `last`: distances between which the line is drawn.
 */
function partInView(
  { x, y }: Point,
  dx: number,
  dy: number,
  view: Rect,
  first: number,
  last: number,
): [first: number, last: number] {
  // Horizontally, then vertically: the line's start and direction, and the two edges of the rectangle.
  for (const [start, step, low, high] of [
    [x, dx, view.x, view.x + view.width],
    [y, dy, view.y, view.y + view.height],
  ]) {
    const isParallelToEdges = !step;
    if (isParallelToEdges) {
      const isOutside = start < low || start > high;
      if (isOutside) return [0, -1];
      continue;
    }
    const distanceTo = (edge: number) => (edge - start) / step;
    const [enter, leave] = step > 0 ? [distanceTo(low), distanceTo(high)] : [distanceTo(high), distanceTo(low)];
    first = Math.max(first, enter);
    last = Math.min(last, leave);
  }
  return first > last ? [0, -1] : [first, last];
}
