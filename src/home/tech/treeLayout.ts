import { splitList } from '../../core/splitList';
import type { TreeTech } from './TechTrees';

export const ROW_INTERVAL = 210;
const FIRST_ROW = 100;
/**
 * Columns in which the technologies of a row are placed, by the number of technologies in the row. A column has the
 * width of one technology.
 */
const COLUMNS: Record<number, number[]> = { 1: [4], 2: [2, 6], 3: [1, 4, 7], 4: [1, 3, 5, 7] };
/** Distance in pixels between lines that lead to the same technology. */
const APART = 3;
/** Column for technologies that have no place of their own in `COLUMNS`. */
const LAST_COLUMN = 7;
/** A vertical line is at the right edge of its component. The centre of the component is so far to the left. */
const HALF_LINE = 42;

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

/** Index of the column for a technology. It depends on how many technologies are in the same row of the tree. */
function columnOf(tech: TreeTech, techs: readonly TreeTech[]): number {
  const row = techs.filter(({ layer }) => layer === tech.layer);
  // `COLUMNS` has no places for more than four technologies in a row.
  return COLUMNS[Math.min(row.length, 4)][row.indexOf(tech)] ?? LAST_COLUMN;
}

/**
 * Computes the positions of a tree's technologies, and the lines between them. `techs` begin with the top layer.
 * `pretechOf` returns the technologies that must be researched first, as "id:level,…".
 */
export function layTree(
  techs: readonly TreeTech[],
  column: { x: number; width: number },
  pretechOf: (techID: number) => string,
): { techs: PlacedTech[]; lines: TreeLine[] } {
  const placed = new Map<number, PlacedTech>();
  const lines: TreeLine[] = [];
  for (const tech of techs) {
    const x = column.x + columnOf(tech, techs) * column.width;
    const y = (tech.layer - 1) * ROW_INTERVAL + FIRST_ROW;
    const requirements = splitList(pretechOf(tech.techID)).map((entry) => entry.split(':').map(Number));
    // Several lines to the same technology must not cover each other.
    const gapBetweenLines = requirements.length > 1 ? APART : 0;
    const lineY = y - ROW_INTERVAL / 2;
    for (const [techID, level] of requirements) {
      const requiredTech = placed.get(techID);
      if (requiredTech) lines.push({ ...lineBetween(x, requiredTech.x, gapBetweenLines), y: lineY, techID, level });
    }
    placed.set(tech.techID, { ...tech, x, y });
  }
  return { techs: [...placed.values()], lines };
}

/** The line from a technology at `x` to the one above it at `conditionX` that must be researched first. */
function lineBetween(
  x: number,
  conditionX: number,
  gapBetweenLines: number,
): Pick<TreeLine, 'x' | 'width' | 'direction'> {
  const width = Math.abs(x - conditionX) + APART;
  if (x === conditionX) return { x: x - HALF_LINE, width, direction: Direction.BELOW };
  return x < conditionX
    ? { x: x + width / 2 - gapBetweenLines, width, direction: Direction.LEFT }
    : { x: x - width / 2 + gapBetweenLines, width, direction: Direction.RIGHT };
}
