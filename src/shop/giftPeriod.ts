/** An offer lives for several periods of the same length, each with a count-down of its own. */
export interface Period {
  /** Number of the period that runs, from 1. */
  times: number;
  /** Seconds until it ends; 0 when the last one is over. */
  left: number;
}

export function periodAt(start: number, times: number, length: number, periods: number, now: number): Period {
  for (let number = times; ; number++) {
    const left = Math.min(length, start + Math.max(number, 1) * length - now);
    if (left > 0 || length <= 0 || number >= periods) return { times: number, left: Math.max(left, 0) };
  }
}
