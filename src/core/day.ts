import { GameConfig } from './GameConfig';

// Seconds.
export const MINUTE = 60;
export const HOUR = 3600;
export const DAY = 86_400;
export const WEEK = 7 * DAY;
/** Game days turn at five in the morning. */
export const GAME_DAY_START = 5 * HOUR;

// Days and weeks are those of the server's calendar, for client and server alike.

const zone = () => GameConfig.serverZone * HOUR;

/** The number of the calendar day, which begins at midnight. */
export const dayNumber = (time: number): number => Math.floor((time + zone()) / DAY);
/** When that day began. */
export const midnight = (time: number): number => dayNumber(time) * DAY - zone();

export const gameDay = (time: number): number => dayNumber(time - GAME_DAY_START);
/** The first moment of a game day. */
export const startOfGameDay = (gameDay: number): number => gameDay * DAY + GAME_DAY_START - zone();

/** 1 Monday to 7 Sunday, of the number of a day: the first one was a Thursday. */
export const weekdayOf = (day: number): number => ((day + 3) % 7) + 1;

/** Which day of an activity or a season it is: 1 on the date on which that begins, and until the next morning at five. */
export const dayOfRun = (start: number, now: number): number => Math.max(1, gameDay(now) - dayNumber(start) + 1);
