import { ComPublicData } from '../../core/ComPublicData';
import type { TextId } from '../../core/texts';
import type { ObtainItemSwapData } from './ObtainItemSwapData';

/** The results of a sweep: the rewards of each pass, alone or with notes. */
export class ObtainItemSwapData2 extends ComPublicData {
  data: (string | ObtainItemSwapData)[] = [];
  /** What was collected, and how many were wanted. */
  neddItemID = 0;
  neddItemNum = 0;
  textID: TextId = 0;
  /** 1 the needed item is there, 2 stopped short, 3 every pass done. */
  type = 3;
  /** 1 the hero can train, 2 the sweep can go on, 3 neither. */
  type2 = 3;
  heroUid?: number;
  heroTrainIdx?: number;
  /** The silver that training lacks. */
  lackStr?: number;
}
