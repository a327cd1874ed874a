import { DAY } from '../../src/core/day';
import type { Context } from '../core/Context';
import { daily, gameDay, nextDay } from '../core/daily';
import { onCome, onGone } from '../core/handlers';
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
  const came = cameAt.get(player) ?? now;
  // Who was there when the day turned counts from then on.
  if (gameDay(came) !== gameDay(now)) cameAt.set(player, nextDay(now) - DAY);
  return { before: daily(player, now)[ONLINE] ?? 0, since: cameAt.get(player) ?? now };
}

onCome(({ player, now }) => void cameAt.set(player, now));

onGone((context) => {
  const { before, since } = onlineToday(context);
  daily(context.player, context.now)[ONLINE] = before + context.now - since;
  cameAt.delete(context.player);
});
