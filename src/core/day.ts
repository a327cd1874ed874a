// Seconds.
export const MINUTE = 60;
export const HOUR = 3600;
export const DAY = 86_400;
export const WEEK = 7 * DAY;
/** Game days turn at five in the morning. */
export const DAY_TURN = 5 * 3600;
