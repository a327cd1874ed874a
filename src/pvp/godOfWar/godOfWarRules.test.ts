/*
 * Checks the limits of grades, the missions measured against them, and that teams survive a round
 * trip through text.
 */
import { expect, test } from 'vitest';
import { gradeOf, isReached, readTeams, teamsText } from './godOfWarRules';

const grades = [
  { id: 1, rankmin: 1, rankmax: 999 },
  { id: 2, rankmin: 1000, rankmax: 1199 },
  { id: 3, rankmin: 1200, rankmax: -1 },
];

test.each([
  [0, 1],
  [999, 1],
  [1000, 2],
  [1199, 2],
  [1200, 3],
  [9000, 3],
])('a score of %i gives grade %i', (score, id) => {
  expect(gradeOf(grades, score).id).toBe(id);
});

test.each([
  ['matches fought', 1, 5, true],
  ['matches won', 3, 5, false],
  ['a grade that was reached once', 2, 2, true],
  ['a grade too high', 2, 3, false],
])('a mission for %s', (_what, type, target, reached) => {
  // 1150 lies in grade 2 (1000 to 1199), so target 2 is reached while target 3 would need 1200.
  const progress = { fought: 5, won: 3, highScore: 1150 };
  expect(isReached({ id: 1, type, target }, grades, progress)).toBe(reached);
});

test('teams are the same after writing and reading them', () => {
  const text = '11,12,13,-1,14,15:-1,-1,-1,-1,-1,-1:21,22,23,24,25,-1';
  expect(teamsText(readTeams(text))).toBe(text);
  // Empty text needs its own case: splitting it would give [[0]], one team with uid 0.
  expect(readTeams('')).toEqual([]);
});
