import { DAY, GAME_DAY_START, HOUR, midnight, WEEK } from '../../core/day';

export const TEMPLES = 6;

/** Day of the pantheon's season on which a temple closes. The last temple is open for two days. */
const lastDay = (temple: number) => (temple === TEMPLES ? 7 : temple);

/** Start of the pantheon's current season. A season lasts a week; `open` may be the start of an earlier one. */
export const seasonAt = (open: number, now: number): number =>
  open + WEEK * Math.max(0, Math.floor((now - opensAt(open, 1)) / WEEK));

/** Number of today's temple. `open` is any time on the first day of the pantheon's season. */
export const templeOfDay = (open: number, now: number): number =>
  Math.min(TEMPLES, Math.floor((now - opensAt(open, 1)) / DAY) + 1);

/** Each temple opens in the morning. It closes at `hour` in the evening of its `lastDay`. */
export const opensAt = (open: number, temple: number): number => midnight(open) + (temple - 1) * DAY + GAME_DAY_START;
export const closesAt = (open: number, temple: number, hour: number): number =>
  midnight(open) + (lastDay(temple) - 1) * DAY + hour * HOUR;

/** Seconds until a temple opens. If it has opened already: until it opens in the next season. */
export const opensIn = (open: number, temple: number, now: number): number => {
  const at = opensAt(open, temple);
  return Math.max(0, at > now ? at - now : at + WEEK - now);
};
