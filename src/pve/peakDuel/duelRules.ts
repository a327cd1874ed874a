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
 * Ids of the last duel won (0 for none) and of the next one. They are equal if all duels are won, or if the player's
 * level is too low for the next one. `wonCount` is the number of duels won.
 */
export function levelsOf(
  ladder: { InstStr: unknown; fblv: unknown },
  wonCount: number,
  playerLevel: number,
): { had: number; next: number } {
  const duels = splitList(ladder.InstStr).map(Number);
  const neededPlayerLevels = splitPlaces(ladder.fblv).map(Number);
  const lastWon = wonCount > 0 ? duels[wonCount - 1] : 0;
  const areAllWon = wonCount >= duels.length;
  if (areAllWon) return { had: lastWon, next: duels[duels.length - 1] };
  // The first duel is always unlocked.
  const isNextLocked = wonCount > 0 && neededPlayerLevels[wonCount] > playerLevel;
  return { had: lastWon, next: isNextLocked ? lastWon : duels[wonCount] };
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
