/** Scores of the war drum: ten steps make a star, and six voices a step. */
export const STEPS = 10;

/** Each score after the first is unlocked by leaves of its own. */
export const leavesOf = (score: number): number => 20144 + score;
export const scoreRowId = (score: number, step: number): number => 1000 * (score + 1) + step;

/** What a request about a score asks for. */
export enum ScoreOperation {
  ASK,
  SING,
  SING_ALL,
  ADVANCE,
  RESET,
  UNLOCK,
}
