import { expect, it } from 'vitest';
import { chancesInHundredths, inBestCommonQuality, inLowestQualityAbove } from './forging';
import { sortDropLevels } from './monsterLevels';

const RULE = [
  { itemType: '3', itemID: '500010', itemNum: 3 },
  { itemType: '3', itemID: '500020', itemNum: 2 },
];

it.each([
  [
    'the best quality that is sufficient for all materials',
    { 500013: 3, 500023: 2, 500015: 9, 500021: 9 },
    6,
    undefined,
    ['500013', '500023'],
  ],
  [
    'no quality above that of the piece',
    { 500013: 3, 500023: 2, 500012: 3, 500022: 2 },
    2,
    undefined,
    ['500012', '500022'],
  ],
  ['the lowest quality if none is sufficient', { 500013: 2 }, 6, undefined, ['500011', '500021']],
  [
    'for each material the lowest sufficient quality above a given one',
    { 500013: 3, 500015: 3, 500022: 9 },
    6,
    2,
    ['500013', '500020'],
  ],
])('proposes %s', (_, held, best, beat, chosen) => {
  const ownedCount = (id: number) => (held as Record<number, number>)[id] ?? 0;
  const materials =
    beat === undefined
      ? inBestCommonQuality(RULE, best, ownedCount)
      : inLowestQualityAbove(beat, RULE, best, ownedCount);
  expect(materials.map(({ itemID }) => itemID)).toEqual(chosen);
});

it.each([
  ['one quality', '3:10', [[3, 5]], { 3: 10000 }],
  [
    'two qualities, the lower one rounded up',
    '3:10,4:20',
    [
      [3, 5],
      [4, 5],
    ],
    { 3: 3334, 4: 6666 },
  ],
  [
    'a quality whose share is lost by rounding',
    '1:19999,2:1',
    [
      [1, 1],
      [2, 1],
    ],
    { 1: 10000 },
  ],
  [
    'qualities whose rounded shares would exceed 100 percent',
    '1:3333331,2:6666667,3:2',
    [
      [1, 1],
      [2, 1],
      [3, 1],
    ],
    { 1: 3334, 2: 6666 },
  ],
  ['materials without weight', '', [[1, 1]], {}],
])('computes the chances for %s', (_, weights, materials, chances) => {
  const none = { 1: 0, 2: 0, 3: 0, 4: 0, 5: 0, 6: 0 };
  expect(
    chancesInHundredths(
      weights,
      materials.map(([quality, count]) => ({ quality, count })),
    ),
  ).toEqual({ ...none, ...chances });
});

it('lists the monster levels that the player can attack first', () => {
  expect(sortDropLevels([30, 20, 26, 10], 25)).toEqual([20, 10, 26, 30]);
});
