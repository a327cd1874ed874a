import type { Point } from './grid';

export interface Arrows {
  /** Arrows as "x|y|angle", by segment of the route. */
  texts: string[][];
  /** Arrows at multiples of the spacing from the start of each segment. They stay in place while the march moves. */
  fixed: string[][];
  places: Point[][];
}

/** Distance of the last arrow from the end of the route, as a multiple of the spacing. */
const LAST_ARROW_OFFSET = 0.6;

/** Places arrows at equal distances along a route, counted from its end. */
export function arrowsAlong(way: readonly Point[], lengths: readonly number[], spacing: number, round = true): Arrows {
  const arrows: Arrows = { texts: [], fixed: [], places: [] };
  let carry = LAST_ARROW_OFFSET;
  for (let i = way.length - 1; i > 0; i--) {
    const mark = marksOf(way[i - 1], way[i], lengths[i - 1], round);
    const room = lengths[i - 1] / spacing;
    const last = room - carry;
    const first = last - Math.trunc(last);
    carry = 1 - first;
    const texts: string[] = [];
    const places: Point[] = [];
    const fixed: string[] = [];
    for (let step = first; step <= last + 1e-9; step++) {
      const place = mark.at(step * spacing);
      texts.push(mark.text(place));
      places.push(place);
    }
    for (let step = 0; step <= room; step++) fixed.push(mark.text(mark.at(step * spacing)));
    arrows.texts[i - 1] = texts;
    arrows.places[i - 1] = places;
    arrows.fixed[i - 1] = fixed;
  }
  return arrows;
}

/**
 * Returns two functions for arrows on a straight segment: `at` calculates the position of an arrow, `text` its
 * "x|y|angle".
 */
export function marksOf(from: Point, to: Point, length: number, round: boolean) {
  const [dx, dy] = length ? [(to.x - from.x) / length, (to.y - from.y) / length] : [0, 0];
  const angle = Math.atan2(to.y - from.y, to.x - from.x).toFixed(4);
  const shown = round ? Math.round : (value: number) => value;
  return {
    at: (distance: number): Point => ({ x: from.x + dx * distance, y: from.y + dy * distance }),
    text: ({ x, y }: Point) => `${shown(x)}|${shown(y)}|${angle}`,
  };
}
