// The game of falling things: places and times, without a screen.

export interface DropRow {
  id: number;
  type: number;
  prop: number;
  /** Seconds on the ground. */
  time: number;
}

export interface Falling {
  row: DropRow;
  x: number;
  y: number;
  speed: number;
  /** Seconds until it goes, once it lies. */
  left: number;
  isCaught?: boolean;
}

export type Side = -1 | 0 | 1;

interface Stage {
  width: number;
  height: number;
}

export const SECONDS = 60;
export const SIZE = 90;
export const STONE = 3;
const STUNNED = 2;
const HERO_SPEED = 8;
/** Speeds are pixels in so many seconds. */
const STEP = 0.01;
const APART = 150;

/** The row that a number up to the sum of all chances stands for. */
export function randCoin(rows: readonly DropRow[], chance: number): DropRow {
  let rest = chance;
  return rows.find(({ prop }) => (rest -= prop) <= 0) ?? rows.at(-1)!;
}

/** Edges that meet count as a touch. `feet` is the middle of the hero's lower edge. */
export function touches(thing: { x: number; y: number }, feet: { x: number; y: number }, hero: Stage): boolean {
  return (
    thing.x + SIZE >= feet.x - hero.width / 2 &&
    thing.x <= feet.x + hero.width / 2 &&
    thing.y <= feet.y &&
    thing.y + SIZE >= feet.y - hero.height
  );
}

export const tally = (caught: ReadonlyMap<number, number>): string =>
  [...caught]
    .sort(([a], [b]) => a - b)
    .map(([id, count]) => `${id}:${count},`)
    .join('');

/** One game of a minute. What it calls for is drawn by the window. */
export class CoinGame {
  readonly falling: Falling[] = [];
  /** The latest last. */
  readonly caught = new Map<number, number>();
  heroX: number;
  side: Side = 0;
  private time = 0;
  private stunnedUntil = 0;
  private nextAt: number;
  private lastX = 0;
  private lastSide = 1;
  private lastSpeed = 0;

  constructor(
    private readonly rows: readonly DropRow[],
    private readonly stage: Stage,
    private readonly hero: Stage,
    private readonly random: () => number = Math.random,
  ) {
    this.heroX = stage.width / 2;
    this.nextAt = this.pause(0);
  }

  get secondsLeft(): number {
    return Math.max(0, SECONDS - Math.floor(this.time));
  }

  get isOver(): boolean {
    return this.time >= SECONDS;
  }

  get isStunned(): boolean {
    return this.time < this.stunnedUntil;
  }

  private pause(now: number): number {
    return now + Math.max(1, Math.floor(this.random() * 3));
  }

  advance(seconds: number): void {
    if (this.isOver) return;
    this.time += seconds;
    if (!this.isStunned) {
      const x = this.heroX + (this.side * HERO_SPEED * seconds) / STEP;
      this.heroX = Math.min(Math.max(x, this.hero.width / 2), this.stage.width - this.hero.width / 2);
    }
    if (this.time >= this.nextAt) {
      this.nextAt = this.pause(Math.floor(this.time));
      this.drop();
    }
    for (const thing of [...this.falling]) this.move(thing, seconds);
  }

  private move(thing: Falling, seconds: number): void {
    thing.y += (thing.speed * seconds) / STEP;
    const ground = this.stage.height - SIZE;
    if (thing.y >= ground) [thing.y, thing.speed] = [ground, 0];
    if (!thing.speed) thing.left -= seconds;
    if (touches(thing, { x: this.heroX, y: this.stage.height }, this.hero)) this.catchIt(thing);
    else if (thing.left <= 0) this.remove(thing);
  }

  private catchIt(thing: Falling): void {
    this.remove(thing);
    thing.isCaught = true;
    const { id, type } = thing.row;
    if (type === STONE) {
      this.stunnedUntil = this.time + STUNNED;
      return;
    }
    const count = (this.caught.get(id) ?? 0) + 1;
    this.caught.delete(id);
    this.caught.set(id, count);
  }

  private remove(thing: Falling): void {
    this.falling.splice(this.falling.indexOf(thing), 1);
  }

  /** Left and right of the middle in turn, not where the last one fell, and not as fast. */
  private drop(): void {
    const { rows, random } = this;
    const half = this.stage.width / 2;
    let offset = random() * (half - 20);
    for (let tries = 0; tries < 10 && Math.abs(this.lastX - offset) <= APART; tries++) offset = random() * (half - 20);
    this.lastSide = -this.lastSide;
    this.lastX = offset;
    let speed = 4.5 + random() * 5;
    if (Math.abs(speed - this.lastSpeed) < 2) speed = 4.5 + random() * 5;
    this.lastSpeed = speed;
    const total = rows.reduce((sum, { prop }) => sum + prop, 0);
    const row = randCoin(rows, Math.floor(random() * (total + 1)));
    const x = Math.min(Math.max(half + this.lastSide * offset, 0), this.stage.width - SIZE);
    this.falling.push({ row, x, y: -100 - 80 * random(), speed, left: row.time });
  }
}
