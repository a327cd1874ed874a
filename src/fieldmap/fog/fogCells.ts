import { type Point, TILE_HEIGHT, TILE_WIDTH } from '../grid';
import { field } from '../shownMap';

// The maps of the king war are covered by fog, which hides what the player's side has not explored yet. The fog
// consists of square cells of 64 map pixels. They are not the cells on which the elements of the map stand.
//
// Here is stored which fog cells are explored. `fog.ts` explores them. `CloudLayer` and `SmallMapFog` draw the others.

/** Side of a fog cell in map pixels. */
export const FOG_CELL_SIZE = 64;
const BITS_PER_WORD = 32;

/** Explored fog cells as bits, by row. Each number holds 32 columns, the first of them in its lowest bit. */
export const exploredBits: number[][] = [];

/** Highest column (`x`) and highest row (`y`) of the fog cells. */
export const lastFogCell = (): Point => ({
  x: Math.ceil((field.columns * TILE_WIDTH) / FOG_CELL_SIZE) - 1,
  y: Math.ceil((field.rows * TILE_HEIGHT) / 2 / FOG_CELL_SIZE) - 1,
});

/** The fog cell at a point of the map. */
export const fogCellAt = (x: number, y: number): Point => ({
  x: Math.round(x / FOG_CELL_SIZE),
  y: Math.round(y / FOG_CELL_SIZE),
});

/** Whether the player's side has explored a fog cell. */
export const isExplored = (column: number, row: number): boolean =>
  ((exploredBits[row]?.[Math.floor(column / BITS_PER_WORD)] ?? 0) >>> (column % BITS_PER_WORD)) % 2 === 1;

/** The explored cells of a row, as ranges of columns. The column `last` belongs to the range. */
export function exploredRanges(row: number): { first: number; last: number }[] {
  const ranges: { first: number; last: number }[] = [];
  const columns = (exploredBits[row]?.length ?? 0) * BITS_PER_WORD;
  for (let column = 0; column < columns; column++) {
    if (!isExplored(column, row)) continue;
    const range = ranges.at(-1);
    if (range?.last === column - 1) range.last = column;
    else ranges.push({ first: column, last: column });
  }
  return ranges;
}

export function setExplored(column: number, row: number): void {
  const words = (exploredBits[row] ??= new Array(Math.ceil((lastFogCell().x + 1) / BITS_PER_WORD)).fill(0));
  words[Math.floor(column / BITS_PER_WORD)] |= 1 << (column % BITS_PER_WORD);
}
