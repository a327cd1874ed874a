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
const ROUNDING_ERROR = 1e-9;

/**
 * Places arrows at equal distances along a route, counted from its end. `lengths`: lengths of its segments. `round`:
 * whether the texts of the arrows contain whole pixels.
 */
export function arrowsAlong(way: readonly Point[], lengths: readonly number[], spacing: number, round = true): Arrows {
  const arrows: Arrows = { texts: [], fixed: [], places: [] };
  // The loop goes from the end of the route to its start. `first` and `last`: distances of a segment's first and last
  // arrow from its start. All distances are multiples of `spacing`: 2 means twice the space between two arrows.
  let lastArrowToEnd = LAST_ARROW_OFFSET;
  for (let i = way.length - 2; i >= 0; i--) {
    const segment = new Segment(way[i], way[i + 1], lengths[i], round);
    const last = lengths[i] / spacing - lastArrowToEnd;
    const first = last - Math.trunc(last);
    // The next arrow, on the segment before this one, is one spacing before the first arrow of this segment.
    lastArrowToEnd = 1 - first;
    const places: Point[] = [];
    for (let step = first; step <= last + ROUNDING_ERROR; step++) places.push(segment.pointAt(step * spacing));
    arrows.places[i] = places;
    arrows.texts[i] = places.map((place) => segment.textOf(place));
    arrows.fixed[i] = segment.fixedArrows(spacing);
  }
  return arrows;
}

/** A straight segment of a route, for placing arrows on it. */
export class Segment {
  private readonly dx: number;
  private readonly dy: number;
  private readonly angle: string;

  constructor(
    private readonly from: Point,
    to: Point,
    private readonly length: number,
    /** Whether the texts of arrows contain whole pixels. */
    private readonly round: boolean,
  ) {
    this.dx = length ? (to.x - from.x) / length : 0;
    this.dy = length ? (to.y - from.y) / length : 0;
    this.angle = Math.atan2(to.y - from.y, to.x - from.x).toFixed(4);
  }

  /** The point at a distance from the start of the segment. */
  pointAt(distance: number): Point {
    return { x: this.from.x + this.dx * distance, y: this.from.y + this.dy * distance };
  }

  /** The text "x|y|angle" of an arrow at a point. */
  textOf({ x, y }: Point): string {
    return this.round ? `${Math.round(x)}|${Math.round(y)}|${this.angle}` : `${x}|${y}|${this.angle}`;
  }

  /** Texts of arrows at multiples of `spacing` from the start of the segment. */
  fixedArrows(spacing: number): string[] {
    const texts: string[] = [];
    for (let step = 0; step <= this.length / spacing; step++) texts.push(this.textOf(this.pointAt(step * spacing)));
    return texts;
  }
}
