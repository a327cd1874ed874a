import { GameConfig } from './GameConfig';

// Durations in seconds.
export const MINUTE = 60;
export const HOUR = 3600;
export const DAY = 86_400;
export const WEEK = 7 * DAY;
/** Seconds from midnight to the start of a game day, which is five in the morning. */
export const GAME_DAY_START = 5 * HOUR;

// Days and weeks are those of the server's calendar, on the client and on the server.

const zone = () => GameConfig.serverZone * HOUR;

/** The number of a calendar day since 1970. Calendar days begin at midnight. */
export const dayNumber = (time: number): number => Math.floor((time + zone()) / DAY);
/** The start of the calendar day that contains `time`, in unix seconds. */
export const midnight = (time: number): number => dayNumber(time) * DAY - zone();

/** The number of the game day that contains `time`. Game days begin at five in the morning. */
export const gameDay = (time: number): number => dayNumber(time - GAME_DAY_START);
/** The start of a game day, in unix seconds. */
export const startOfGameDay = (gameDay: number): number => gameDay * DAY + GAME_DAY_START - zone();

/** The weekday of a day number: 1 for Monday to 7 for Sunday. Day 0 was a Thursday. */
export const weekdayOf = (day: number): number => ((day + 3) % 7) + 1;

/**
 * Number of the current day of an activity or season that began at `start`. Day 1 ends at five in the morning of the
 * next date.
 */
export const dayOfRun = (start: number, now: number): number => Math.max(1, gameDay(now) - dayNumber(start) + 1);
