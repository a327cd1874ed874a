import type { Area } from './lines';

/** Side of a block of cells for which `valueIn` is called once. */
const BLOCK = 16;

/**
 * A value that changes slowly: computed every `step` pixels, and interpolated between. `valueIn` gets an area, so that
 * it can leave out what is too far away to matter there.
 */
export class Grid {
  private readonly values: Float32Array;
  private readonly columns: number;

  constructor(
    private readonly left: number,
    private readonly top: number,
    width: number,
    height: number,
    private readonly step: number,
    valueIn: (area: Area) => (x: number, y: number) => number,
  ) {
    this.columns = Math.ceil(width / step) + 2;
    const rows = Math.ceil(height / step) + 2;
    this.values = new Float32Array(this.columns * rows);
    for (let high = 0; high < rows; high += BLOCK)
      for (let wide = 0; wide < this.columns; wide += BLOCK) {
        const right = Math.min(wide + BLOCK, this.columns);
        const bottom = Math.min(high + BLOCK, rows);
        const value = valueIn({
          left: left + wide * step,
          top: top + high * step,
          right: left + right * step,
          bottom: top + bottom * step,
        });
        for (let row = high; row < bottom; row++)
          for (let column = wide; column < right; column++)
            this.values[row * this.columns + column] = value(left + column * step, top + row * step);
      }
  }

  /** The value at a point, interpolated between the four computed values around it. */
  at(x: number, y: number): number {
    const columnPosition = Math.max(0, (x - this.left) / this.step);
    const rowPosition = Math.max(0, (y - this.top) / this.step);
    const column = Math.min(Math.floor(columnPosition), this.columns - 2);
    const row = Math.min(Math.floor(rowPosition), this.values.length / this.columns - 2);
    const i = row * this.columns + column;
    const across = Math.min(1, columnPosition - column);
    const down = Math.min(1, rowPosition - row);
    const { values, columns } = this;
    return (
      (values[i] * (1 - across) + values[i + 1] * across) * (1 - down) +
      (values[i + columns] * (1 - across) + values[i + columns + 1] * across) * down
    );
  }
}
