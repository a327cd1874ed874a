import { ComPublicData } from '../core/ComPublicData';
import type { Training } from '../ui/widgets/ObtainItemSwapData1';

export class WMapCitySweepingData extends ComPublicData {
  /** Id of the hero stage to repeat without a battle. */
  fbid = 0;
  /** Item that the player is collecting, and how many he needs. */
  neddItemID = 0;
  neddItemNum = 0;
  /** Training for which a hero needs the item. */
  training: Training | null = null;
}
