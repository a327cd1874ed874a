import type { Spot } from './lines';

/** Length of the bends of rivers and roads, in units. */
const BEND_LENGTH = 150;
/** Number of spots at each end of a line over which its bends get smaller. */
const FADING_SPOTS = 5;

/**
 * The line with bends to both sides, up to `widestBend` wide, so that rivers and roads look natural. The bends get
 * smaller towards both ends, which stay in their places.
 */
export function winding(line: Spot[], widestBend: number, noise: (x: number, y: number) => number): Spot[] {
  // Each line gets bends of its own.
  const seed = line[0][0] / 100;
  let lengthSoFar = 0;
  return line.map(([x, y], i) => {
    const { directionX, directionY, pieceLength } = courseAt(line, i);
    lengthSoFar += pieceLength;
    const fading = Math.min(1, i / FADING_SPOTS, (line.length - 1 - i) / FADING_SPOTS);
    const shift = widestBend * noise(lengthSoFar / BEND_LENGTH, seed) * fading;
    // Moves the spot sideways, at a right angle to the line.
    return [x - directionY * shift, y + directionX * shift];
  });
}

/** The direction of a line at one of its spots, and the mean length of the pieces before and after this spot. */
function courseAt(line: Spot[], i: number): { directionX: number; directionY: number; pieceLength: number } {
  const [beforeX, beforeY] = line[Math.max(0, i - 1)];
  const [afterX, afterY] = line[Math.min(line.length - 1, i + 1)];
  const dx = afterX - beforeX;
  const dy = afterY - beforeY;
  const lengthOfTwoPieces = Math.hypot(dx, dy) || 1;
  return {
    directionX: dx / lengthOfTwoPieces,
    directionY: dy / lengthOfTwoPieces,
    pieceLength: lengthOfTwoPieces / 2,
  };
}
