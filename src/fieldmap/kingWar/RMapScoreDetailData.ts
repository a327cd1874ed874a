import { ComPublicData } from '../../core/ComPublicData';

export class RMapScoreDetailData extends ComPublicData {
  /** War whose scores are shown: 0 the current war, 1 the previous war. */
  showType = 0;
  /** Whether the window was opened from the window with the result of a war. */
  isRst = false;
  /** Whether that result is final. Legions fight on two evenings, and only the second evening decides the war. */
  isEnd = false;
}
