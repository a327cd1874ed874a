/*
 * Checks that a match report is read from the given player's side, as attacker 7 or defender 8.
 */
import { expect, test } from 'vitest';
import { officerReport } from './officerReports';

const fight = (won: number) => `1001_20_0_5_0|broken,1002_18_0_4_0,${won},77`;

// One victory in two fights is no majority (1 > 1 is false), so the defender wins.
test.each([
  ['attacked and won both', 7, [1, 1], 1, 1, 'Mei'],
  ['attacked and won one of two', 7, [1, 0], 1, 0, 'Mei'],
  ['defended against one victory of two', 8, [1, 0], 0, 1, 'Batu'],
  ['defended and lost', 8, [1, 1], 0, 0, 'Batu'],
])('a match for an office: %s', (_what, uid, won, isAtk, integral, name) => {
  const report = officerReport(['7,Batu,8,Mei,1700000000000,x', ...won.map(fight), 'too,short'].join(';'), uid);
  expect(report).toMatchObject({ isAtk, integral, name });
  // `broken` lacks a fifth value and `too,short` a fourth, so neither yields an entry.
  expect(report.reports.map(({ atkHeroInfo }) => atkHeroInfo)).toEqual(
    won.map(() => [{ heroId: 1001, lv: 20, star: 5, heroQuality: 0 }]),
  );
});
