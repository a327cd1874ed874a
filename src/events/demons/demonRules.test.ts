/*
 * Checks the demon army's rules as pure functions on small tables, without a server or a user
 * interface. The same reward table feeds the tests of the choice by level and of the progress bar.
 */
import { expect, it } from 'vitest';
import { armyOfDay, Attack, attackState, damageProgress, prizesFor } from './demonRules';

const days = [1, 30, 60].map((lv) => ({ weekday: 2, lv }));
/**
 * The last digit sets both position and damage: 11 and 21 stand first with 100, 13 and 23 third
 * with 300.
 */
const prizes = [11, 12, 13, 21, 22, 23].map((id) => ({ id, lv: id < 20 ? 1 : 40, damage: 100 * (id % 10) }));

it('army and rewards depend on the world level', () => {
  // At level 45 the rows for 1 and 30 both apply, and the higher one wins.
  expect([0, 29, 45, 99].map((level) => armyOfDay(days, 2, level)?.lv)).toEqual([undefined, 1, 30, 60]);
  expect(armyOfDay(days, 3, 99)).toBeUndefined();
  expect([0, 10, 50].map((level) => prizesFor(prizes, level).map(({ id }) => id))).toEqual([
    [],
    [11, 12, 13],
    [21, 22, 23],
  ]);
});

it.each([
  [0, 0],
  [50, 16.665],
  [100, 33.33],
  [150, 49.995],
  [299, 99.6567],
  [300, 100],
])('damage of %i fills the progress bar to %f %%', (best, progress) => {
  // For 150, the first reward gives 33.33 and half the way to the second 16.665. At 300 the result
  // is exactly 100, not the sum 99.99.
  expect(damageProgress(best, prizesFor(prizes, 10))).toBeCloseTo(progress, 3);
});

it('the progress bar skips a slot without a reward', () => {
  // Without id 11 the first position is a hole, so 100 is half the way from 0 to 200.
  expect(damageProgress(100, prizesFor(prizes.slice(1), 10))).toBeCloseTo(16.665, 3);
});

it('the attack button shows whether the army is defeated, the player must wait, or he must buy an attempt', () => {
  const state = (health: number, attempts: number, mayBuy: boolean, mustWait: boolean) =>
    attackState({ health, attempts, mayBuy, mustWait });
  expect([state(0, 3, true, false), state(1, 1, false, false), state(1, 1, false, true)]).toEqual([
    Attack.BEATEN,
    Attack.READY,
    Attack.RESTS,
  ]);
  expect([state(1, 0, true, false), state(1, 0, true, true), state(1, 0, false, false)]).toEqual([
    Attack.BUYS,
    Attack.BUYS_AND_RESTS,
    Attack.NONE_LEFT,
  ]);
});
