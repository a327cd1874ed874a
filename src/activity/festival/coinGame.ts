// The coin game: its positions and times, without any drawing.

export interface DropRow {
  id: number;
  type: number;
  item?: string;
  /** Number of items that the player gets for each catch. */
  numev: number;
  prop: number;
  /** Seconds for which the item stays on the ground. */
  time: number;
}

export interface ActivityCoinUnit {
  row: DropRow;
  x: number;
  y: number;
  speed: number;
  /** Seconds until the item disappears, counted down once it is on the ground. */
  left: number;
  isCaught?: boolean;
}

export type Side = -1 | 0 | 1;

interface Stage {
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
const MIN_DISTANCE = 150;

/** Chooses a row by its weight `prop`. `chance` is a number up to the sum of all weights. */
export function randCoin(rows: readonly DropRow[], chance: number): DropRow {
  let remaining = chance;
  return rows.find(({ prop }) => (remaining -= prop) <= 0) ?? rows.at(-1)!;
}

/**
 * Whether an item touches the hero. Edges that meet count as a touch. `feet` is the middle of the hero's lower edge.
 */
export function touches(thing: { x: number; y: number }, feet: { x: number; y: number }, hero: Stage): boolean {
  return (
    thing.x + ITEM_SIZE >= feet.x - hero.width / 2 &&
    thing.x <= feet.x + hero.width / 2 &&
    thing.y <= feet.y &&
    thing.y + ITEM_SIZE >= feet.y - hero.height
  );
}

export const catchesText = (caught: ReadonlyMap<number, number>): string =>
  [...caught]
    .sort(([a], [b]) => a - b)
    .map(([id, count]) => `${id}:${count},`)
    .join('');

/** A game of one minute. `ActivityHolidayCoinDrop` draws it. */
export class CoinGame {
  readonly aryCoin: ActivityCoinUnit[] = [];
  /** Number of catches by row id. The item that was caught last is the last entry. */
  readonly objRewards = new Map<number, number>();
  heroX: number;
  m_moveType: Side = 0;
  private time = 0;
  private stunnedUntil = 0;
  private nextAt: number;
  private lastCoinX = 0;
  /** Side of the middle on which the last item fell: 1 for right, -1 for left. */
  private lastFuhao = 1;
  private lastCoinSpeed = 0;

  constructor(
    readonly rows: readonly DropRow[],
    private readonly stage: Stage,
    private readonly hero: Stage,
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

  private nextDropTime(now: number): number {
    return now + Math.max(1, Math.floor(this.random() * 3));
  }

  advance(seconds: number): void {
    if (this.gameisOver) return;
    this.time += seconds;
    if (!this.m_bYun) {
      const x = this.heroX + (this.m_moveType * HERO_SPEED * seconds) / STEP;
      this.heroX = Math.min(Math.max(x, this.hero.width / 2), this.stage.width - this.hero.width / 2);
    }
    if (this.time >= this.nextAt) {
      this.nextAt = this.nextDropTime(Math.floor(this.time));
      this.drop();
    }
    for (const thing of [...this.aryCoin]) this.move(thing, seconds);
  }

  private move(thing: ActivityCoinUnit, seconds: number): void {
    thing.y += (thing.speed * seconds) / STEP;
    const ground = this.stage.height - ITEM_SIZE;
    if (thing.y >= ground) [thing.y, thing.speed] = [ground, 0];
    if (!thing.speed) thing.left -= seconds;
    if (touches(thing, { x: this.heroX, y: this.stage.height }, this.hero)) this.eventHitItem(thing);
    else if (thing.left <= 0) this.remove(thing);
  }

  private eventHitItem(thing: ActivityCoinUnit): void {
    this.remove(thing);
    thing.isCaught = true;
    const { id, type } = thing.row;
    if (type === STONE) {
      this.stunnedUntil = this.time + SECONDS_STUNNED;
      return;
    }
    const count = (this.objRewards.get(id) ?? 0) + 1;
    this.objRewards.delete(id);
    this.objRewards.set(id, count);
  }

  private remove(thing: ActivityCoinUnit): void {
    this.aryCoin.splice(this.aryCoin.indexOf(thing), 1);
  }

  /** Drops an item, alternately left and right of the middle. Position and speed differ from those of the last item. */
  private drop(): void {
    const { rows, random } = this;
    const half = this.stage.width / 2;
    let offset = random() * (half - 20);
    for (let tries = 0; tries < 10 && Math.abs(this.lastCoinX - offset) <= MIN_DISTANCE; tries++)
      offset = random() * (half - 20);
    this.lastFuhao = -this.lastFuhao;
    this.lastCoinX = offset;
    let speed = 4.5 + random() * 5;
    if (Math.abs(speed - this.lastCoinSpeed) < 2) speed = 4.5 + random() * 5;
    this.lastCoinSpeed = speed;
    const total = rows.reduce((sum, { prop }) => sum + prop, 0);
    const row = randCoin(rows, Math.floor(random() * (total + 1)));
    const x = Math.min(Math.max(half + this.lastFuhao * offset, 0), this.stage.width - ITEM_SIZE);
    this.aryCoin.push({ row, x, y: -100 - 80 * random(), speed, left: row.time });
  }
}
