/*
 * Runs `getUseItem` on a table of needs, in which the key of a pack is both its item ID and its
 * amount.
 */
import { expect, it } from 'vitest';
import { getUseItem } from './packChoice';

// In the third row the two packs of 10 cover just 20 of 30, so one pack of 100 is taken alone.
it.each([
  [100, { 60: 1, 50: 1 }, { 60: 1, 50: 1 }],
  [30, { 100: 2, 10: 5 }, { 10: 3 }],
  [30, { 100: 1, 10: 2 }, { 100: 1 }],
  [500, { 100: 2, 10: 5 }, { 100: 2, 10: 5 }],
  [0, { 10: 1 }, {}],
])('covers a need of %i with the packs that fit best', (missing, owned, expected) => {
  const packs = Object.entries(owned).map(([amount, count]) => ({
    itemID: Number(amount),
    amount: Number(amount),
    owned: count as number,
  }));
  const chosen = Object.fromEntries(getUseItem(packs, missing).map(({ itemID, itemNum }) => [itemID, itemNum]));
  expect(chosen).toEqual(expected);
});
