import { ComPublicData } from '../../core/ComPublicData';
import type { TextId } from '../../core/texts';

/** What a hero trains with the items of a sweep. */
export interface Training {
  heroUid: number;
  heroTrainIdx: number;
  /** The silver that it takes. */
  lackStr: number;
}

/** The results of a sweep, a reward text for each pass. */
export class ObtainItemSwapData1<Pass = string> extends ComPublicData implements Training {
  data: Pass[] = [];
  /** The hero stage that was swept. */
  fbid = 0;
  /** What was collected, and how many were wanted. */
  neddItemID = 0;
  neddItemNum = 0;
  textID: TextId = 0;
  /** 1 the needed item is there, 2 stopped short, 3 every pass done. */
  type = 3;
  /** 1 the hero can train, 2 the sweep can go on, 3 neither. */
  type2 = 3;
  heroUid = 0;
  heroTrainIdx = 0;
  lackStr = 0;
}
