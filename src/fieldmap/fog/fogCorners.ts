import { clamp } from '../../engine/clamp';
import { lastFogCell } from './fogCells';

// Around each corner are four fog cells. Here is stored which of them are explored, which decides how the edge of the
// fog runs past the corner.

/** Indices of the four cells around a corner. */
const UPPER_LEFT = 0;
const LOWER_LEFT = 1;
const UPPER_RIGHT = 2;
const LOWER_RIGHT = 3;
/** Values of explored cells, by these indices. The sum of a corner tells which of its cells are explored. */
const EXPLORED_VALUES = [2, 8, 1, 4];

/**
 * The values of the four cells around each corner, by row and column of the corner; 0 for unexplored cells. Null until
 * the first cell is explored.
 */
let corners: number[][][] | null = null;

export const fogCorners = (): number[][][] | null => corners;

/** Stores at the four corners of a fog cell that it is explored. Each corner has a value for each of the cells around it. */
export function markCorners(column: number, row: number): void {
  const lastCell = lastFogCell();
  corners ??= Array.from({ length: lastCell.y + 2 }, () => Array.from({ length: lastCell.x + 2 }, () => [0, 0, 0, 0]));
  const x = clamp(column, 0, lastCell.x);
  const y = clamp(row, 0, lastCell.y);
  const upperCorners = corners[y];
  const lowerCorners = corners[y + 1];
  // The cell is at the lower right of its upper left corner.
  const markCell = (corner: number[], cell: number) => (corner[cell] = EXPLORED_VALUES[cell]);
  markCell(upperCorners[x], LOWER_RIGHT);
  markCell(upperCorners[x + 1], LOWER_LEFT);
  markCell(lowerCorners[x], UPPER_RIGHT);
  markCell(lowerCorners[x + 1], UPPER_LEFT);
}

export function clearCorners(): void {
  corners = null;
}
