import { afterEach, expect, it, vi } from 'vitest';
import { steadyNow } from './steadyNow';

afterEach(() => {
  vi.useRealTimers();
});

it('goes on at its pace when somebody sets the clock back, and follows it ahead', () => {
  vi.useFakeTimers({ now: 1_000_000 });
  const passed = [0, 10, -600_000, 10, 600_000].map((step) => {
    vi.setSystemTime(Date.now() + step);
    return steadyNow() - 1_000_000;
  });
  expect(passed).toEqual([0, 10, 10, 20, 600_020]);
});
