import { clamp } from '../../engine/clamp';

// The coin game: its positions and times, without any drawing.

/** An item that can fall. */
export interface DropRow {
  id: number;
  /** `STONE` for stones, which stun the hero. */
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

export type Side = -1 | 0 | 1;

interface Size {
  width: number;
  height: number;
}

export const GAME_SECONDS = 60;
export const ITEM_SIZE = 90;
export const STONE = 3;
const SECONDS_STUNNED = 2;
const HERO_SPEED = 8;
/** Unit of time for speeds, in seconds: a speed is the number of pixels per `STEP`. */
const STEP = 0.01;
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
 * A game of one minute: items fall, and the hero runs left and right to catch them. `ActivityHolidayCoinDrop` sets the
 * direction in which he runs, calls `advance` in each frame, and draws the result.
 */
export class CoinGame {
  /** The items that are falling or lie on the ground. */
  readonly aryCoin: ActivityCoinUnit[] = [];
  /** Number of catches by row id. The item that was caught last is the last entry. */
  readonly objRewards = new Map<number, number>();
  /** Position of the hero's middle, in pixels from the left edge. */
  heroX: number;
  /** Direction in which the hero runs: -1 left, 1 right, 0 while he stands. */
  m_moveType: Side = 0;
  /** Seconds since the beginning of the game. So are `stunnedUntil` and `nextAt`, the time of the next item. */
  private time = 0;
  private stunnedUntil = 0;
  private nextAt: number;
  /** Distance of the last item from the middle. */
  private lastCoinX = 0;
  /** Side of the middle on which the last item fell: 1 for right, -1 for left. */
  private lastFuhao = 1;
  private lastCoinSpeed = 0;

  constructor(
    readonly rows: readonly DropRow[],
    private readonly stage: Size,
    private readonly hero: Size,
    private readonly random: () => number = Math.random,
  ) {
    this.heroX = stage.width / 2;
    this.nextAt = this.nextDropTime(0);
  }

  get gameTime(): number {
    return Math.max(0, GAME_SECONDS - Math.floor(this.time));
  }

  get gameisOver(): boolean {
    return this.time >= GAME_SECONDS;
  }

  /** Whether a stone has stunned the hero. */
  get m_bYun(): boolean {
    return this.time < this.stunnedUntil;
  }

  /**
   * Moves the hero and the items, and drops the next item when it is due. After the end of the game, only the items
   * that are still falling move.
   */
  advance(seconds: number): void {
    this.time += seconds;
    const canHeroRun = !this.gameisOver && !this.m_bYun;
    if (canHeroRun) {
      const x = this.heroX + (this.m_moveType * HERO_SPEED * seconds) / STEP;
      this.heroX = clamp(x, this.hero.width / 2, this.stage.width - this.hero.width / 2);
    }

    if (!this.gameisOver && this.time >= this.nextAt) {
      this.nextAt = this.nextDropTime(Math.floor(this.time));
      this.drop();
    }

    for (const thing of [...this.aryCoin]) this.move(thing, seconds);
  }

  /** Drops an item, alternately left and right of the middle. Position and speed differ from those of the last item. */
  private drop(): void {
    const middle = this.stage.width / 2;
    const distance = this.nextDistance(middle - MARGIN);
    const { lastFuhao: lastSide } = this;
    const side = -lastSide;
    const speed = this.nextSpeed();
    // Remembered for the next item.
    Object.assign(this, { lastCoinX: distance, lastFuhao: side, lastCoinSpeed: speed });

    const totalWeight = this.rows.reduce((sum, { prop }) => sum + prop, 0);
    const row = randCoin(this.rows, Math.floor(this.random() * (totalWeight + 1)));
    const heightAboveStage = LOWEST_START + this.random() * START_RANGE;
    this.aryCoin.push({
      row,
      x: clamp(middle + side * distance, 0, this.stage.width - ITEM_SIZE),
      y: -heightAboveStage,
      speed,
      secondsUntilRemoved: row.time,
    });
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

  private nextDropTime(now: number): number {
    return now + Math.max(1, Math.floor(this.random() * LONGEST_PAUSE));
  }

  /** Lets an item fall. It is caught when it touches the hero, and disappears after some time on the ground. */
  private move(thing: ActivityCoinUnit, seconds: number): void {
    thing.y += (thing.speed * seconds) / STEP;
    const ground = this.stage.height - ITEM_SIZE;
    if (thing.y >= ground) {
      thing.y = ground;
      thing.speed = 0;
    }
    // An item that has landed may be above the ground after a resize of the browser window.
    const hasLanded = !thing.speed;
    if (hasLanded) thing.secondsUntilRemoved -= seconds;
    const feet = { x: this.heroX, y: this.stage.height };
    const isCaught = !this.gameisOver && touches(thing, feet, this.hero);
    if (isCaught) this.eventHitItem(thing);
    else if (thing.secondsUntilRemoved <= 0) this.remove(thing);
  }

  /** The hero has touched an item: he catches it. A stone stuns him instead. */
  private eventHitItem(thing: ActivityCoinUnit): void {
    this.remove(thing);
    thing.isCaught = true;
    const { id, type } = thing.row;
    if (type === STONE) {
      this.stunnedUntil = this.time + SECONDS_STUNNED;
      return;
    }
    const catches = (this.objRewards.get(id) ?? 0) + 1;
    // Moves the entry to the end: the last catch is the last entry.
    this.objRewards.delete(id);
    this.objRewards.set(id, catches);
  }

  private remove(thing: ActivityCoinUnit): void {
    this.aryCoin.splice(this.aryCoin.indexOf(thing), 1);
  }
}

/** Chooses a row by its weight `prop`. `chance` is a number up to the sum of all weights. */
export function randCoin(rows: readonly DropRow[], chance: number): DropRow {
  let remaining = chance;
  return rows.find(({ prop }) => (remaining -= prop) <= 0) ?? rows.at(-1)!;
}

/**
 * Whether an item touches the hero. Edges that meet count as a touch. `feet` is the middle of the hero's lower edge.
 */
export function touches(thing: { x: number; y: number }, feet: { x: number; y: number }, hero: Size): boolean {
  return (
    thing.x + ITEM_SIZE >= feet.x - hero.width / 2 &&
    thing.x <= feet.x + hero.width / 2 &&
    thing.y <= feet.y &&
    thing.y + ITEM_SIZE >= feet.y - hero.height
  );
}

/** What the player has caught as text for the server: "row id:catches,…". */
export const catchesText = (caught: ReadonlyMap<number, number>): string =>
  [...caught]
    .sort(([a], [b]) => a - b)
    .map(([id, count]) => `${id}:${count},`)
    .join('');
