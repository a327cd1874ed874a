/** A part of an offer's time. All periods of an offer have the same length and a separate countdown. */
export interface Period {
  /** Number of the current period, from 1. */
  times: number;
  /** Seconds until it ends; 0 after the last period. */
  left: number;
}

export function periodAt(start: number, times: number, length: number, periods: number, now: number): Period {
  for (let number = times; ; number++) {
    const left = Math.min(length, start + Math.max(number, 1) * length - now);
    if (left > 0 || length <= 0 || number >= periods) return { times: number, left: Math.max(left, 0) };
  }
}
