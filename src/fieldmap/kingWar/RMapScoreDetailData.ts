import { ComPublicData } from '../../core/ComPublicData';

export class RMapScoreDetailData extends ComPublicData {
  /** War whose scores are shown: 0 the current war, 1 the previous war. */
  showType = 0;
  /** Whether the window was opened from the result of a war. */
  isRst = false;
  /** Whether the war with that result was the final one. */
  isEnd = false;
}
