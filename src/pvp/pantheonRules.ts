import { DAY, DAY_TURN, HOUR, midnight, WEEK } from '../core/day';

export const TEMPLES = 6;

/** The last one stays open for two days. */
const lastDay = (temple: number) => (temple === TEMPLES ? 7 : temple);

/** The first day of the season that runs: each lasts a week, and `open` may be that of an earlier one. */
export const seasonAt = (open: number, now: number): number =>
  open + WEEK * Math.max(0, Math.floor((now - opensAt(open, 1)) / WEEK));

/** Which temple's turn it is, `open` being some time on the first day of the season. */
export const templeOfDay = (open: number, now: number): number =>
  Math.min(TEMPLES, Math.floor((now - opensAt(open, 1)) / DAY) + 1);

/** Temples open one after another in the morning and close in the evening, at `hour`. */
export const opensAt = (open: number, temple: number): number => midnight(open) + (temple - 1) * DAY + DAY_TURN;
export const closesAt = (open: number, temple: number, hour: number): number =>
  midnight(open) + (lastDay(temple) - 1) * DAY + hour * HOUR;

/** Seconds until a temple opens: for those that have, in the next season. */
export const opensIn = (open: number, temple: number, now: number): number => {
  const at = opensAt(open, temple);
  return Math.max(0, at > now ? at - now : at + WEEK - now);
};
