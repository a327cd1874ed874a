import { SysGameConfig } from '../../core/SysGameConfig';
import { type Point, type Rect, cellOfKey } from '../grid';
import { SpecialMapResPos } from '../elements/elementStore';
import { field } from '../shownMap';

// The client requests the elements of a field map by blocks. A block is a rectangle of cells, and is named by its column and
// row among the blocks.

const { RESOU_MAP_AREA_SIZE_X: BLOCK_X, RESOU_MAP_AREA_SIZE_Y: BLOCK_Y } = SysGameConfig;

/** The first and the last column and row of the cells in a block. */
export interface BlockArea {
  XLeft: number;
  YLeft: number;
  XRight: number;
  YRight: number;
}

/** Key of a block by its column and row. */
export const blockOf = (x: number, y: number): string => `x:${x} y:${y}`;

/** Key of the block that contains a cell. */
export const blockAt = ({ x, y }: Point): string => blockOf(Math.floor(x / BLOCK_X), Math.floor(y / BLOCK_Y));

/**
 * Column and row of each block that a rectangle of cells touches. If the rectangle begins above or to the left of the
 * map, it is moved to the edge.
 */
export function blocksIn({ x, y, width, height }: Rect): Point[] {
  const columns = blockNumbers(x, x + width, BLOCK_X);
  const rows = blockNumbers(y, y + height, BLOCK_Y);
  return columns.flatMap((column) => rows.map((row) => ({ x: column, y: row })));
}

/** Numbers of the blocks from cell `start` to cell `end`, in one direction. `size`: cells of a block in this direction. */
function blockNumbers(start: number, end: number, size: number): number[] {
  const first = Math.floor(start / size);
  const last = Math.floor(end / size);
  return Array.from({ length: last - first + 1 }, (_, i) => Math.max(first, 0) + i);
}

/** The cells in a block. At the right and lower edges of the map, blocks are smaller. */
export const areaOfBlock = ({ x, y }: Point): BlockArea => ({
  XLeft: x * BLOCK_X,
  YLeft: y * BLOCK_Y,
  XRight: Math.min((x + 1) * BLOCK_X - 1, field.columns),
  YRight: Math.min((y + 1) * BLOCK_Y - 1, field.rows),
});

/**
 * Returns a filter for the cells that the reply for a block describes. Special elements are not in that reply, because
 * they have their own request.
 */
export function cellsOfBlock(area: BlockArea, variant: number): (key: number) => boolean {
  const specialElements = variant ? [] : [...SpecialMapResPos.values()];
  return (key) => {
    const { x, y } = cellOfKey(key);
    const isInBlock = x >= area.XLeft && x <= area.XRight && y >= area.YLeft && y <= area.YRight;
    return isInBlock && !specialElements.some((cells) => cells.has(key));
  };
}
