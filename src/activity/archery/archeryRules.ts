// Calculations for the archery event.

export interface Spot {
  x: number;
  y: number;
}

export const pairs = (setting: string): number[][] => setting.split('|').map((entry) => entry.split(',').map(Number));

/**
 * Score of a shot: 10 in the innermost ring, one less in each further ring, 0 outside. `rings` are the outer radii of
 * the rings in percent of `radius`, the innermost first.
 */
export function getScore(distance: number, radius: number, rings: readonly number[]): number {
  const ring = rings.findIndex((width) => distance <= (radius * width) / 100);
  return ring < 0 ? 0 : 10 - ring;
}

/** Position of a target that moves between `from` and `to` and takes `seconds` for each way. The target starts at 0. */
export function sweep(time: number, seconds: number, [from, to]: readonly number[]): number {
  if (!seconds) return 0;
  const way = to - from;
  const gone = ((time / seconds) * way + (0 - from)) % (2 * way);
  return from + (gone <= way ? gone : 2 * way - gone);
}

/** Makes the aim tremble: it moves in small steps to a random distance, and then to the next. */
export class Tremor {
  readonly offset: Spot = { x: 0, y: 0 };
  private readonly tarageArr: Spot = { x: 0, y: 0 };

  constructor(
    private readonly range: number,
    private readonly pace: number,
    private readonly random: () => number = Math.random,
  ) {}

  /** Moves the aim by up to `pace`, except where `fits` refuses the new position. */
  tick(fits: (place: Spot) => boolean = () => true): void {
    const { tarageArr: remaining, offset, pace, range, random } = this;
    for (const axis of ['x', 'y'] as const) if (Math.abs(remaining[axis]) < pace) remaining[axis] = 0;
    if (!remaining.x && !remaining.y)
      for (const axis of ['x', 'y'] as const) remaining[axis] = (2 * random() - 1) * range;
    for (const axis of ['x', 'y'] as const) {
      const by = Math.sign(remaining[axis]) * pace;
      remaining[axis] -= by;
      if (fits({ ...offset, [axis]: offset[axis] + by })) offset[axis] += by;
    }
  }
}

export const within = (value: number, low: number, high: number): number => Math.min(Math.max(value, low), high);
