// The cells of a field map are diamonds. Rows are half a tile apart, and odd rows are shifted half a tile to the right.

export interface Point {
  x: number;
  y: number;
}

export interface Rect extends Point {
  width: number;
  height: number;
}

/** Whether a rectangle contains a point. Its right and lower edges do not belong to the rectangle. */
export const isInRect = (point: Point, { x, y, width, height }: Rect): boolean =>
  point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;

/**
 * Whether a table's rectangle of cells, written as "x:y:width:height", contains a cell. Unlike `isInRect`, this
 * includes the column and the row at its right and lower edges.
 */
export function isInArea(x: number, y: number, area: string): boolean {
  const [left, top, width, height] = area.split(':').map(Number);
  return x >= left && x <= left + width && y >= top && y <= top + height;
}

/** Size of a cell of the displayed map in pixels. */
export let TILE_WIDTH = 256;
export let TILE_HEIGHT = 128;
/** The key of a cell is column × 1000 + row. */
const KEY_OF_COLUMN = 1000;
export const TREASURE_MAP = { columns: 128, rows: 576 };
export const KING_WAR_MAP = { columns: 64, rows: 288 };

export function setTileSize(width = 256, height = 128): void {
  TILE_WIDTH = width;
  TILE_HEIGHT = height;
}

export const cellKey = (x: number, y: number): number => x * KEY_OF_COLUMN + y;
export const cellOfKey = (key: number): Point => ({ x: Math.floor(key / KEY_OF_COLUMN), y: key % KEY_OF_COLUMN });

/** The centre of a cell in map pixels. */
export function cellCentre(x: number, y: number): Point {
  return { x: x * TILE_WIDTH + (y & 1 ? TILE_WIDTH / 2 : 0), y: (y * TILE_HEIGHT) / 2 };
}

/** The cell that contains a map pixel. It can be outside the map. */
export function cellAt(px: number, py: number): Point {
  const across = px / TILE_WIDTH;
  const down = py / TILE_HEIGHT;
  // Diagonal lines through the centres of cells: `falling` counts those that fall to the right, `rising` the others.
  const falling = Math.round(across + down);
  const rising = Math.round(across - down);
  return { x: Math.floor((falling + rising) / 2), y: falling - rising };
}

export function isOnCell(px: number, py: number, x: number, y: number): boolean {
  const centre = cellCentre(x, y);
  return (2 * Math.abs(px - centre.x)) / TILE_WIDTH + (2 * Math.abs(py - centre.y)) / TILE_HEIGHT <= 1;
}

/** The four cells that share an edge with a cell, first those with the higher row number. */
export function neighbours(x: number, y: number): Point[] {
  const left = y & 1 ? x : x - 1;
  return [y + 1, y - 1].flatMap((row) => [
    { x: left, y: row },
    { x: left + 1, y: row },
  ]);
}

/**
 * The nine cells of a start area, from the bottom row upwards: a large diamond with 1, 2, 3, 2 and 1 cells in its rows,
 * around the middle cell `{ x, y }`. `rows`: number of rows of the map.
 */
export function areaCells({ x, y }: Point, rows = TREASURE_MAP.rows): Point[] {
  // Every second row of the map is shifted to the right by half a cell: the middle row, or the rows beside it.
  const isMiddleShifted = rows % 2 !== 0;
  const pairBesideMiddle = isMiddleShifted ? [x, x + 1] : [x - 1, x];
  const cellsInRow = (row: number, columns: number[]) => columns.map((column) => ({ x: column, y: row }));
  return [
    ...cellsInRow(y + 2, [x]),
    ...cellsInRow(y + 1, pairBesideMiddle),
    ...cellsInRow(y, [x - 1, x, x + 1]),
    ...cellsInRow(y - 1, pairBesideMiddle),
    ...cellsInRow(y - 2, [x]),
  ];
}

/** Reads a cell from a table, written as "x:y". */
export function cellOfText(text: string, mark = ':'): Point {
  const [x = 0, y = 0] = text.split(mark).map(Number);
  return { x, y };
}
