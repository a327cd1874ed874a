import { ComPublicData } from '../core/ComPublicData';
import type { Training } from '../ui/widgets/ObtainItemSwapData1';

export class WMapHeroFightingUIData extends ComPublicData {
  cityId = 0;
  /** The item that the player hunts, and how many he needs. */
  itemId = 0;
  itemNum = 0;
  /** What a hero trains with it. */
  training: Training | null = null;
  /** A hero stage to bring into view. */
  fbid = 0;
}
