import { nearest } from '../land/lines';
import { Terrain } from '../land/terrain';
import { type FieldPlan, planAround, UNIT } from './plan';

/** Units between two samples of the land. */
export const STEP = 16;
const PART = 1024;
const HIGH = 0.4;
/** Distance from a road, in units, up to which nothing grows. */
const ROADSIDE = 30;

/** Heights, woods and free places of a whole map, sampled every `STEP` units. */
export class Survey {
  readonly columns: number;
  readonly heights: Float32Array;
  readonly woods: Float32Array;
  private readonly open: Uint8Array;

  constructor({ land }: FieldPlan) {
    const rows = Math.ceil(land.height / STEP);
    this.columns = Math.ceil(land.width / STEP);
    this.heights = new Float32Array(this.columns * rows);
    this.woods = new Float32Array(this.heights.length);
    this.open = new Uint8Array(this.heights.length);
    for (let top = 0; top < land.height; top += PART)
      for (let left = 0; left < land.width; left += PART) {
        const terrain = new Terrain(planAround(land, left, top, PART, PART), left, top, PART, PART);
        for (let y = top; y < Math.min(top + PART, land.height); y += STEP)
          for (let x = left; x < Math.min(left + PART, land.width); x += STEP) {
            const i = (y / STEP) * this.columns + x / STEP;
            this.heights[i] = terrain.at(x + STEP / 2, y + STEP / 2).height;
            this.woods[i] = terrain.inWood(x + STEP / 2, y + STEP / 2);
            this.open[i] = Number(
              terrain.inPlace(x, y) > 0.45 || terrain.roads.some((way) => nearest(way, x, y).distance < ROADSIDE),
            );
          }
      }
  }

  /** The index of the sample for a point of the map, in pixels. */
  private indexAt(x: number, y: number): number {
    const row = Math.min(Math.floor(y / UNIT / STEP), this.heights.length / this.columns - 1);
    return row * this.columns + Math.min(Math.floor(x / UNIT / STEP), this.columns - 1);
  }

  /** The name of the ground at a point, as in the table HlMapDefine. */
  groundAt(x: number, y: number): string {
    const i = this.indexAt(x, y);
    const height = this.heights[i];
    if (height < 0) return 'water';
    if (height > HIGH) return 'rock';
    if (this.woods[i] > 0.22) return 'wood';
    if (height > 0.26) return 'hill';
    return height < 0.05 ? 'sand' : 'grass';
  }

  /** Whether the point is on a hill or at the foot of a mountain, where firs grow. */
  isHigh(x: number, y: number): boolean {
    return this.heights[this.indexAt(x, y)] > 0.2;
  }

  /** Whether woods must leave the point free: it is near a place or a road. */
  isOpen(x: number, y: number): boolean {
    return this.open[this.indexAt(x, y)] === 1;
  }

  /** The share of water and mountains in a square of the map. */
  closed(left: number, top: number, side: number): number {
    let closed = 0;
    let all = 0;
    for (let y = top; y < top + side; y += STEP * UNIT)
      for (let x = left; x < left + side; x += STEP * UNIT, all++) {
        const height = this.heights[this.indexAt(x, y)];
        if (height < 0 || height > HIGH) closed++;
      }
    return closed / all;
  }
}
