/*
 * Moves a faked system time by hand and checks what steadyClock returns after the jumps.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { DAY, HOUR } from '../../src/core/day';
import { steadyClock } from './steadyClock';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('never runs backwards, and slowly approaches a clock that was set back', () => {
  vi.useFakeTimers({ now: 0 });
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const clock = steadyClock();
  const set = (seconds: number) => {
    vi.setSystemTime(Date.now() + seconds * 1000);
    return clock();
  };
  // The step of -5 puts the clock 5 ahead; the next 10 seconds cut that to 4.5.
  expect([10, DAY, -5, 10].map(set)).toEqual([10, DAY + 10, DAY + 10, DAY + 19.5]);
  expect(set(-HOUR)).toBe(DAY + 19.5);
  expect(set(HOUR), 'forward again').toBeCloseTo(DAY + 19.5);
  set(-HOUR);
  expect(warn).toHaveBeenCalledTimes(2);
  // At 1/20 per second, a lead of about an hour needs just over 20 hours to vanish.
  for (let seconds = 0; seconds < 21 * HOUR; seconds += 10) set(10);
  expect(clock()).toBe(Date.now() / 1000);
});
