/*
 * Checks how a tree's percentage turns into stars, and how condition strings are split into
 * buildings and technologies.
 */
import { expect, it } from 'vitest';
import { techNeeds, treePercent, treeStars } from './techRules';

it.each([
  [0, 0, 0],
  [1, 1, 1],
  [29, 29, 1],
  [57, 57, 2],
  [60, 60, 3],
  [100, 100, 5],
])('%i of 100 levels are %i per cent and %i stars', (levels, percent, stars) => {
  expect([treePercent(levels, 100), treeStars(percent)]).toEqual([percent, stars]);
});

it('reads the conditions for a level', () => {
  // `1:2:3` has no fourth part, so its count falls back to 1.
  expect(techNeeds('1:2:3,1:14:5:2', '10101:2')).toEqual({
    buildings: [
      { id: 2, level: 3, count: 1 },
      { id: 14, level: 5, count: 2 },
    ],
    techs: [{ id: 10101, level: 2 }],
  });
});
