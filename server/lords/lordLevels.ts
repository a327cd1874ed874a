// How far computer players have come, on which everything that they have depends.

/** How far a computer player has come. */
export interface Growth {
  /** Unlike the level that players see, this one has no maximum. */
  level: number;
  /** From 0 to 1. Makes computer players of the same level differently strong. */
  fortune: number;
  /**
   * The level by which heroes and troops are trained, at most `HIGHEST_LEVEL`. Beginners use only a random share of
   * their level, so that new players find opponents whom they can beat.
   */
  trainedLevel: number;
}

export const FIRST_LEVEL = 4;

/** The highest player level of computer players. */
export const HIGHEST_LEVEL = 60;
