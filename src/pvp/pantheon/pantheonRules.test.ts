/*
 * Checks the pantheon's calendar against fixed times: which temple has its turn and whether it has
 * closed, how long a player waits for a temple, and when the next season starts.
 */
import { expect, test } from 'vitest';
import { DAY, HOUR } from '../../core/day';
import { closesAt, opensIn, seasonAt, templeOfDay } from './pantheonRules';

const MONDAY = 5 * HOUR;
/**
 * Days count from 1, so `at(2, 2)` is 26 hours after `at(1, 0)`.
 */
const at = (day: number, hour: number) => (day - 1) * DAY + hour * HOUR;

test.each([
  ['the first morning', 1, 5, 1, false],
  ['the first evening', 1, 21.9, 1, false],
  ['the first closing', 1, 22, 1, true],
  ['the night after it', 2, 2, 1, true],
  ['the second morning', 2, 5, 2, false],
  ['the sixth evening', 6, 23, 6, false],
  ['the last afternoon', 7, 21, 6, false],
  ['the last closing', 7, 22, 6, true],
  ['the night before the next season', 8, 4, 6, true],
])('open temple on %s', (_when, day, hour, temple, closed) => {
  const now = at(day, hour);
  expect([templeOfDay(MONDAY, now), now >= closesAt(MONDAY, temple, 22)]).toEqual([temple, closed]);
});

test('a temple opens in the morning of its day, in this season or the next', () => {
  expect(opensIn(MONDAY, 3, at(1, 5))).toBe(2 * DAY);
  // Temple 3 opened at 5:00 on day 3. From 23:00 that day, its next opening is a week less 18
  // hours away.
  expect(opensIn(MONDAY, 3, at(3, 23))).toBe(7 * DAY - 18 * HOUR);
});

test('a new season begins every Monday morning, even if the server sent the start weeks ago', () => {
  expect([at(7, 23), at(8, 4), at(8, 5), at(17, 12)].map((now) => seasonAt(MONDAY, now))).toEqual([
    MONDAY,
    MONDAY,
    MONDAY + 7 * DAY,
    MONDAY + 14 * DAY,
  ]);
});
