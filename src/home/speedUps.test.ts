/*
 * Checks which speed-up items are offered for a remaining time, and how many of one item are
 * proposed.
 */
import { expect, it } from 'vitest';
import { speedUpCounts, suitingSpeedUps } from './speedUps';

const MINUTES = [1, 5, 15, 60, 480];
const items = (owned: number[], isOnSale: number[] = []) =>
  MINUTES.map((minutes) => ({
    seconds: minutes * 60,
    owned: owned.includes(minutes) ? 9 : 0,
    isOnSale: isOnSale.includes(minutes),
  }));

// In the last row, 17 minutes need the 60-minute item, so 480 drops out although it is on sale,
// and 5 is neither owned nor on sale.
it.each([
  ['nothing during the last seconds, which are free', 0, MINUTES, [], []],
  ['all items up to the one that covers the remaining time', 17, MINUTES, [], [1, 5, 15, 60]],
  ['the next longer item if that one is missing', 17, [1, 480], [], [1, 480]],
  ['all items if none covers the remaining time', 1000, MINUTES, [], MINUTES],
  ['items on sale after the owned ones', 17, [15], [1, 60, 480], [15, 1, 60]],
])('offers %s', (_what, rest, owned, isOnSale, expected) => {
  expect(suitingSpeedUps(items(owned, isOnSale), rest * 60).map(({ seconds }) => seconds / 60)).toEqual(expected);
});

// In the second row, 3000 / 1800 is about 1.67: rounded down to 1 advised, rounded up to 2 at
// most.
it.each([
  [60, 99, 600, { advised: 10, most: 10 }],
  [1800, 99, 3000, { advised: 1, most: 2 }],
  [300, 2, 3000, { advised: 2, most: 2 }],
])('proposes counts for items of %i seconds', (seconds, owned, rest, expected) => {
  expect(speedUpCounts({ seconds, owned, isOnSale: false }, rest, 100)).toEqual(expected);
});
