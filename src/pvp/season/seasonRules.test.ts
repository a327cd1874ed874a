/*
 * Checks how `progressOf` splits a target into key parts and goal, and which period
 * `progressPeriod` picks.
 */
import { expect, it } from 'vitest';
import { progressPeriod, progressOf } from './seasonRules';

it.each([
  [10102, 'a,b,7,c', { '10102_a_b_c': 3 }, [3, 7]],
  [10105, 'a,7', { '10105_a': 2 }, [2, 7]],
  [10107, 'a,7200', { '10107_a': 5400 }, [1, 2]],
  [20001, '3,a', { '20001_a': 1 }, [1, 3]],
  [10104, '2,5', { '10104_1_5': 1, '10104_3_5': 4, '10104_4_5': 9 }, [4, 2]],
])('mission type %i reads its goal from "%s"', (type, target, values, [cur, tar]) => {
  const valueOf = (key: string) => (values as Record<string, number>)[key] ?? 0;
  // With 3 teams, the 9 stored for team 4 is never read, so the best result is 4.
  expect(progressOf(type, target, valueOf, 3)).toEqual([{ type, cur, tar }]);
});

it('progress is kept for a time span, for a season or for ever', () => {
  // Only the first comma is replaced. Without a time span the first digit of `reset` decides, so
  // "12" gives "forever".
  expect([progressPeriod('1,2,3', '11'), progressPeriod('', '12'), progressPeriod('', 22)]).toEqual([
    'time_1_2,3',
    'forever',
    'season',
  ]);
});
