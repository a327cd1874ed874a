import type { Terrain } from './terrain';

/**
 * Below this number of units per pixel, only every second pixel is computed and the others are interpolated.
 * Neighbouring pieces fit together if their edges lie on computed pixels.
 */
const FULL_DETAIL_STEP = 4;

/** Height and moisture for each pixel of a picture that begins `margin` pixels outside the terrain, row by row. */
export class LandSamples {
  readonly heights: Float32Array;
  readonly moistures: Float32Array;

  constructor(
    private readonly terrain: Terrain,
    private readonly columns: number,
    private readonly rows: number,
    private readonly margin: number,
    /** Units per pixel. */
    private readonly step: number,
  ) {
    this.heights = new Float32Array(columns * rows);
    this.moistures = new Float32Array(columns * rows);
    // Computing a pixel is slow, so detailed pictures get three of four pixels by interpolation.
    const isDetailed = step < FULL_DETAIL_STEP;
    this.computeEvery(isDetailed ? 2 : 1);
    if (!isDetailed) return;
    this.fillGapsInRows();
    this.fillRowsBetween();
  }

  /** Computes every pixel, or with `distance` 2 every second pixel of every second row. */
  private computeEvery(distance: number): void {
    for (let row = 0; row < this.rows; row += distance)
      for (let column = 0; column < this.columns; column += distance) this.compute(column, row);
  }

  /** Fills the missing pixels of the computed rows. The last one of a row may have no pixel after it. */
  private fillGapsInRows(): void {
    for (let row = 0; row < this.rows; row += 2)
      for (let column = 1; column < this.columns; column += 2)
        if (column + 1 < this.columns) this.interpolate(column, row, 1);
        else this.compute(column, row);
  }

  /** Fills the rows between the computed ones. The last row may have no row after it. */
  private fillRowsBetween(): void {
    for (let row = 1; row < this.rows; row += 2)
      for (let column = 0; column < this.columns; column++)
        if (row + 1 < this.rows) this.interpolate(column, row, this.columns);
        else this.compute(column, row);
  }

  private compute(column: number, row: number): void {
    const { terrain, margin, step } = this;
    const i = row * this.columns + column;
    const x = terrain.left + (column - margin) * step;
    const y = terrain.top + (row - margin) * step;
    const { height, moisture } = terrain.at(x, y);
    this.heights[i] = height;
    this.moistures[i] = moisture;
  }

  /** Interpolates a pixel between the one before it and the one after it, `distance` places away in the lists. */
  private interpolate(column: number, row: number, distance: number): void {
    const { heights, moistures } = this;
    const i = row * this.columns + column;
    const [before, after] = [i - distance, i + distance];
    const isAtShore = heights[before] < 0 !== heights[after] < 0;
    if (isAtShore) {
      this.compute(column, row);
      return;
    }
    heights[i] = (heights[before] + heights[after]) / 2;
    moistures[i] = (moistures[before] + moistures[after]) / 2;
  }
}
