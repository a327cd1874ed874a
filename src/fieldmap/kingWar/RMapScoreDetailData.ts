import { ComPublicData } from '../../core/ComPublicData';

export class RMapScoreDetailData extends ComPublicData {
  /** 0 the current war, 1 the last one. */
  showType = 0;
  /** Opened from the result of a war, and whether that was the final war. */
  isRst = false;
  isEnd = false;
}
