/*
 * Checks which modes `listedRows` returns as the player's level rises, with a hidden row and one
 * at level 999 that never appear.
 */
import { expect, test } from 'vitest';
import { type ListRow, listedRows } from './instanceRows';

test('the list shows every unlocked mode, then the one that is unlocked next', () => {
  const rows = [
    { id: 1, show: 1, sort: 2 },
    { id: 2, show: 1, sort: 1 },
    { id: 3, show: 0, sort: 0 },
    { id: 4, show: 1, sort: 3 },
    { id: 5, show: 1, sort: 5 },
    { id: 6, show: 1, sort: 4 },
    { id: 7, show: 1, sort: 6 },
  ] as ListRow[];
  const levels: Record<number, number> = { 1: 8, 2: 10, 3: 1, 4: 999, 5: 40, 6: 30, 7: 50 };
  const at = (level: number) => listedRows(rows, (id) => levels[id], level).map(({ id }) => id);
  // Rows 5 and 6 unlock at 40 and 30; 6 is chosen for its lower `sort`.
  expect(at(10)).toEqual([2, 1, 6]);
  expect(at(30)).toEqual([2, 1, 6, 5]);
  expect(at(60)).toEqual([2, 1, 6, 5, 7]);
});
