import { DAY, HOUR } from '../../core/day';
import type { SettingId } from '../../core/settings';
import { splitList } from '../../core/splitList';

// What client and server know alike of the day on which the land strikes back.

/** When the round begins that follows the one from `start` on. `midnight`: before it; `hours`: "first hour,last hour,seconds between". */
export function nextRound(start: number, midnight: number, hours: string): number {
  const [first, last, pause] = splitList(hours).map(Number);
  const next = start + pause;
  return next > midnight + last * HOUR ? midnight + DAY + first * HOUR : next;
}

const FACTOR = 1127017;
const POWER = 1127018;
const MOST = 1127019;
const SHARE = 1127022;

/** What so many beaten groups bring. */
export function goldFor(kills: number, setting: (id: SettingId) => number): number {
  const gold = Math.ceil(setting(FACTOR) * kills ** setting(POWER));
  return Math.floor(Math.min(gold, setting(MOST)) / setting(SHARE));
}
