// Seconds.
export const MINUTE = 60;
export const HOUR = 3600;
export const DAY = 86_400;
export const WEEK = 7 * DAY;
/** Game days turn at five in the morning. */
export const DAY_TURN = 5 * 3600;

/** Which day of an activity or a season it is: 1 on the date on which that begins, and until the next morning at five. */
export const dayOfRun = (start: number, now: number): number =>
  Math.max(1, Math.floor((now - DAY_TURN) / DAY) - Math.floor(start / DAY) + 1);
