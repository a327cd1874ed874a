import { ComPublicData } from '../core/ComPublicData';

export class WMapCitySweepingData extends ComPublicData {
  /** The hero stage. */
  fbid = 0;
  /** The item that is collected, and how many are wanted. */
  neddItemID = 0;
  neddItemNum = 0;
  /** The hero who trains with it, what he trains, and the silver that this takes. */
  heroUid = 0;
  heroTrainIdx = 0;
  lackStr = 0;
}
