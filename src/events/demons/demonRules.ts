// Rules of the demon army, shared by client and server, and the states of the attack button.

interface Leveled {
  /** Lowest world level to which the row applies. */
  lv: number;
}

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
  for (const row of rows)
    if (row.lv <= worldLevel) prizes[(row.id % 10) - 1] = higherLevel(prizes[(row.id % 10) - 1], row);
  return prizes;
}

const PERCENT_PER_REWARD = 33.33;

/** How far the player's highest damage fills the bar with the three rewards, in percent. */
export function damageProgress(best: number, prizes: readonly ({ damage: number } | undefined)[]): number {
  if (best >= (prizes.at(-1)?.damage ?? Infinity)) return 100;
  let progress = 0;
  let before = 0;
  for (const prize of prizes) {
    // At a low world level, one of the positions on the bar may have no reward.
    if (!prize) continue;
    const { damage } = prize;
    if (best < damage) return progress + (Math.max(0, best - before) / (damage - before)) * PERCENT_PER_REWARD;
    progress += PERCENT_PER_REWARD;
    before = damage;
  }
  return progress;
}

export enum Attack {
  READY,
  RESTS,
  BUYS,
  BUYS_AND_RESTS,
  BEATEN,
  NONE_LEFT,
}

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
