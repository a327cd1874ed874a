import { gameDay, weekdayOf } from '../../core/day';

/** The proving grounds: one chapter a weekday; the game server keeps these rules too. */

/** 1 Monday to 7 Sunday; days turn at five in the morning. */
export const weekdayAt = (now: number): number => weekdayOf(gameDay(now));

/** Days until a weekday comes again, today's own in a week. */
export const daysUntil = (weekday: number, today: number): number => weekday - today + (weekday > today ? 0 : 7);
