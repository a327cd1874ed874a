/*
 * Checks the calculations behind the battlefield rankings and the awakening reward bars, using
 * small made-up tables.
 */
import { expect, it } from 'vitest';
import { LegionData } from '../../legion/LegionData';
import { getBarLength } from '../windows/awakePoints';
import { knownPlaces, nextTarget } from './battlefieldPlaces';
import { partOf } from '../../core/testing/partOf';

it('leaves out unknown legions, and moves up the others unless the server has sent ranks', () => {
  LegionData.AllLegionSimpleInfo = partOf({
    5: { strName: 'Wolves', strIconName: 'WLV' },
    7: { strName: 'Redbanner', strIconName: '' },
  });
  // The ids become 5, 6 and 7. Legion 6 has no entry above, so its score is dropped before
  // numbering and legion 7 gets rank 2.
  const scores = [90, 80, 70].map((score, at) => ({ factionId: 5 + at, score }));
  expect(knownPlaces(scores).map(({ rank, name, legion }) => [rank, name, legion])).toEqual([
    [1, '[WLV]Wolves', 5],
    [2, 'Redbanner', 7],
  ]);
  expect(scores).toHaveLength(3);
  // Ranks that are already set survive the filtering, so a gap stays where legion 6 was.
  const received = scores.map((score, at) => ({ ...score, rank: at + 1 }));
  expect(knownPlaces(received).map(({ rank }) => rank)).toEqual([1, 3]);
});

// A goal reached exactly counts as passed: 100 leads to 250. Above all goals, the last one stays.
it.each([
  [50, 100],
  [100, 250],
  [249, 250],
  [999, 450],
])('compares a final score of %i with the goal %i', (score, goal) => {
  expect(nextTarget([{ goal: 100 }, { goal: 250 }, { goal: 450 }], score)).toEqual({ goal });
});

it.each([
  [
    150,
    [
      [1, 1],
      [50, 200],
      [0, 100],
    ],
  ],
  [
    350,
    [
      [1, 1],
      [200, 200],
      [50, 100],
    ],
  ],
])('fills the bars between the awakening rewards for %i points', (count, bars) => {
  // The second bar spans 300 - 100 = 200 points, so a count of 150 fills 50 of it.
  const points = [100, 300, 400].map((param, at) => ({ status: at ? 0 : 2, count, row: { id: at, param } }));
  expect(getBarLength(points)).toEqual(bars);
});
