import { nearest } from '../land/lines';
import { Terrain } from '../land/terrain';
import { type FieldPlan, planAround, UNIT } from './plan';

/** Units between two samples of the land. */
export const SAMPLE_STEP = 16;
/** Side, in units, of the squares for which a `Terrain` is computed. */
const CHUNK = 1024;
/** Height of the ground above which it is bare rock. */
const ROCK_HEIGHT = 0.4;
/** Distance from a road, in units, up to which nothing grows. */
const ROADSIDE = 30;

/** Heights, woods and free places of a whole map, sampled every `SAMPLE_STEP` units. */
export class Survey {
  readonly columns: number;
  readonly heights: Float32Array;
  readonly woods: Float32Array;
  private readonly open: Uint8Array;

  constructor({ land }: FieldPlan) {
    const rows = Math.ceil(land.height / SAMPLE_STEP);
    this.columns = Math.ceil(land.width / SAMPLE_STEP);
    this.heights = new Float32Array(this.columns * rows);
    this.woods = new Float32Array(this.heights.length);
    this.open = new Uint8Array(this.heights.length);
    for (let top = 0; top < land.height; top += CHUNK)
      for (let left = 0; left < land.width; left += CHUNK) {
        const terrain = new Terrain(planAround(land, left, top, CHUNK, CHUNK), left, top, CHUNK, CHUNK);
        for (let y = top; y < Math.min(top + CHUNK, land.height); y += SAMPLE_STEP)
          for (let x = left; x < Math.min(left + CHUNK, land.width); x += SAMPLE_STEP) {
            const i = (y / SAMPLE_STEP) * this.columns + x / SAMPLE_STEP;
            this.heights[i] = terrain.at(x + SAMPLE_STEP / 2, y + SAMPLE_STEP / 2).height;
            this.woods[i] = terrain.woodDensityAt(x + SAMPLE_STEP / 2, y + SAMPLE_STEP / 2);
            this.open[i] = Number(
              terrain.cityGroundAt(x, y) > 0.45 || terrain.roads.some((way) => nearest(way, x, y).distance < ROADSIDE),
            );
          }
      }
  }

  /** The index of the sample for a point of the map, in pixels. */
  private indexAt(x: number, y: number): number {
    const row = Math.min(Math.floor(y / UNIT / SAMPLE_STEP), this.heights.length / this.columns - 1);
    return row * this.columns + Math.min(Math.floor(x / UNIT / SAMPLE_STEP), this.columns - 1);
  }

  /** The name of the ground at a point, as in the table HlMapDefine. */
  groundAt(x: number, y: number): string {
    const i = this.indexAt(x, y);
    const height = this.heights[i];
    if (height < 0) return 'water';
    if (height > ROCK_HEIGHT) return 'rock';
    if (this.woods[i] > 0.22) return 'wood';
    if (height > 0.26) return 'hill';
    return height < 0.05 ? 'sand' : 'grass';
  }

  /** Whether the point is on a hill or at the foot of a mountain, where firs grow. */
  isHigh(x: number, y: number): boolean {
    return this.heights[this.indexAt(x, y)] > 0.2;
  }

  /** Whether woods must leave the point free, because it is near a road or near ground for buildings. */
  isOpen(x: number, y: number): boolean {
    return this.open[this.indexAt(x, y)] === 1;
  }

  /** The share of water and mountains in a square of the map. */
  closedShare(left: number, top: number, side: number): number {
    let closed = 0;
    let samples = 0;
    for (let y = top; y < top + side; y += SAMPLE_STEP * UNIT)
      for (let x = left; x < left + side; x += SAMPLE_STEP * UNIT, samples++) {
        const height = this.heights[this.indexAt(x, y)];
        const isWater = height < 0;
        if (isWater || height > ROCK_HEIGHT) closed++;
      }
    return closed / samples;
  }
}
