/** Rules of the picture book that the game server keeps too. */

const HIGHEST = 10;

/** Whether a picture of this level, or one that is still missing, can be raised for somebody with so many stars. */
export function canRaise(level: number | undefined, star: number): boolean {
  return level === undefined || (level < HIGHEST && level < star);
}
