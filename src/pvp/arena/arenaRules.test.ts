/*
 * Checks the gold for climbing and the choice between fight and sweep with fixed bands, so that no
 * game tables are needed.
 */
import { expect, test } from 'vitest';
import { climbReward, isFight, UNRANKED } from './arenaRules';

const bands = [
  { id: 1, type: 1, rankMax: 1, rankMin: 11, reward: 10 },
  { id: 2, type: 1, rankMax: 11, rankMin: 51, reward: 5 },
  { id: 3, type: 1, rankMax: 51, rankMin: 1251, reward: 1 },
  { id: 4, type: 2, rankMax: 1, rankMin: 1251, reward: 2 },
];

// From 60 to 1, ten places pay 10, forty pay 5, and 51 to 59 pay 1 each: 309 gold.
test.each([
  ['within a band', 1, 40, 30, false, 50],
  ['into the next band', 1, 15, 5, false, 10 * 6 + 5 * 4],
  ['over a whole band', 1, 60, 1, false, 10 * 10 + 5 * 40 + 9],
  ['downwards', 1, 5, 30, false, 0],
  ['from the best place', 1, 1, 1, false, 0],
  ['into a higher stage', 2, 1250, 1250, true, 2],
  ['from outside of all bands', 1, UNRANKED, 1, false, 0],
])('gold for climbing %s', (_how, stage, best, target, extra, gold) => {
  expect(climbReward(bands, stage, best, target, extra)).toBe(gold);
});

// Place 1251 is worse than 300 but outside the ranking, so it needs a fight.
test.each([
  [300, 200, true],
  [300, 400, false],
  [1, 2, false],
  [UNRANKED, 1250, true],
  [300, 1251, true],
])('a player at place %i has to fight for place %i: %s', (own, other, fought) => {
  expect(isFight(other, own)).toBe(fought);
});
