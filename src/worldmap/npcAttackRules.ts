import { HOUR } from '../core/day';

/** Armies of the land reach cities at these hours. They are seen coming an hour before. */
const HOURS = [12, 16, 20];
export const SEEN_BEFORE = HOUR;

/** When the next one arrives. `midnight`: the one before `now`. */
export function nextNpcAttack(now: number, midnight: number): number {
  const times = [...HOURS, HOURS[0] + 24].map((hour) => midnight + hour * HOUR);
  return times.find((time) => time > now)!;
}
