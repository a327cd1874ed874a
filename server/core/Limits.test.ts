import { expect, it, vi } from 'vitest';
import { Limits } from './Limits';

it('lets nobody guess passwords for long, and forgives with time', () => {
  vi.useFakeTimers();
  const limits = new Limits(true);
  const guesses = (account: string) => Array.from({ length: 12 }, () => limits.allow('wrongPassword', account));
  expect([guesses('livia').filter(Boolean).length, guesses('cato').filter(Boolean).length]).toEqual([10, 10]);
  vi.advanceTimersByTime(60_000);
  expect(guesses('livia').filter(Boolean).length).toBe(2);
  vi.useRealTimers();
});
