// Where the contestants of the quiz stand. They answer by standing in one of four quadrants.

/** Number of computer players in the quiz. They are the first contestants. */
export const COMPUTER_PLAYERS = 9;
const COLUMNS = 3;

/**
 * Where the contestant with this number stands in a quadrant, as "x,y" in shares of the whole area. Computer players
 * stand in rows of three, players beside them. The area under the ranking stays free.
 */
export function positionIn(quadrant: number, number: number): string {
  const isComputerPlayer = number < COMPUTER_PLAYERS;
  // Distances from the centre, where the four quadrants meet.
  const x = isComputerPlayer ? 0.06 + 0.112 * (number % COLUMNS) : 0.39 + 0.06 * (number % 2);
  const y = isComputerPlayer ? 0.08 + 0.14 * Math.floor(number / COLUMNS) : 0.08;
  // Quadrants 1 and 2 are above the centre, 1 and 3 on its left.
  const isLeft = quadrant % 2 === 1;
  const isAbove = quadrant <= 2;
  return `${(isLeft ? -x : x).toFixed(3)},${(isAbove ? -y : y + 0.03).toFixed(3)}`;
}

const QUADRANTS = 4;

export const randomQuadrant = () => 1 + Math.floor(Math.random() * QUADRANTS);
