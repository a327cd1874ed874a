/*
 * Checks pure rules of the mini-games with fixed numbers, without panels or a server. Times and
 * random values are passed in, so the results are exact.
 */
import { expect, it } from 'vitest';
import { getScore, sweep, Tremor } from './archery/archeryRules';
import { Phase, phaseOf, getUploadPos, quadrantOf } from './quiz/quizRules';
import { scoreBar } from './scoreBar';

it('scores an arrow by its ring, and keeps target and aim within their limits', () => {
  const rings = [10, 20, 30, 40, 50, 60, 70, 80, 90, 100];
  // A ring includes its outer edge: distance 10 still scores 10, but 10.01 scores 9. Beyond the
  // last ring, 101 scores 0.
  expect([10, 10.01, 100, 101].map((distance) => getScore(distance, 100, rings))).toEqual([10, 9, 1, 0]);
  // The target needs 4 to go from the centre to one limit and back, so it moves 75 per unit of
  // time and is at the other limit at 6.
  expect([0, 1, 2, 4, 6].map((time) => sweep(time, 4, [-150, 150]))).toEqual([0, 75, 150, 0, -150]);
  // A duration of 0 must leave the target at the centre, not divide by zero.
  expect(sweep(3, 0, [-150, 150])).toBe(0);
  const tremor = new Tremor(60, 3, () => 1);
  for (let tick = 0; tick < 10; tick++) tremor.tick();
  expect(tremor.offset).toEqual({ x: 30, y: 30 });
  // Each tick adds 3 per axis. x stops at 36 because 39 fails the test, while y goes on from 30 to
  // 60.
  for (let tick = 0; tick < 10; tick++) tremor.tick(({ x }) => x <= 36);
  expect(tremor.offset).toEqual({ x: 36, y: 60 });
});

it('calculates the phases of a quiz, the quadrants, and positions in the format of the server', () => {
  const times = { start: 100, answering: 15, closing: 2, pause: 5, questions: 10 };
  const at = (now: number, qdt: number[], index = 3) => phaseOf({ qdt, id: 7, index }, now, times);
  expect(phaseOf(null, 90, times)).toEqual({ phase: Phase.WAITING, until: 100 });
  // Question 3 starts at 200. Answering ends at 200 + 15 - 2 = 213, closing at 215, and the
  // solution is shown until 215 + 5 = 220.
  expect(at(205, [200])).toEqual({ phase: Phase.ANSWERING, until: 213 });
  expect(at(214, [200])).toEqual({ phase: Phase.CLOSING, until: 215 });
  expect(at(216, [200, 215])).toEqual({ phase: Phase.SHOWN, until: 220 });
  // After 220, only the last of the 10 questions ends the quiz.
  expect([at(221, [200, 215]).phase, at(221, [200, 215], 10).phase]).toEqual([Phase.SHOWN, Phase.ENDED]);
  // The exact middle, 50, counts as left and as top.
  const corners: [number, number][] = [[50, 20], [51, 50], [50, 51], [51, 51]]; // prettier-ignore
  expect(corners.map(([x, y]) => quadrantOf(x, y, 100, 100))).toEqual([0, 1, 2, 3]);
  // (37.66 - 50) / 100 is -0.1234 and becomes -0.124: the third decimal is rounded down, not to
  // the nearest.
  expect(getUploadPos(37.66, 50, 100, 100)).toBe('-0.124,0');
});

it('fills a progress bar with boxes at equal distances', () => {
  // 150 lies halfway between the first box at a third of the bar and the second at two thirds,
  // hence 50.
  expect([0, 150, 300].map((score) => scoreBar(score, [100, 200, 300]))).toEqual([0, 50, 100]);
});
