import { DAY, DAY_TURN } from '../../core/day';

/** The proving grounds: one chapter a weekday; the game server keeps these rules too. */

const FIRST_MONDAY = 4;

/** 1 Monday to 7 Sunday; days turn at five in the morning. */
export function weekdayAt(now: number): number {
  const day = Math.floor((now - DAY_TURN) / DAY);
  return ((((day - FIRST_MONDAY) % 7) + 7) % 7) + 1;
}

/** Days until a weekday comes again, today's own in a week. */
export const daysUntil = (weekday: number, today: number): number => weekday - today + (weekday > today ? 0 : 7);
