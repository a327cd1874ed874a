import { DAY } from '../../src/core/day';
import type { Context } from '../core/Context';
import { dailyCountsOf, nextDay } from '../core/daily';
import { onPlayerOnline, onPlayerOffline } from '../core/handlers';
import type { Player } from '../core/Player';

// How long players are in the game each day.

const ONLINE = 'secondsOnline';
const cameAt = new WeakMap<Player, number>();

interface OnlineToday {
  /** Seconds that are over. */
  before: number;
  /** Since when the present ones count. */
  since: number;
}

export function onlineToday({ player, now }: Pick<Context, 'player' | 'now'>): OnlineToday {
  // Who was there when the day turned counts from then on, and the clock may have been set back since he came.
  const came = cameAt.get(player) ?? now;
  const since = Math.min(now, Math.max(came, nextDay(now) - DAY));
  if (since !== came) cameAt.set(player, since);
  return { before: dailyCountsOf(player, now)[ONLINE] ?? 0, since };
}

onPlayerOnline(({ player, now }) => void cameAt.set(player, now));

onPlayerOffline((context) => {
  const { before, since } = onlineToday(context);
  dailyCountsOf(context.player, context.now)[ONLINE] = before + context.now - since;
  cameAt.delete(context.player);
});
