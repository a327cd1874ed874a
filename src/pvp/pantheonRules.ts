import { DAY, DAY_TURN, WEEK } from '../core/day';

export const TEMPLES = 6;

/** The last one stays open for two days. */
const lastDay = (temple: number) => (temple === TEMPLES ? 7 : temple);

/** Which temple's turn it is, `open` being the first morning of the season. */
export const templeOfDay = (open: number, now: number): number => Math.min(TEMPLES, Math.floor((now - open) / DAY) + 1);

/** Temples open one after another in the morning and close in the evening, at `hour`. */
export const opensAt = (open: number, temple: number): number => open + (temple - 1) * DAY;
export const closesAt = (open: number, temple: number, hour: number): number =>
  open + (lastDay(temple) - 1) * DAY - DAY_TURN + hour * 3600;

/** Seconds until a temple opens: for those that have, in the next season. */
export const opensIn = (open: number, temple: number, now: number): number => {
  const at = opensAt(open, temple);
  return Math.max(0, at > now ? at - now : at + WEEK - now);
};
