import { nextPrice } from '../../core/nextPrice';
import { splitList } from '../../core/splitList';

/** Hunters rise through stages of ten levels; the game server keeps these rules too. */

export const FIRST_LEVEL = 101;
const LEVELS = 10;
/** The item that stands for a hunter's experience in rewards. */
export const EXPERIENCE = 10030;
/** A monster waits to be tracked down, is on the field map, or has been hunted. */
export const WAITING = 0;
export const SUMMONED = 11;
export const HUNTED = 22;

/** The place of the stage's master among those who are tracked. */
export const MASTER = 3;

export const stageAndLevel = (level: number): [stage: number, level: number] => [Math.floor(level / 100), level % 100];

/** The master of a stage stands between its last level and the next stage. */
export const isMasterDue = (level: number, stages: number): boolean =>
  level % 100 === LEVELS && Math.floor(level / 100) < stages;

/** Gold for another refresh. */
export const refreshCost = (setting: string, used: number): number =>
  nextPrice(splitList(setting).map(Number), used) ?? 0;

/** Refreshes of a day that cost nothing. */
export const freeRefreshes = (setting: string): number => {
  const paid = splitList(setting).findIndex((cost) => Number(cost) > 0);
  return paid < 0 ? splitList(setting).length : paid;
};

/** Experience beyond the last level of a stage is lost. */
export function gained(
  level: number,
  exp: number,
  amount: number,
  neededFor: (level: number) => number | undefined,
): { level: number; exp: number } {
  let now = level;
  let left = exp + amount;
  while (now % 100 < LEVELS && left >= (neededFor(now + 1) ?? Infinity)) left -= neededFor(++now)!;
  return { level: now, exp: now % 100 === LEVELS ? 0 : left };
}

/** Whether so much more would be lost at the end of the stage. */
export function overflows(
  level: number,
  exp: number,
  amount: number,
  stages: number,
  neededFor: (level: number) => number | undefined,
): boolean {
  const [stage, step] = stageAndLevel(level);
  if (stage >= stages) return false;
  if (step === LEVELS) return true;
  let needed = 0;
  for (let next = step + 1; next <= LEVELS; next++) needed += neededFor(100 * stage + next) ?? 0;
  return exp + amount > needed;
}
