import { expect, it } from 'vitest';
import { DAY, HOUR } from '../core/day';
import { nextArrival } from './npcAttackRules';

const at = (hour: number) => 100 * DAY + hour * HOUR;

it.each([
  ['two hours ahead, before anybody sets out', 12, [], undefined, 14],
  ['when news of armies may still be under way', 13 + 1 / 3600, [], undefined, 14],
  ['when nobody has set out', 13.5, [], undefined, 17],
  ['the army in sight', 13.5, [at(14)], undefined, 14],
  ['while one fights, the army behind it', 13.5, [at(11), at(14)], undefined, 14],
  ['after the last one of a day', 18, [], undefined, 24 + 11],
  ['a round of the counterattack', 14.5, [], at(16), 16],
  ['when that round was called off', 15.5, [], at(16), 17],
  ['when its last round is over', 15.5, [], 0, 17],
])('counts down to the next army that really comes: %s', (_when, hour, inSight, round, next) => {
  expect((nextArrival(at(hour), at(0), inSight, round) - at(0)) / HOUR).toBe(next);
});
