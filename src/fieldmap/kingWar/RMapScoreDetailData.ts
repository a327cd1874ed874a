import { ComPublicData } from '../../core/ComPublicData';

export class RMapScoreDetailData extends ComPublicData {
  /** 0 the current war, 1 the last one. */
  showType = 0;
  /** Whether the window was opened from the result of a war. */
  isRst = false;
  /** Whether that war was the final one. */
  isEnd = false;
}
