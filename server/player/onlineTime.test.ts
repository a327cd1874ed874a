import { expect, it } from 'vitest';
import { HOUR } from '../../src/core/day';
import { nextDay } from '../core/daily';
import { tellAtLogin, tellGone } from '../core/handlers';
import { lord } from '../testing/lord';
import { onlineToday } from './onlineTime';

it('counts for each day what belongs to it, though nobody has looked when it turned', () => {
  const { server, context, player } = lord();
  server.now = nextDay(server.now) - 3 * HOUR;
  tellAtLogin(context());
  server.now += 5 * HOUR;
  tellGone(context());
  expect(onlineToday({ player, now: server.now })).toEqual({ before: 2 * HOUR, since: server.now });
});

it('never counts less than nothing, though the clock is set back', () => {
  const { server, context, player } = lord();
  tellAtLogin(context());
  server.now -= 2 * HOUR;
  const since = server.now;
  expect(onlineToday(context())).toEqual({ before: 0, since });
  server.now += HOUR;
  tellGone(context());
  expect(onlineToday({ player, now: server.now })).toEqual({ before: HOUR, since: server.now });
});
