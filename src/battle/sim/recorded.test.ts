/*
 * Turns each battle in the recorded JSON into its own test, all sharing the tables stored with
 * them.
 */
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { firstDifference, type Recording } from '../testing/recording';

const { tables, battles } = JSON.parse(
  readFileSync(new URL('../testing/recorded.json', import.meta.url), 'utf8'),
) as Recording;

it.each(battles)('repeats the recorded battle $name exactly', (battle) => {
  // Any value other than `undefined` is a difference and fails this battle alone.
  expect(firstDifference(battle, tables)).toBeUndefined();
});
