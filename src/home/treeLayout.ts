import { splitList } from '../core/splitList';
import type { TreeTech } from './TechData';

export const ROW_INTERVAL = 210;
const FIRST_ROW = 100;
/**
 * Columns in which the technologies of a row are placed, by the number of technologies in the row. A column has the
 * width of one technology.
 */
const COLUMNS: Record<number, number[]> = { 1: [4], 2: [2, 6], 3: [1, 4, 7], 4: [1, 3, 5, 7] };
/** Distance in pixels between lines that lead to the same technology. */
const APART = 3;

export enum Direction {
  /** The technology is to the left of the technology that it requires. */
  LEFT = 0,
  RIGHT = 1,
  BELOW = 2,
}

export interface PlacedTech extends TreeTech {
  x: number;
  y: number;
}

export interface TreeLine {
  x: number;
  y: number;
  width: number;
  direction: Direction;
  /** `techID` and `level`: the technology that must be researched first, and its required level. */
  techID: number;
  level: number;
}

/** Computes the positions of a tree's technologies, and the lines between them. */
export function layTree(
  techs: readonly TreeTech[],
  column: { x: number; width: number },
  pretechOf: (techID: number) => string,
): { techs: PlacedTech[]; lines: TreeLine[] } {
  const placed = new Map<number, PlacedTech>();
  const lines: TreeLine[] = [];
  for (const tech of techs) {
    const row = techs.filter(({ layer }) => layer === tech.layer);
    const place = COLUMNS[Math.min(row.length, 4)][row.indexOf(tech)] ?? 7;
    const x = column.x + place * column.width;
    const y = (tech.layer - 1) * ROW_INTERVAL + FIRST_ROW;
    const pretech = splitList(pretechOf(tech.techID)).map((entry) => entry.split(':').map(Number));
    for (const [techID, level] of pretech) {
      const before = placed.get(techID);
      if (!before) continue;
      const width = Math.abs(x - before.x) + APART;
      const direction = x === before.x ? Direction.BELOW : x < before.x ? Direction.LEFT : Direction.RIGHT;
      const shift = pretech.length > 1 ? APART : 0;
      const lineX = [x + width / 2 - shift, x - width / 2 + shift, x - 42][direction];
      lines.push({ x: lineX, y: y - ROW_INTERVAL / 2, width, direction, techID, level });
    }
    placed.set(tech.techID, { ...tech, x, y });
  }
  return { techs: [...placed.values()], lines };
}
