import { expect, test } from 'vitest';
import { forgeChances, gemPrice, gemUpgrade, resonanceLevel } from './equipRules';

/** Gems 1 to 4 of one kind; making one costs 100 silver times its level. */
const gem = (id: number) =>
  id >= 1 && id <= 4
    ? { nxtId: id < 4 ? id + 1 : -1, cost: id > 1 ? `3:10002:${100 * id},3:${id - 1}:4` : '' }
    : undefined;

test.each([
  ['three more of the same', 2, { 2: 3 }, { 3: 1 }, { 2: 3 }, 300],
  ['lower ones fill up', 2, { 2: 1, 1: 8 }, { 3: 1, 2: 2 }, { 2: 1, 1: 8 }, 700],
  ['over two levels', 3, { 3: 2, 2: 1, 1: 12 }, { 4: 1, 3: 1, 2: 3 }, { 3: 2, 2: 1, 1: 12 }, 1300],
])('a set gem rises: %s', (_name, set, bag, made, used, price) => {
  const upgrade = gemUpgrade(set, (id) => (bag as Record<number, number>)[id] ?? 0, gem)!;
  expect([Object.fromEntries(upgrade.made), Object.fromEntries(upgrade.used), gemPrice(upgrade.made, gem)]).toEqual([
    made,
    used,
    price,
  ]);
});

test.each([
  ['too few', 2, { 2: 1, 1: 7 }],
  ['the highest', 4, { 4: 9 }],
  ['no gem', 0, {}],
])('a set gem stays: %s', (_name, set, bag) => {
  expect(gemUpgrade(set, (id) => (bag as Record<number, number>)[id] ?? 0, gem)).toBeNull();
  // A table that leads back to itself ends the search too.
  expect(
    gemUpgrade(
      1,
      () => 0,
      () => ({ nxtId: 2, cost: '3:10002:1,3:1:4' }),
    ),
  ).toBeNull();
});

test('the qualities of the materials decide about the piece', () => {
  expect(
    forgeChances('3:10,4:20', [
      { quality: 3, count: 5 },
      { quality: 4, count: 5 },
    ]),
  ).toMatchObject({ 1: 0, 3: 1 / 3, 4: 2 / 3 });
  expect(Object.values(forgeChances('', [{ quality: 3, count: 5 }]))).toEqual([0, 0, 0, 0, 0, 0]);
});

test('a suit resonates by all its levels together', () => {
  const rows: Record<number, { lv: number }> = { 2001: { lv: 0 }, 2002: { lv: 5 }, 2003: { lv: 10 } };
  expect([39, 40, 79, 500].map((sum) => resonanceLevel(2, [sum - 8, 8], 8, (id) => rows[id]))).toEqual([0, 1, 1, 2]);
});
