import type { Point, Rect } from './grid';

/** Distance of the last arrow from the end of a route, as a multiple of the spacing. */
const LAST_ARROW_OFFSET = 0.6;

/**
 * Calls `addArrow` for each arrow of a route that is in view and ahead of the march. Arrows are counted from the end of
 * the route, so that they stay in place while the march approaches.
 */
export function arrowsInView(
  way: readonly Point[],
  lengths: readonly number[],
  passedDistance: number,
  view: Rect,
  spacing: number,
  addArrow: (x: number, y: number, angle: number) => void,
): void {
  let before = lengths.reduce((sum, length) => sum + length, 0);
  let toEnd = 0;
  for (let i = lengths.length - 1; i >= 0 && before > passedDistance; i--) {
    const from = way[i];
    const to = way[i + 1];
    const length = lengths[i];
    before -= length;
    const dx = (from.x - to.x) / length;
    const dy = (from.y - to.y) / length;
    // The part of this segment that is in view and ahead of the march, as distances from the segment's end.
    const [first, last] = partInView(to, dx, dy, view, 0, Math.min(length, before + length - passedDistance));
    const angle = Math.atan2(-dy, -dx);
    const start = Math.ceil((toEnd + first) / spacing - LAST_ARROW_OFFSET);
    for (let k = Math.max(0, start); (k + LAST_ARROW_OFFSET) * spacing <= toEnd + last; k++) {
      const off = (k + LAST_ARROW_OFFSET) * spacing - toEnd;
      addArrow(to.x + dx * off, to.y + dy * off, angle);
    }
    toEnd += length;
  }
}

/** The part of a line inside a rectangle, as distances from the line's start; [0, -1] if there is none. */
function partInView(
  { x, y }: Point,
  dx: number,
  dy: number,
  view: Rect,
  first: number,
  last: number,
): [first: number, last: number] {
  for (const [at, step, low, high] of [
    [x, dx, view.x, view.x + view.width],
    [y, dy, view.y, view.y + view.height],
  ]) {
    if (!step) {
      if (at < low || at > high) return [0, -1];
      continue;
    }
    const [enter, leave] = step > 0 ? [(low - at) / step, (high - at) / step] : [(high - at) / step, (low - at) / step];
    first = Math.max(first, enter);
    last = Math.min(last, leave);
  }
  return first > last ? [0, -1] : [first, last];
}
