import type { SKRSContext2D } from '@napi-rs/canvas';
import { type Spot, nearest } from './lines';
import { Terrain } from './terrain';
import { seeded } from '../../../src/core/seeded';

/**
 * Width in units of a strip around each piece of land. Things in this strip are drawn too, as they may reach into the
 * piece.
 */
export const MARGIN = 90;

/** Random numbers for a cell of the land. All pieces of the land that show the cell get the same numbers. */
export const randomAt = (seed: number, column: number, row: number): (() => number) =>
  seeded(seed * 7919 + column * 104729 + row * 1299709);

/**
 * A piece of land while things are placed on it, and what stands there already. Where a thing is depends only on the land's
 * `seed` and on the place, so neighbouring pieces of the land fit each other.
 */
export class Site {
  /** Middles of the fields and farms. Trees and mountains avoid them. */
  readonly fields: Spot[] = [];
  /** Things that stand upright, such as trees. `drawStanding` draws them at the end, from the back to the front. */
  readonly standing: { y: number; draw(): void }[] = [];

  constructor(
    readonly context: SKRSContext2D,
    readonly terrain: Terrain,
    readonly treeSize: number,
  ) {}

  /** Whether something at this place can be visible in the piece of land. */
  isNear(x: number, y: number): boolean {
    const { left, top, width, height } = this.terrain;
    return x > left - MARGIN && x < left + width + MARGIN && y > top - MARGIN && y < top + height + MARGIN;
  }

  /** Whether the place is dry land at this distance from rivers and roads. */
  isFree(x: number, y: number, distance: number): boolean {
    const { terrain } = this;
    return (
      terrain.toRiver(x, y) > distance &&
      terrain.at(x, y).height > 0.06 &&
      terrain.roads.every((way) => nearest(way, x, y).distance > distance)
    );
  }

  isField(x: number, y: number): boolean {
    return this.fields.some(([fieldX, fieldY]) => Math.abs(fieldX - x) + Math.abs(fieldY - y) * 1.7 < 50);
  }

  /** Draws trees, stones, farms and mountains from the back to the front, so that near ones cover far ones. */
  drawStanding(): void {
    for (const thing of this.standing.sort((a, b) => a.y - b.y)) thing.draw();
  }
}
