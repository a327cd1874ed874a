/*
 * Checks `nextArrival` on an arbitrary day and compares hours after its midnight, so 24 + 11 means
 * 11 o'clock on the next day.
 */
import { expect, it } from 'vitest';
import { DAY, HOUR } from '../core/day';
import { nextArrival } from './npcAttackRules';

const at = (hour: number) => 100 * DAY + hour * HOUR;

// At 13.5 with no visible army, arrivals up to 13.5 + 1 hour - 1 minute count as called off, which
// skips 14 and gives 17.
it.each([
  ['two hours ahead, before any army sets out', 12, [], undefined, 14],
  ['when the message about an army may still be on its way', 13 + 1 / 3600, [], undefined, 14],
  ['when no army has set out', 13.5, [], undefined, 17],
  ['an army that is visible', 13.5, [at(14)], undefined, 14],
  ['the next army while another one fights', 13.5, [at(11), at(14)], undefined, 14],
  ['after the last attack of a day', 18, [], undefined, 24 + 11],
  ['a round of the counterattack', 14.5, [], at(16), 16],
  ['when that round was called off', 15.5, [], at(16), 17],
  ['when the last round is over', 15.5, [], 0, 17],
])('finds the arrival of the next NPC army: %s', (_when, hour, inSight, round, next) => {
  expect((nextArrival(at(hour), at(0), inSight, round) - at(0)) / HOUR).toBe(next);
});
