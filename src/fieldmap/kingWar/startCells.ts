import type { Point } from '../grid';

interface Land {
  columns: number;
  rows: number;
  /** Whether a cell is occupied or blocked. */
  isTaken(x: number, y: number): boolean;
}

const TRIES_IN_AREA = 200;
const TRIES_ELSEWHERE = 500;
const EDGE_DISTANCE = 4;

export interface Room {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** The part of a start area "x:y:width:height" in which teams can be placed. */
export function roomOf(area: string, { columns, rows }: Pick<Land, 'columns' | 'rows'>): Room {
  const [x, y, width, height] = area.split(':').map(Number);
  return {
    left: Math.max(1, x),
    top: Math.max(1, y),
    right: Math.min(columns - 2, x + width),
    bottom: Math.min(rows - 2, y + height),
  };
}

const between = (from: number, to: number, random: () => number) => from + Math.floor(random() * (to - from + 1));

/**
 * Returns a free cell for each team: a random one in the start area, or if the area is full, a random one elsewhere.
 * Returns fewer cells if there are not enough.
 */
export function startCells(area: Room, land: Land, teams: number, random = Math.random): Point[] {
  const chosen: Point[] = [];
  const isFree = ({ x, y }: Point) => !land.isTaken(x, y) && !chosen.some((cell) => cell.x === x && cell.y === y);
  const randomCell = (tries: number, { left, top, right, bottom }: Room): Point | null => {
    for (let i = 0; i < tries; i++) {
      const cell = { x: between(left, right, random), y: between(top, bottom, random) };
      if (isFree(cell)) return cell;
    }
    return null;
  };
  // Random tries may fail in an area that is nearly full. Then the first free cell is taken.
  const firstFreeCell = (): Point | null => {
    for (let x = area.left; x <= area.right; x++)
      for (let y = area.top; y <= area.bottom; y++) if (isFree({ x, y })) return { x, y };
    return null;
  };

  const anywhere = {
    left: EDGE_DISTANCE,
    top: EDGE_DISTANCE,
    right: land.columns - EDGE_DISTANCE,
    bottom: land.rows - EDGE_DISTANCE,
  };
  for (let team = 0; team < teams; team++) {
    const cell = randomCell(TRIES_IN_AREA, area) ?? firstFreeCell() ?? randomCell(TRIES_ELSEWHERE, anywhere);
    if (cell) chosen.push(cell);
  }
  return chosen;
}
