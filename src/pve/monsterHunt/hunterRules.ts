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
 * lost. `level` is such as 203 for step 3 of stage 2, and `neededFor` returns the experience that leads to a level.
 */
export function addExperience(
  level: number,
  exp: number,
  amount: number,
  neededFor: (level: number) => number | undefined,
): { level: number; exp: number } {
  let newLevel = level;
  let remaining = exp + amount;
  const neededForNext = () => neededFor(newLevel + 1) ?? Infinity;
  while (newLevel % 100 < STEPS_PER_STAGE && remaining >= neededForNext()) {
    remaining -= neededForNext();
    newLevel++;
  }
  const isStageOver = newLevel % 100 === STEPS_PER_STAGE;
  return { level: newLevel, exp: isStageOver ? 0 : remaining };
}

/**
 * Whether a part of the experience `amount` would be lost, because the hunter reaches the last step of his stage. In
 * the last stage, nothing counts as lost. `level` is such as 203 for step 3 of stage 2. `exp` is the experience since
 * that step, and `neededFor` returns the experience that leads to a level.
 */
export function exceedsStage(
  level: number,
  exp: number,
  amount: number,
  stages: number,
  neededFor: (level: number) => number | undefined,
): boolean {
  const [stage, step] = stageAndLevel(level);
  const isInLastStage = stage >= stages;
  if (isInLastStage) return false;
  const isAtLastStep = step === STEPS_PER_STAGE;
  if (isAtLastStep) return true;
  let neededForLastStep = 0;
  for (let next = step + 1; next <= STEPS_PER_STAGE; next++) neededForLastStep += neededFor(100 * stage + next) ?? 0;
  return exp + amount > neededForLastStep;
}
