import { DAY, HOUR } from '../../core/day';
import type { SettingId } from '../../core/settings';
import { splitList } from '../../core/splitList';

// Rules of the counterattack (event in which computer players attack the cities), shared by client and server.

/**
 * Start of the round of attacks that follows the one at `start`. `midnight` is the beginning of that day. `hours` is
 * "first hour,last hour,seconds between two rounds". After the last hour, the next round begins on the next day.
 */
export function nextRound(start: number, midnight: number, hours: string): number {
  const [firstHour, lastHour, secondsBetweenRounds] = splitList(hours).map(Number);
  const next = start + secondsBetweenRounds;
  return next > midnight + lastHour * HOUR ? midnight + DAY + firstHour * HOUR : next;
}

const GOLD_FACTOR_SETTING = 1127017;
const GOLD_POWER_SETTING = 1127018;
const GOLD_LIMIT_SETTING = 1127019;
const GOLD_DIVISOR_SETTING = 1127022;

/** Gold for this number of defeated enemy groups, up to a limit. */
export function goldFor(kills: number, setting: (id: SettingId) => number): number {
  const gold = Math.ceil(setting(GOLD_FACTOR_SETTING) * kills ** setting(GOLD_POWER_SETTING));
  return Math.floor(Math.min(gold, setting(GOLD_LIMIT_SETTING)) / setting(GOLD_DIVISOR_SETTING));
}
