import { HOUR, MINUTE } from '../core/day';

/** Armies of the land reach cities at these hours. They are seen coming an hour before. */
const HOURS = [11, 14, 17];
export const SEEN_BEFORE = HOUR;
/** So many seconds before it arrives nobody attacks the city any more, and everybody may help to defend it. */
export const NEAR_CITY = 600;

/** When the next one arrives. `midnight`: the one before `now`. */
export function nextNpcAttack(now: number, midnight: number): number {
  const times = [...HOURS, HOURS[0] + 24].map((hour) => midnight + hour * HOUR);
  return times.find((time) => time > now)!;
}

/** The next one that really comes: the first of those `inSight`, else the first that can still set out. `round`: when the counterattack goes on. */
export function nextArrival(now: number, midnight: number, inSight: number[], round = Infinity): number {
  const next = Math.min(...inSight.filter((at) => at > now));
  if (next < Infinity) return next;
  // What nobody sees by now has been called off. News of it may take a moment.
  const calledOff = now + SEEN_BEFORE - MINUTE;
  return Math.min(nextNpcAttack(calledOff, midnight), round > calledOff ? round : Infinity);
}
