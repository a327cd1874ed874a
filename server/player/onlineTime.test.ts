/*
 * Moves the server's clock during a session and checks which seconds count for the present day.
 */
import { expect, it } from 'vitest';
import { HOUR } from '../../src/core/day';
import { nextDay } from '../core/daily';
import { sendAtLogin, runOfflineHandlers } from '../core/handlers';
import { testPlayer } from '../testing/testPlayer';
import { onlineToday } from './onlineTime';

it('counts online time for the day to which it belongs, even without a request when the day began', () => {
  const { server, context, player } = testPlayer();
  server.now = nextDay(server.now) - 3 * HOUR;
  sendAtLogin(context());
  // It is now 2 hours into the new day, so the 3 hours before its start are left out.
  server.now += 5 * HOUR;
  runOfflineHandlers(context());
  expect(onlineToday({ player, now: server.now })).toEqual({ before: 2 * HOUR, since: server.now });
});

it('never counts a negative time after the clock was set back', () => {
  const { server, context, player } = testPlayer();
  sendAtLogin(context());
  server.now -= 2 * HOUR;
  const since = server.now;
  // This call also moves the stored start of the session back to the present time. Without it, the
  // hour that follows would count as 0.
  expect(onlineToday(context())).toEqual({ before: 0, since });
  server.now += HOUR;
  runOfflineHandlers(context());
  expect(onlineToday({ player, now: server.now })).toEqual({ before: HOUR, since: server.now });
});
