// Rules of the demon army, shared by client and server, and the states of the attack button.

interface Leveled {
  /** Lowest world level to which the row applies. */
  lv: number;
}

/** Callback for `reduce` that keeps the row with the highest level. */
const higherLevel = <T extends Leveled>(found: T | undefined, row: T) => (!found || row.lv > found.lv ? row : found);

/** Army for a day of the week, from 1 (Monday) to 7; undefined below the lowest world level. */
export function armyOfDay<T extends Leveled & { weekday: number }>(
  rows: readonly T[],
  weekday: number,
  worldLevel: number,
): T | undefined {
  return rows
    .filter((row) => row.weekday === weekday && row.lv <= worldLevel)
    .reduce<T | undefined>(higherLevel, undefined);
}

/**
 * Rewards for damage to the demon army, by their position on the progress bar. The last digit of a reward's id is its
 * position, from 1.
 */
export function prizesFor<T extends Leveled & { id: number }>(rows: readonly T[], worldLevel: number): T[] {
  const prizes: T[] = [];
  for (const row of rows) {
    const position = (row.id % 10) - 1;
    if (row.lv <= worldLevel) prizes[position] = higherLevel(prizes[position], row);
  }
  return prizes;
}

const PERCENT_PER_REWARD = 33.33;

/**
 * How far the player's highest damage fills the bar with the three rewards, in percent. Each reward that he has reached
 * fills a third of the bar.
 */
export function damageProgress(highestDamage: number, prizes: readonly ({ damage: number } | undefined)[]): number {
  const damageForAll = prizes.at(-1)?.damage ?? Infinity;
  if (highestDamage >= damageForAll) return 100;
  let progress = 0;
  let previousDamage = 0;
  for (const prize of prizes) {
    // At a low world level, one of the positions on the bar may have no reward.
    if (!prize) continue;
    const { damage } = prize;
    const isReached = highestDamage >= damage;
    if (!isReached) {
      // Part of the way from the previous reward to this one.
      const partToPrize = Math.max(0, highestDamage - previousDamage) / (damage - previousDamage);
      return progress + partToPrize * PERCENT_PER_REWARD;
    }
    progress += PERCENT_PER_REWARD;
    previousDamage = damage;
  }
  return progress;
}

/** What the attack button offers, which is also the page of the controller "c_atk". */
export enum Attack {
  READY,
  /** The player has attempts left, but his heroes need a rest after the last battle. */
  RESTS,
  BUYS,
  BUYS_AND_RESTS,
  BEATEN,
  NONE_LEFT,
}

/**
 * What the attack button offers now. `health`: what the army has left. `mayBuy`: whether the player can buy attempts,
 * perhaps with a higher VIP level.
 */
export function attackState({
  health,
  attempts,
  mayBuy,
  mustWait,
}: {
  health: number;
  attempts: number;
  mayBuy: boolean;
  mustWait: boolean;
}): Attack {
  if (health <= 0) return Attack.BEATEN;
  if (attempts > 0) return mustWait ? Attack.RESTS : Attack.READY;
  if (!mayBuy) return Attack.NONE_LEFT;
  return mustWait ? Attack.BUYS_AND_RESTS : Attack.BUYS;
}
