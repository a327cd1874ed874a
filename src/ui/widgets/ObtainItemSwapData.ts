/** Result of one pass of a sweep. A sweep wins a beaten stage again without a battle, once in each pass. */
export class ObtainItemSwapData {
  /** Number of the pass or stage, counted from 0. */
  idx = 0;
  rewardStr = '';
  /** Heading of this pass, in place of the usual heading with its number. */
  tisp = '';
  topRightPrompt = '';
}
