import { ComPublicData } from '../../core/ComPublicData';

export class RMapScoreDetailData extends ComPublicData {
  /** 0 the war that goes on, 1 the last one. */
  showType = 0;
  /** Opened with the result of a war, and whether nothing follows it. */
  isRst = false;
  isEnd = false;
}
