/** Result of one pass of a sweep. */
export class ObtainItemSwapData {
  /** Number of the pass or stage, counted from 0. */
  idx = 0;
  rewardStr = '';
  /** Heading that replaces the numbered one. */
  tisp = '';
  topRightPrompt = '';
}
