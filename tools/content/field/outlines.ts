import { Lattice, SQUARE } from './lattice';
import type { Spot } from '../items/shapes';

// The borders of the blocked areas of a map.

/** The borders of all blocked areas, clockwise, with a point only where the direction changes. */
export function outlinesOf(lattice: Lattice): Spot[][] {
  const nextCorner = borderSteps(lattice);
  const outlines: Spot[][] = [];
  // `takeBorder` removes the corners of a border, so that each border is followed only once.
  for (const [firstCorner] of nextCorner) {
    const corners = takeBorder(nextCorner, firstCorner);
    outlines.push(turningPoints(corners).map(([x, y]) => [x * SQUARE, y * SQUARE]));
  }
  return outlines;
}

/**
 * Each corner of a border between blocked and open squares, as "x,y", with the next corner of this border. Borders run
 * clockwise around blocked areas. `closeCorners` has made sure that only one of them passes through a corner.
 */
function borderSteps(lattice: Lattice): Map<string, Spot> {
  const nextCorner = new Map<string, Spot>();
  for (let y = 0; y < lattice.rows; y++)
    for (let x = 0; x < lattice.columns; x++) {
      if (!lattice.at(x, y)) continue;
      const [left, top, right, bottom] = [x, y, x + 1, y + 1];
      const [isOpenAbove, isOpenBelow] = [!lattice.at(x, y - 1), !lattice.at(x, y + 1)];
      const [isOpenAtLeft, isOpenAtRight] = [!lattice.at(x - 1, y), !lattice.at(x + 1, y)];
      if (isOpenAbove) nextCorner.set(`${left},${top}`, [right, top]);
      if (isOpenAtRight) nextCorner.set(`${right},${top}`, [right, bottom]);
      if (isOpenBelow) nextCorner.set(`${right},${bottom}`, [left, bottom]);
      if (isOpenAtLeft) nextCorner.set(`${left},${bottom}`, [left, top]);
    }
  return nextCorner;
}

/** The corners at which a border turns. */
function turningPoints(corners: Spot[]): Spot[] {
  return corners.filter(([x, y], i) => {
    const before = corners.at(i - 1)!;
    const after = corners[(i + 1) % corners.length];
    return (before[0] === x) !== (after[0] === x) || (before[1] === y) !== (after[1] === y);
  });
}

/** Follows a border from a corner ("x,y") until it is closed. Returns its corners, and removes them from `nextCorner`. */
function takeBorder(nextCorner: Map<string, Spot>, firstCorner: string): Spot[] {
  const corners: Spot[] = [];
  for (let key = firstCorner; nextCorner.has(key);) {
    const corner = nextCorner.get(key)!;
    nextCorner.delete(key);
    corners.push(corner);
    key = corner.join(',');
  }
  return corners;
}
