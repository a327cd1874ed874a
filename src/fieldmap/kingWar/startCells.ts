import type { Point } from '../grid';

interface Land {
  columns: number;
  rows: number;
  /** Somebody or something stands there, or nothing can. */
  isTaken(x: number, y: number): boolean;
}

const TRIES = 200;
const OTHER_TRIES = 500;
const EDGE = 4;

export interface Room {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** Where teams can be put up in a start area "x:y:width:height". */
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

/** A cell for each team, each of its own; fewer when there is no room for more. */
export function startCells(room: Room, land: Land, teams: number, random = Math.random): Point[] {
  const chosen: Point[] = [];
  const isFree = ({ x, y }: Point) => !land.isTaken(x, y) && !chosen.some((cell) => cell.x === x && cell.y === y);
  const some = (tries: number, { left, top, right, bottom }: Room): Point | null => {
    for (let i = 0; i < tries; i++) {
      const cell = { x: between(left, right, random), y: between(top, bottom, random) };
      if (isFree(cell)) return cell;
    }
    return null;
  };
  const first = (): Point | null => {
    for (let x = room.left; x <= room.right; x++)
      for (let y = room.top; y <= room.bottom; y++) if (isFree({ x, y })) return { x, y };
    return null;
  };
  const anywhere = { left: EDGE, top: EDGE, right: land.columns - EDGE, bottom: land.rows - EDGE };
  for (let team = 0; team < teams; team++) {
    const cell = some(TRIES, room) ?? first() ?? some(OTHER_TRIES, anywhere);
    if (cell) chosen.push(cell);
  }
  return chosen;
}
