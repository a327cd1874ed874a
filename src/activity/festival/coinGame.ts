import { type ActivityCoinUnit, CoinDrops, type DropRow, ITEM_SIZE, STEP } from './coinDrops';
import { clamp } from '../../engine/clamp';

export type Side = -1 | 0 | 1;

interface Size {
  width: number;
  height: number;
}

export const GAME_SECONDS = 60;
/** `type` of stones, which stun the hero. */
export const STONE = 3;
const SECONDS_STUNNED = 2;
const HERO_SPEED = 8;

/**
 * The coin game, without any drawing. For a minute, items fall, and the hero runs left and right to catch them.
 * `ActivityHolidayCoinDrop` sets the direction in which he runs, calls `advance` in each frame, and draws the result.
 * `CoinDrops` chooses the items.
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
  /** Seconds since the beginning of the game. `stunnedUntil` is such a time, too. */
  private time = 0;
  private stunnedUntil = 0;
  private readonly drops: CoinDrops;

  constructor(
    readonly rows: readonly DropRow[],
    private readonly stage: Size,
    private readonly hero: Size,
    random: () => number = Math.random,
  ) {
    this.heroX = stage.width / 2;
    this.drops = new CoinDrops(rows, random);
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
    const { m_bYun: isStunned } = this;
    const canHeroRun = !this.gameisOver && !isStunned;
    if (canHeroRun) {
      const x = this.heroX + (this.m_moveType * HERO_SPEED * seconds) / STEP;
      this.heroX = clamp(x, this.hero.width / 2, this.stage.width - this.hero.width / 2);
    }

    const nextItem = this.gameisOver ? null : this.drops.next(this.time, this.stage.width);
    if (nextItem) this.aryCoin.push(nextItem);

    for (const thing of [...this.aryCoin]) this.move(thing, seconds);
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
