import type { SettingId } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';

// Calculations for the archery event.

export interface Spot {
  x: number;
  y: number;
}

/** Parses "number,number|number,number|…". */
export const pairs = (setting: string): number[][] => setting.split('|').map((entry) => entry.split(',').map(Number));

/** Reads a setting of this form. */
export const settingPairs = (setting: SettingId): number[][] => pairs(TemplateReader.getGameConfig(setting));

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
  const width = to - from;
  // Distance travelled since the target last left `from`. There and back is twice the width.
  const travelled = ((time / seconds) * width + (0 - from)) % (2 * width);
  return from + (travelled <= width ? travelled : 2 * width - travelled);
}

const AXES = ['x', 'y'] as const;

/** Makes the aim tremble: it moves in small steps to a random distance, and then to the next. */
export class Tremor {
  /** How far the aim has moved from the place at which the player aims. */
  readonly offset: Spot = { x: 0, y: 0 };
  /** How far the aim still has to move to its destination. */
  private readonly tarageArr: Spot = { x: 0, y: 0 };

  constructor(
    /** The longest way to a destination, on each axis. */
    private readonly range: number,
    private readonly stepLength: number,
    private readonly random: () => number = Math.random,
  ) {}

  /**
   * Moves the aim one step towards its random destination, except where `fits` refuses the new position. At the
   * destination, chooses the next one.
   */
  tick(fits: (place: Spot) => boolean = () => true): void {
    const { tarageArr: remaining, stepLength } = this;
    // The aim only makes whole steps, so it has arrived when less than a step remains.
    for (const axis of AXES) if (Math.abs(remaining[axis]) < stepLength) remaining[axis] = 0;
    const hasArrived = !remaining.x && !remaining.y;
    if (hasArrived) this.chooseDestination();
    for (const axis of AXES) this.moveAlong(axis, fits);
  }

  /** Moves the aim one step on one axis, unless `fits` refuses the new position. */
  private moveAlong(axis: 'x' | 'y', fits: (place: Spot) => boolean): void {
    const { tarageArr: remaining, offset } = this;
    const step = Math.sign(remaining[axis]) * this.stepLength;
    // A refused step counts too, otherwise the aim would stay in front of the refused position.
    remaining[axis] -= step;
    const canMove = fits({ ...offset, [axis]: offset[axis] + step });
    if (canMove) offset[axis] += step;
  }

  /** Chooses how far the aim moves next: on each axis at most `range` in either direction. */
  private chooseDestination(): void {
    for (const axis of AXES) this.tarageArr[axis] = (2 * this.random() - 1) * this.range;
  }
}
