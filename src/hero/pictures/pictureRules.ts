/** Rules of the picture book that client and game server share. */

const HIGHEST_LEVEL = 10;

/** Level of a picture after an upgrade. A new picture starts with the initial stars of its hero or troop type. */
export const nextLevel = (level: number | undefined, row: { star: number } | { initStar: number }): number =>
  level === undefined ? ('initStar' in row ? row.initStar : row.star) : Math.min(level + 1, HIGHEST_LEVEL);

/** Whether a unit with this many stars can have its picture upgraded, or created if `level` is undefined. */
export function canRaise(level: number | undefined, star: number): boolean {
  return level === undefined || (level < HIGHEST_LEVEL && level < star);
}
