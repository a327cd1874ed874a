import { clamp } from '../../engine/clamp';

/** An item that can fall. */
export interface DropRow {
  id: number;
  type: number;
  item?: string;
  /** Number of items that the player gets for each catch. */
  numev: number;
  /** The higher this weight, the more often the item falls. */
  prop: number;
  /** Seconds for which the item stays on the ground. */
  time: number;
}

/** An item that is falling or lies on the ground. `x` and `y` are its upper left corner. */
export interface ActivityCoinUnit {
  row: DropRow;
  x: number;
  y: number;
  /** Pixels per `STEP`. */
  speed: number;
  /** Seconds that the item still stays on the ground before it disappears. */
  secondsUntilRemoved: number;
  isCaught?: boolean;
}

/** Width and height of an item. */
export const ITEM_SIZE = 90;
/** Unit of time for speeds, in seconds: a speed is the number of pixels per `STEP`. */
export const STEP = 0.01;
/** Distances from the middle of two successive items should differ by more than this. */
const MIN_DISTANCE = 150;
const MOST_TRIES = 10;
/** Items never fall closer to the edge than this. */
const MARGIN = 20;
/** Items start above the visible area, at least this many pixels and at most `START_RANGE` more. */
const LOWEST_START = 100;
const START_RANGE = 80;
/** Most seconds between two items. */
const LONGEST_PAUSE = 3;
/** Speeds of items. */
const SLOWEST = 4.5;
const FASTEST = 9.5;
/** Speeds of two successive items should differ at least by this. */
const MIN_SPEED_DIFFERENCE = 2;

/**
 * Chooses the items that fall in the coin game. They fall every few seconds, alternately left and right of the middle.
 * Each differs from the last one in its distance from the middle and in its speed.
 */
export class CoinDrops {
  /** Time of the next item, in seconds since the beginning of the game. */
  private nextAt: number;
  /** Distance of the last item from the middle. */
  private lastCoinX = 0;
  /** Side of the middle on which the last item fell: 1 for right, -1 for left. */
  private lastFuhao = 1;
  private lastCoinSpeed = 0;

  constructor(
    private readonly rows: readonly DropRow[],
    private readonly random: () => number,
  ) {
    this.nextAt = this.nextDropTime(0);
  }

  /** The next item if it is due at `time`, otherwise null. */
  next(time: number, stageWidth: number): ActivityCoinUnit | null {
    if (time < this.nextAt) return null;
    this.nextAt = this.nextDropTime(Math.floor(time));
    const middle = stageWidth / 2;
    this.lastCoinX = this.nextDistance(middle - MARGIN);
    // The other side of the middle than for the last item: 1 for right, -1 for left.
    this.lastFuhao = -this.lastFuhao;
    this.lastCoinSpeed = this.nextSpeed();

    // `prop` is the weight of an item: the higher it is, the more often the item falls.
    const totalWeight = this.rows.reduce((sum, { prop }) => sum + prop, 0);
    const row = randCoin(this.rows, Math.floor(this.random() * (totalWeight + 1)));
    const heightAboveStage = LOWEST_START + this.random() * START_RANGE;
    return {
      row,
      x: clamp(middle + this.lastFuhao * this.lastCoinX, 0, stageWidth - ITEM_SIZE),
      y: -heightAboveStage,
      speed: this.lastCoinSpeed,
      secondsUntilRemoved: row.time,
    };
  }

  private nextDropTime(now: number): number {
    return now + Math.max(1, Math.floor(this.random() * LONGEST_PAUSE));
  }

  /** Distance of the next item from the middle, at most `longest`. Tries to keep away from that of the last item. */
  private nextDistance(longest: number): number {
    const { random, lastCoinX: lastDistance } = this;
    let distance = random() * longest;
    for (let tries = 0; tries < MOST_TRIES && Math.abs(lastDistance - distance) <= MIN_DISTANCE; tries++)
      distance = random() * longest;
    return distance;
  }

  /** Speed of the next item. If it is similar to that of the last item, a second attempt counts. */
  private nextSpeed(): number {
    const randomSpeed = () => SLOWEST + this.random() * (FASTEST - SLOWEST);
    const speed = randomSpeed();
    const isSimilar = Math.abs(speed - this.lastCoinSpeed) < MIN_SPEED_DIFFERENCE;
    return isSimilar ? randomSpeed() : speed;
  }
}

/** Chooses a row by its weight `prop`. `chance` is a number up to the sum of all weights. */
export function randCoin(rows: readonly DropRow[], chance: number): DropRow {
  let remaining = chance;
  return rows.find(({ prop }) => (remaining -= prop) <= 0) ?? rows.at(-1)!;
}
