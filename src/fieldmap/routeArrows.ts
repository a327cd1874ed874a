import type { Point, Rect } from './grid';

/** The last arrow stands so far before the end of a way, in spacings. */
const LAST = 0.6;

/**
 * Tells the arrows of a way that lie in view and still ahead. They are counted from its end, so that they
 * stay where they are while the march comes nearer.
 */
export function arrowsInView(
  way: readonly Point[],
  lengths: readonly number[],
  done: number,
  view: Rect,
  spacing: number,
  tell: (x: number, y: number, angle: number) => void,
): void {
  let before = lengths.reduce((sum, length) => sum + length, 0);
  let toEnd = 0;
  for (let i = lengths.length - 1; i >= 0 && before > done; i--) {
    const from = way[i];
    const to = way[i + 1];
    const length = lengths[i];
    before -= length;
    const dx = (from.x - to.x) / length;
    const dy = (from.y - to.y) / length;
    // Between which distances from the end of this piece it runs through the view, and is still ahead.
    const [first, last] = within(to, dx, dy, view, 0, Math.min(length, before + length - done));
    const angle = Math.atan2(-dy, -dx);
    const start = Math.ceil((toEnd + first) / spacing - LAST);
    for (let k = Math.max(0, start); (k + LAST) * spacing <= toEnd + last; k++) {
      const off = (k + LAST) * spacing - toEnd;
      tell(to.x + dx * off, to.y + dy * off, angle);
    }
    toEnd += length;
  }
}

/** The part of a line that lies in a rectangle; backwards when none does. */
function within(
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
