import { gameDay, weekdayOf } from '../../core/day';

/** Rules of the proving grounds, shared with the game server. */

/** Weekday from 1 (Monday) to 7 (Sunday). A day begins at five in the morning. */
export const weekdayAt = (now: number): number => weekdayOf(gameDay(now));

/** Days until the next `weekday`; 7 if that is today. */
export const daysUntil = (weekday: number, today: number): number => weekday - today + (weekday > today ? 0 : 7);
