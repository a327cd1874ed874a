/** Rules of the picture book that the game server keeps too. */

const HIGHEST = 10;

/** The level after a step: a new picture begins with the stars that its hero or troop type begins with. */
export const nextLevel = (level: number | undefined, row: { star: number } | { initStar: number }): number =>
  level === undefined ? ('initStar' in row ? row.initStar : row.star) : Math.min(level + 1, HIGHEST);

/** Whether a picture of this level, or one that is still missing, can be raised for somebody with so many stars. */
export function canRaise(level: number | undefined, star: number): boolean {
  return level === undefined || (level < HIGHEST && level < star);
}
