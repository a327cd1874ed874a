/*
 * Checks the rules for gem upgrades, forging chances and resonance against small tables written
 * here, which the rules receive as lookup functions or texts.
 */
import { expect, test } from 'vitest';
import { ItemId } from '../core/testing/ids';
import { forgeChances, resonanceLevel } from './equipRules';
import { gemPrice, gemUpgrade } from './gemRules';

/** Gems 1 to 4 of one kind. Making a gem costs 100 silver for each of its levels. */
const gem = (id: number) =>
  id >= 1 && id <= 4
    ? { nxtId: id < 4 ? id + 1 : -1, cost: id > 1 ? `3:${ItemId.SILVER}:${100 * id},3:${id - 1}:4` : '' }
    : undefined;

// Columns: gem in the socket, bag, gems made, gems used, silver. In the second row, one of three
// needed gems 2 is in the bag; the other two take 2 × 4 = 8 gems 1. The price is 300 for gem 3
// plus 2 × 200.
test.each([
  ['with three more of the same', 2, { 2: 3 }, { 3: 1 }, { 2: 3 }, 300],
  ['with lower gems in place of missing ones', 2, { 2: 1, 1: 8 }, { 3: 1, 2: 2 }, { 2: 1, 1: 8 }, 700],
  ['with gems from two levels below', 3, { 3: 2, 2: 1, 1: 12 }, { 4: 1, 3: 1, 2: 3 }, { 3: 2, 2: 1, 1: 12 }, 1300],
])('upgrades a gem in its socket: %s', (_name, set, bag, made, used, price) => {
  const upgrade = gemUpgrade(set, (id) => (bag as Record<number, number>)[id] ?? 0, gem)!;
  expect([Object.fromEntries(upgrade.made), Object.fromEntries(upgrade.used), gemPrice(upgrade.made, gem)]).toEqual([
    made,
    used,
    price,
  ]);
});

// Two missing gems 2 would need eight gems 1, so seven are one short.
test.each([
  ['too few gems', 2, { 2: 1, 1: 7 }],
  ['the highest level', 4, { 4: 9 }],
  ['no gem', 0, {}],
])('does not upgrade a gem in its socket: %s', (_name, set, bag) => {
  expect(gemUpgrade(set, (id) => (bag as Record<number, number>)[id] ?? 0, gem)).toBeNull();
  // A table with a circular reference ends the search, too.
  expect(
    gemUpgrade(
      1,
      () => 0,
      () => ({ nxtId: 2, cost: `3:${ItemId.SILVER}:1,3:1:4` }),
    ),
  ).toBeNull();
});

test('the qualities of the materials determine the chances for the piece', () => {
  // Weight times count gives 50 and 100, which are 1/3 and 2/3 of 150.
  expect(
    forgeChances('3:10,4:20', [
      { quality: 3, count: 5 },
      { quality: 4, count: 5 },
    ]),
  ).toMatchObject({ 1: 0, 3: 1 / 3, 4: 2 / 3 });
  // Without weights the total is 0, and the chances must be 0 rather than NaN.
  expect(Object.values(forgeChances('', [{ quality: 3, count: 5 }]))).toEqual([0, 0, 0, 0, 0, 0]);
});

test('the resonance of a suit depends on the sum of its levels', () => {
  const rows: Record<number, { lv: number }> = { 2001: { lv: 0 }, 2002: { lv: 5 }, 2003: { lv: 10 } };
  // With factor 8, level 1 needs 8 × 5 = 40 and level 2 needs 80. A sum of 500 stops at 2 because
  // there is no row 2004.
  expect([39, 40, 79, 500].map((sum) => resonanceLevel(2, [sum - 8, 8], 8, (id) => rows[id]))).toEqual([0, 1, 1, 2]);
});
