import { type Flat, type Point, interpolate, pointText, project, range } from './slant';
import { tone } from '../draw/colors';

const TILE_WIDTH = 9;
/** Length of the line between two tiles of a row, as a share of the row's height. */
const SIDE_LINE_LENGTH = 0.6;

/**
 * Draws the tiles of a roof as lines: a long one below each row, and a short one at the left of each tile. Every second
 * row is shifted by half a tile. A face with three corners ends in a point.
 */
export function tiles(
  [leftFoot, rightFoot, rightTop, leftTop = rightTop]: Point[],
  rows: number,
  color: string,
): string {
  /** A point of the face in the picture. `across` is 0 at the left and 1 at the right, `up` 0 at the foot and 1 at the top. */
  const at = ([across, up]: Flat): string => {
    const leftEnd = interpolate(leftFoot, leftTop, up);
    const rightEnd = interpolate(rightFoot, rightTop, up);
    return pointText(project(...interpolate(leftEnd, rightEnd, across)));
  };
  const line = (from: Flat, to: Flat): string => `M${at(from)}L${at(to)}`;
  const lowerEdge = Math.hypot(...rightFoot.map((value, axis) => value - leftFoot[axis]));
  const tilesPerRow = Math.max(2, Math.round(lowerEdge / TILE_WIDTH));
  let path = '';
  for (const row of range(rows)) {
    const footOfRow = row / rows;
    const topOfSideLines = (row + SIDE_LINE_LENGTH) / rows;
    // Lines at the very edge of the face would double its outline.
    if (row > 0) path += line([0, footOfRow], [1, footOfRow]);
    const shift = row % 2 ? 0.5 : 0;
    for (const tile of range(tilesPerRow)) {
      const leftOfTile = (tile + shift) / tilesPerRow;
      if (leftOfTile > 0) path += line([leftOfTile, footOfRow], [leftOfTile, topOfSideLines]);
    }
  }
  return `<path d="${path}" stroke="${tone(color, 0.74)}" stroke-width=".9" fill="none"/>`;
}
