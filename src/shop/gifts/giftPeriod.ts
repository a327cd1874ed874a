/** State of an offer whose time is divided into periods of equal length, each with its own countdown. */
export interface Period {
  /** Number of the current period, from 1. */
  times: number;
  /** Seconds until the current period ends; 0 after the last period. */
  left: number;
}

/**
 * The period that is current at time `now`. `times` is the number of the last known period, `length` the duration of
 * each period in seconds, and `periods` their number.
 */
export function periodAt(start: number, times: number, length: number, periods: number, now: number): Period {
  for (let number = times; ; number++) {
    const end = start + Math.max(number, 1) * length;
    const left = Math.min(length, end - now);
    const isLast = length <= 0 || number >= periods;
    if (left > 0 || isLast) return { times: number, left: Math.max(left, 0) };
  }
}
