/*
 * Pins down the contest's pure rules with fixed times, so no clock is needed.
 */
import { expect, test } from 'vitest';
import { fatigue, healthPercent, statusOf, positionOnWay, TeamStatus } from './limitArenaRules';

// With a 60-second rest at second 1000, a start at 950 s leaves 10 seconds, one at 940 s none. The
// first row shows that a stay outranks a rest.
test.each([
  ['holds a berth', ['1'], [5, 0, 9], TeamStatus.STATIONED],
  ['is on its way', ['1'], [0, 9, 0], TeamStatus.WALKING],
  ['rests', ['1'], [950_000, 0, 0], TeamStatus.RESTING],
  ['has rested', ['1', '-1'], [940_000, 0, 0], TeamStatus.READY],
  ['has no heroes', ['-1', '-1'], [0, 0, 0], TeamStatus.EMPTY],
])('a team that %s', (_what, heroes, times, status) => {
  expect(statusOf(heroes, times, 60, 1000)).toBe(status);
});

test('fatigue depends on victories and time; health is an average in per cent', () => {
  // 3 × 5 + floor(125 / 60) × 1 = 17; a span of 0 seconds adds nothing.
  expect([fatigue(3, 5, 125, '60,1'), fatigue(3, 5, 125, '0,1')]).toEqual([17, 15]);
  expect(['', '1,10000;2,5000', '1,0;2,0'].map(healthPercent)).toEqual([100, 75, 1]);
});

const way = [
  { x: 0, y: 0 },
  { x: 0, y: 100 },
  { x: 100, y: 100 },
];
// Walking lasts 20 - 0.5 - 1 = 18.5 seconds, so 4.625 is a quarter of the way.
test.each([
  [25, 'stands', 0, 0],
  [20, 'stands', 0, 0],
  [19.5 - 4.625, 'walks', 0, 50],
  [19.5 - 13.875, 'walks', 50, 100],
  [0.5, 'fights', 100, 100],
  [0, 'over', 100, 100],
])('%f seconds before the end of its trip a team is in phase "%s"', (left, phase, x, y) => {
  expect(positionOnWay(way, 20, left)).toMatchObject({ phase, x: expect.closeTo(x), y: expect.closeTo(y) });
});
