/*
 * Runs `guardsToFront` on formations written as six words, the front row first, and compares the
 * whole order afterwards.
 */
import { expect, it } from 'vitest';
import { guardsToFront } from './teamPlaces';

// In the second row, the guard at 3 swaps with 2, then the guard at 4 with 1.
it.each([
  ['rider spear rider guard bow -', 'rider spear guard rider bow -'],
  ['rider spear rider guard guard -', 'rider guard guard rider spear -'],
  ['guard guard guard guard bow -', 'guard guard guard guard bow -'],
  ['rider - - bow bow bow', 'rider - - bow bow bow'],
])('moves only the guards of "%s" to the front', (before, after) => {
  const places = before.split(' ');
  guardsToFront(places, (who) => who === 'guard');
  expect(places.join(' ')).toBe(after);
});
