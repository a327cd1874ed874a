/** State of an offer whose time is divided into periods of equal length, each with its own countdown. */
export interface Period {
  /** Number of the current period, from 1. */
  times: number;
  /** Seconds until the current period ends; 0 after the last period. */
  left: number;
}

export function periodAt(start: number, times: number, length: number, periods: number, now: number): Period {
  for (let number = times; ; number++) {
    const left = Math.min(length, start + Math.max(number, 1) * length - now);
    if (left > 0 || length <= 0 || number >= periods) return { times: number, left: Math.max(left, 0) };
  }
}
