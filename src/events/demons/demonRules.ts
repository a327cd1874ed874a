// What client and server know alike of the demon army, and what its window shows of an attack.

interface Leveled {
  /** The world level from which it holds. */
  lv: number;
}

const better = <T extends Leveled>(found: T | undefined, row: T) => (!found || row.lv > found.lv ? row : found);

/** The army of that day of the week (1 Monday to 7); nothing below the lowest world level. */
export function armyOfDay<T extends Leveled & { weekday: number }>(
  rows: readonly T[],
  weekday: number,
  worldLevel: number,
): T | undefined {
  return rows.filter((row) => row.weekday === weekday && row.lv <= worldLevel).reduce<T | undefined>(better, undefined);
}

/** The rewards for damage, by slot: the last digit of their ids from 1 on. */
export function prizesFor<T extends Leveled & { id: number }>(rows: readonly T[], worldLevel: number): T[] {
  const prizes: T[] = [];
  for (const row of rows) if (row.lv <= worldLevel) prizes[(row.id % 10) - 1] = better(prizes[(row.id % 10) - 1], row);
  return prizes;
}

const SHARE = 33.33;

/** How far the best damage leads along the three prizes, in percent. */
export function damageProgress(best: number, prizes: readonly ({ damage: number } | undefined)[]): number {
  if (best >= (prizes.at(-1)?.damage ?? Infinity)) return 100;
  let progress = 0;
  let before = 0;
  for (const prize of prizes) {
    // A young world may have no prize yet in one of the places.
    if (!prize) continue;
    const { damage } = prize;
    if (best < damage) return progress + (Math.max(0, best - before) / (damage - before)) * SHARE;
    progress += SHARE;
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
  rests,
}: {
  health: number;
  attempts: number;
  mayBuy: boolean;
  rests: boolean;
}): Attack {
  if (health <= 0) return Attack.BEATEN;
  if (attempts > 0) return rests ? Attack.RESTS : Attack.READY;
  if (!mayBuy) return Attack.NONE_LEFT;
  return rests ? Attack.BUYS_AND_RESTS : Attack.BUYS;
}
