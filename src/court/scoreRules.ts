/** Steps per star of a musical score of the war drum. Each step has six voices. */
export const STEPS_PER_STAR = 10;

/** Id of the item that unlocks a musical score. The first score is always unlocked. */
export const unlockItemOf = (score: number): number => 20144 + score;
export const scoreRowId = (score: number, step: number): number => 1000 * (score + 1) + step;

/** Operations that a request about a musical score can ask for. */
export enum ScoreOperation {
  GET,
  ACTIVATE,
  ACTIVATE_ALL,
  ADVANCE,
  RESET,
  UNLOCK,
}
