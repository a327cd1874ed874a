import { HOUR } from '../core/day';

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
