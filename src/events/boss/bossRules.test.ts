/*
 * Checks how boss health is divided into bars and how a pack of buffs is priced.
 */
import { expect, test } from 'vitest';
import { packPrice, topBar } from './bossRules';

test('at full health all bars are full, whatever their number', () => {
  for (let bars = 1; bars <= 100; bars++) {
    const { hpNum, latticeHp, latticeHpMin } = topBar(100, bars);
    expect(hpNum, `${bars} bars`).toBe(bars - 1);
    expect(latticeHpMin, `${bars} bars`).toBeCloseTo(latticeHp, 6);
  }
});

// At 40 percent exactly two bars remain: the top one counts as full, so one is below it.
test.each([
  [50, 2, 10],
  [40, 1, 20],
  [15, 0, 15],
  [0, -1, 0],
])(
  'at %i percent health, %i of five bars are full below the top one, which has %i percent',
  (percent, hpNum, latticeHpMin) => {
    expect(topBar(percent, 5)).toEqual({ hpNum, latticeHp: 20, latticeHpMin });
  },
);

// The last price repeats: 10 + 20 + 30 + 30 + 30 = 120, less a fifth is 96. After 48, two remain:
// 60.
test.each([
  [0, 50, { price: 96, full: 120, isCheaper: true }],
  [1, 3, { price: 50, full: 50, isCheaper: false }],
  [48, 50, { price: 60, full: 60, isCheaper: false }],
])('price of the next five buffs after %i of %i were bought', (bought, most, pack) => {
  expect(packPrice([10, 20, 30], bought, most)).toEqual(pack);
});
