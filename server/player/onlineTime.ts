import { DAY } from '../../src/core/day';
import type { Context } from '../core/Context';
import { dailyCountsOf, nextDay } from '../core/daily';
import { onPlayerOnline, onPlayerOffline } from '../core/handlers';
import type { Player } from '../core/Player';

// Counts how long each player is online per day.

const ONLINE = 'secondsOnline';
const onlineSince = new WeakMap<Player, number>();

interface OnlineToday {
  /** Seconds of today's earlier sessions. */
  before: number;
  /** Server seconds from which the current session counts. */
  since: number;
}

export function onlineToday({ player, now }: Pick<Context, 'player' | 'now'>): OnlineToday {
  // A session that began yesterday counts from the start of today. `Math.min` is for a clock that was set back during
  // the session.
  const start = onlineSince.get(player) ?? now;
  const since = Math.min(now, Math.max(start, nextDay(now) - DAY));
  if (since !== start) onlineSince.set(player, since);
  return { before: dailyCountsOf(player, now)[ONLINE] ?? 0, since };
}

onPlayerOnline(({ player, now }) => void onlineSince.set(player, now));

onPlayerOffline((context) => {
  const { before, since } = onlineToday(context);
  dailyCountsOf(context.player, context.now)[ONLINE] = before + context.now - since;
  onlineSince.delete(context.player);
});
