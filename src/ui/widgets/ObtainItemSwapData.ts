/** One pass of a sweep. */
export class ObtainItemSwapData {
  /** The number of the pass or stage, less one. */
  idx = 0;
  rewardStr = '';
  /** A heading of its own instead of the numbered one. */
  tisp = '';
  topRightPrompt = '';
}
