import type { Point } from '../grid';

/** Arrows along a route, by its segments. */
export interface Arrows {
  points: Point[][];
  /** The same arrows as texts "x|y|angle". */
  texts: string[][];
  /**
   * A second set of arrows, whose distances are counted from the start of each segment instead of the end of the
   * route.
   */
  textsFromStart: string[][];
}

/** Distance of the last arrow from the end of the route, as a multiple of the spacing. */
export const LAST_ARROW_OFFSET = 0.6;
const ROUNDING_ERROR = 1e-9;

/**
 * Places an arrow every `spacing` pixels along a route, counted from its end. `lengths`: lengths of its segments.
 * `round`: whether the texts of the arrows contain whole pixels.
 */
export function arrowsAlong(way: readonly Point[], lengths: readonly number[], spacing: number, round = true): Arrows {
  const arrows: Arrows = { points: [], texts: [], textsFromStart: [] };
  // Lengths are counted in steps of `spacing` pixels.
  let stepsAfterLastArrow = LAST_ARROW_OFFSET;
  for (let i = way.length - 2; i >= 0; i--) {
    const segment = new Segment(way[i], way[i + 1], lengths[i], round);
    // In a segment of 3.8 steps, the arrows are 0.2, 1.2, 2.2 and 3.2 steps from its start.
    const lastArrow = lengths[i] / spacing - stepsAfterLastArrow;
    const firstArrow = lastArrow % 1;
    const points = stepsBetween(firstArrow, lastArrow).map((step) => segment.pointAt(step * spacing));
    arrows.points[i] = points;
    arrows.texts[i] = points.map((point) => segment.textOf(point));
    arrows.textsFromStart[i] = segment.arrowsFromStart(spacing);
    // The previous segment's last arrow is one step before this first one.
    stepsAfterLastArrow = 1 - firstArrow;
  }
  return arrows;
}

/** `first`, `first` + 1 and so on up to `last`. */
function stepsBetween(first: number, last: number): number[] {
  const steps: number[] = [];
  for (let step = first; step <= last + ROUNDING_ERROR; step++) steps.push(step);
  return steps;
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

  /** Texts of arrows every `spacing` pixels from the start of the segment. */
  arrowsFromStart(spacing: number): string[] {
    const texts: string[] = [];
    for (let step = 0; step <= this.length / spacing; step++) texts.push(this.textOf(this.pointAt(step * spacing)));
    return texts;
  }
}
