import { ComPublicData } from '../core/ComPublicData';
import type { Training } from '../ui/widgets/ObtainItemSwapData1';

export class WMapCitySweepingData extends ComPublicData {
  /** The hero stage. */
  fbid = 0;
  /** The item that is collected, and how many are wanted. */
  neddItemID = 0;
  neddItemNum = 0;
  /** What a hero trains with it. */
  training: Training | null = null;
}
