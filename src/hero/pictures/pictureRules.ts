/** Rules of the picture book that client and game server share. */

/** What a picture shows. */
export enum PictureKind {
  HERO = 1,
  TROOP,
}

const HIGHEST_LEVEL = 10;

/**
 * Level of a picture after an upgrade. A new picture (`level` undefined) starts with the initial stars of its hero or
 * troop type, whose table row is `row`.
 */
export function nextLevel(level: number | undefined, row: { star: number } | { initStar: number }): number {
  if (level !== undefined) return Math.min(level + 1, HIGHEST_LEVEL);
  return 'initStar' in row ? row.initStar : row.star;
}

/** Whether a unit with this many stars can have its picture upgraded, or created if `level` is undefined. */
export function canRaise(level: number | undefined, star: number): boolean {
  return level === undefined || (level < HIGHEST_LEVEL && level < star);
}
