/*
 * Checks that another order counts as better only if it wins strictly more fights.
 */
import { expect, test } from 'vitest';
import { hasBetterOrder } from './teamOrder';

// In the second case [30, 20, 10] wins none, but [10, 30, 20] wins two.
test.each([
  ['the weakest team already meets the strongest', [10, 30, 20], [40, 25, 15], false],
  ['two more could win', [30, 20, 10], [40, 25, 15], true],
  ['nobody can win', [1, 2, 3], [40, 25, 15], false],
  ['everybody wins', [50, 50, 50], [40, 25, 15], false],
])('a better order of teams: %s', (_when, own, enemy, better) => {
  expect(hasBetterOrder(own, enemy)).toBe(better);
});
