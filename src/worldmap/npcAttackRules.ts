import { HOUR, MINUTE } from '../core/day';

/** Hours of the day at which NPC armies arrive at cities. */
const ARRIVAL_HOURS = [11, 14, 17];
/** An NPC army is visible for this many seconds before its arrival. */
export const SECONDS_VISIBLE = HOUR;
/**
 * Seconds before the arrival of an NPC army in which no legion can attack the city, and all players can help to defend
 * it.
 */
export const SECONDS_NEAR_CITY = 600;

/** Server time of the next of the `ARRIVAL_HOURS`. `midnight`: start of the day of `now`. */
export function nextNpcAttack(now: number, midnight: number): number {
  const times = [...ARRIVAL_HOURS, ARRIVAL_HOURS[0] + 24].map((hour) => midnight + hour * HOUR);
  return times.find((time) => time > now)!;
}

/**
 * Server time at which the next army arrives. `inSight`: arrival times of the visible armies. `round`: start of the
 * next round of the event in which computer players attack the cities.
 */
export function nextArrival(now: number, midnight: number, inSight: number[], round = Infinity): number {
  const nextVisible = Math.min(...inSight.filter((at) => at > now));
  if (nextVisible < Infinity) return nextVisible;
  // An army that should be visible by now, but is not, has been called off. The server's message may take a minute.
  const calledOff = now + SECONDS_VISIBLE - MINUTE;
  return Math.min(nextNpcAttack(calledOff, midnight), round > calledOff ? round : Infinity);
}
