/*
 * Runs `steadyNow` on a fake clock.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { steadyNow } from './steadyNow';

afterEach(() => {
  vi.useRealTimers();
});

it("continues when the device's clock is set back, and follows it when it is set forward", () => {
  vi.useFakeTimers({ now: 1_000_000 });
  // The step back raises `addedMs` to 600,000, which stays: the last result is 20 + 600,000.
  const passed = [0, 10, -600_000, 10, 600_000].map((step) => {
    vi.setSystemTime(Date.now() + step);
    return steadyNow() - 1_000_000;
  });
  expect(passed).toEqual([0, 10, 10, 20, 600_020]);
});
