/*
 * Replays one series of waits and events on a test server and on a simulated client that learns
 * attributes from pushes alone. After each step both must compute the same stamina, although the
 * client's copy may be hours old.
 */
import { expect, it } from 'vitest';
import { HOUR } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { grownStamina } from '../../src/player/rules';
import { numberSetting, row } from '../core/tables';
import { testPlayer } from '../testing/testPlayer';
import { attributesOf, changeAttributes, SILVER, STAMINA, staminaOf, VIP_LEVEL } from './attributes';

/** Attribute with the time at which the last point of stamina was added. */
const SINCE = 20193;

it('gives a client that was suspended the same stamina as the server, whatever was pushed meanwhile', () => {
  const { player, server, context } = testPlayer();
  const client = { ...attributesOf(player) };
  // Returns a function, so that the change happens only when its step runs, after the clock has
  // moved.
  const change = (amounts: Record<number, number>) => () => {
    const own = context();
    changeAttributes(own, amounts);
    for (const { body } of own.pushesBeforeReply) Object.assign(client, (body as { attrs: object }).attrs);
  };
  // Automatic hunts read the stamina without a push to the client.
  const look = () => staminaOf(player, server.now);
  const steps: [seconds: number, happens: () => void][] = [
    [0, change({ [STAMINA]: -90 })],
    [700, look],
    [0, change({ [STAMINA]: -10 })],
    [HOUR, look],
    [10, change({ [SILVER]: 1 })],
    [36_000, look],
    [500, change({ [VIP_LEVEL]: 1 })],
    [700, change({ [STAMINA]: 50 })],
    [36_000, change({ [STAMINA]: -60 })],
    [299, look],
    [1, look],
  ];
  const stamina = steps.map(([seconds, happens]) => {
    server.now += seconds;
    happens();
    const most = row('VIP', client[VIP_LEVEL])!.mxPt;
    const own = { stamina: client[STAMINA], since: client[SINCE] };
    return [
      grownStamina(own, server.now, most, numberSetting(Setting.SECONDS_PER_STAMINA)).stamina,
      staminaOf(player, server.now),
    ];
  });
  // With 300 seconds per point, 700 seconds turn 10 into 12 and leave 100 seconds over. Growth
  // stops at 100 until the VIP level raises the limit, so 2 more points and the gift of 50 make
  // 152. Above the limit nothing grows: 36,000 seconds later, paying 60 leaves 92, and the next
  // point needs a full 300 seconds.
  expect(stamina).toEqual([10, 12, 2, 14, 14, 100, 100, 152, 92, 92, 93].map((points) => [points, points]));
});
