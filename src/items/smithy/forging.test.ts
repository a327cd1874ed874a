/*
 * Checks which material qualities are proposed for forging, how chances are rounded, and how
 * monster levels are ordered. The proposals get their stock through a lookup function, so no
 * player data is needed.
 */
import { expect, it } from 'vitest';
import { ItemId } from '../../core/testing/ids';
import { chancesInHundredths, inBestCommonQuality, inLowestQualityAbove } from './forging';
import { sortDropLevels } from './monsterLevels';

const { STEEL_INGOT_2, STEEL_INGOT_3, STEEL_INGOT_5, TANNED_HIDE_1, TANNED_HIDE_2, TANNED_HIDE_3 } = ItemId;
const RULE = [
  { itemType: '3', itemID: '500010', itemNum: 3 },
  { itemType: '3', itemID: '500020', itemNum: 2 },
];

// In the first case quality 5 lacks hides and quality 1 lacks ingots, so 3 is the best common one.
// In the last, hides exist only in quality 2, which is not above 2, so their id stays 500020.
it.each([
  [
    'the best quality that is sufficient for all materials',
    { [STEEL_INGOT_3]: 3, [TANNED_HIDE_3]: 2, [STEEL_INGOT_5]: 9, [TANNED_HIDE_1]: 9 },
    6,
    undefined,
    ['500013', '500023'],
  ],
  [
    'no quality above that of the piece',
    { [STEEL_INGOT_3]: 3, [TANNED_HIDE_3]: 2, [STEEL_INGOT_2]: 3, [TANNED_HIDE_2]: 2 },
    2,
    undefined,
    ['500012', '500022'],
  ],
  ['the lowest quality if none is sufficient', { [STEEL_INGOT_3]: 2 }, 6, undefined, ['500011', '500021']],
  [
    'for each material the lowest sufficient quality above a given one',
    { [STEEL_INGOT_3]: 3, [STEEL_INGOT_5]: 3, [TANNED_HIDE_2]: 9 },
    6,
    2,
    ['500013', '500020'],
  ],
])('proposes %s', (_, held, best, beat, chosen) => {
  const ownedCount = (id: number) => (held as Record<number, number>)[id] ?? 0;
  // A case with `beat` tests the choice for each material, the others the common quality.
  const materials =
    beat === undefined
      ? inBestCommonQuality(RULE, best, ownedCount)
      : inLowestQualityAbove(beat, RULE, best, ownedCount);
  expect(materials.map(({ itemID }) => itemID)).toEqual(chosen);
});

// In the fourth case the exact shares are 3333.331, 6666.667 and 0.002: the first becomes 3334,
// the second is capped at the remaining 6666, and nothing is left for the third.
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
  // The result has an entry for each quality, so the cases name only those above 0.
  const none = { 1: 0, 2: 0, 3: 0, 4: 0, 5: 0, 6: 0 };
  expect(
    chancesInHundredths(
      weights,
      materials.map(([quality, count]) => ({ quality, count })),
    ),
  ).toEqual({ ...none, ...chances });
});

it('lists the monster levels that the player can attack first', () => {
  // 20 and 10 are below 25 and come highest first; 26 and 30 follow, lowest first.
  expect(sortDropLevels([30, 20, 26, 10], 25)).toEqual([20, 10, 26, 30]);
});
