import { dayNumber, HOUR, midnight, weekdayOf } from '../../core/day';
import { nextPrice } from '../../core/nextPrice';
import { ceilSafe } from '../../core/num';
import { splitList, splitPlaces } from '../../core/splitList';

/** Rules of the peak duels, shared with the game server. */

const MONDAY = 1;
const SUNDAY = 7;

/** Duels are closed from Sunday 21:00 to Monday 07:00. */
export function isDuelOpen(now: number): boolean {
  const weekday = weekdayOf(dayNumber(now));
  const hour = (now - midnight(now)) / HOUR;
  return !(weekday === SUNDAY && hour > 21) && !(weekday === MONDAY && hour < 7);
}

/** Number of heroes who can fight at a time. */
export const CARDS = 4;

/**
 * Ids of the last level won (0 for none) and of the next one. They are equal if all levels are won, or if the player's
 * level is too low for the next one. `won` is the number of levels won.
 */
export function levelsOf(
  ladder: { InstStr: unknown; fblv: unknown },
  won: number,
  playerLevel: number,
): { had: number; next: number } {
  const levels = splitList(ladder.InstStr).map(Number);
  const neededLevels = splitPlaces(ladder.fblv).map(Number);
  const lastWon = won > 0 ? levels[won - 1] : 0;
  const areAllWon = won >= levels.length;
  if (areAllWon) return { had: lastWon, next: levels[levels.length - 1] };
  // The first level is always unlocked.
  const isNextLocked = won > 0 && neededLevels[won] > playerLevel;
  return { had: lastWon, next: isNextLocked ? lastWon : levels[won] };
}

/** Prices in gold: `refreshCost` for another selection of heroes, `rateCost` for another rate of the daily reward. */
export const refreshCost = (used: number): number => nextPrice([0, 20, 50, 50, 100], used);
export const rateCost = (used: number): number => nextPrice([0, 10, 20, 30, 50], used);

/** Multiplies every amount in a reward text by the rate, rounded up. */
export function ratedReward(reward: string, rate: number): string {
  return splitList(reward)
    .map((piece) => {
      const [type, id, count] = piece.split(':');
      return `${type}:${id}:${ceilSafe(Number(count) * rate)}`;
    })
    .join(',');
}
