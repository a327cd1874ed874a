import { nextPrice } from '../../core/nextPrice';
import { splitList } from '../../core/splitList';

/**
 * Rules of the monster hunt, shared with the game server. The hunter's level contains stage and step as digits: 203 is
 * step 3 of stage 2.
 */

export const FIRST_LEVEL = 101;
const STEPS_PER_STAGE = 10;
/** Id of the item that means hunter's experience in rewards. */
export const EXPERIENCE = 10030;
/** Status of a monster: not summoned yet, on the field map, or hunted. */
export const WAITING = 0;
export const SUMMONED = 11;
export const HUNTED = 22;

/** Index of the master (boss of the current stage) among the monsters. */
export const MASTER = 3;

export const stageAndLevel = (level: number): [stage: number, level: number] => [Math.floor(level / 100), level % 100];

/** Whether the master (boss) must be beaten next: after the last step of every stage but the last. */
export const isMasterDue = (level: number, stages: number): boolean =>
  level % 100 === STEPS_PER_STAGE && Math.floor(level / 100) < stages;

/** Price in gold for the next refresh, which replaces the monsters. `used` is the number of earlier refreshes. */
export const refreshCost = (setting: string, used: number): number =>
  nextPrice(splitList(setting).map(Number), used) ?? 0;

/** Number of refreshes (replacements of the monsters) that are free each day. */
export const freeRefreshes = (setting: string): number => {
  const paid = splitList(setting).findIndex((cost) => Number(cost) > 0);
  return paid < 0 ? splitList(setting).length : paid;
};

/**
 * Adds experience to the hunter. His level rises up to the last step of the current stage; experience beyond that is
 * lost.
 */
export function addExperience(
  level: number,
  exp: number,
  amount: number,
  neededFor: (level: number) => number | undefined,
): { level: number; exp: number } {
  let now = level;
  let remaining = exp + amount;
  while (now % 100 < STEPS_PER_STAGE && remaining >= (neededFor(now + 1) ?? Infinity)) remaining -= neededFor(++now)!;
  return { level: now, exp: now % 100 === STEPS_PER_STAGE ? 0 : remaining };
}

/** Whether a part of the experience `amount` would be lost, because the hunter reaches the last step of his stage. */
export function exceedsStage(
  level: number,
  exp: number,
  amount: number,
  stages: number,
  neededFor: (level: number) => number | undefined,
): boolean {
  const [stage, step] = stageAndLevel(level);
  if (stage >= stages) return false;
  if (step === STEPS_PER_STAGE) return true;
  let needed = 0;
  for (let next = step + 1; next <= STEPS_PER_STAGE; next++) needed += neededFor(100 * stage + next) ?? 0;
  return exp + amount > needed;
}
