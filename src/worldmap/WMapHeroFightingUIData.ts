import { ComPublicData } from '../core/ComPublicData';
import type { Training } from '../ui/widgets/ObtainItemSwapData1';

export class WMapHeroFightingUIData extends ComPublicData {
  cityId = 0;
  /** Item that the player is collecting, and how many he needs. */
  itemId = 0;
  itemNum = 0;
  /** Training for which a hero needs the item. */
  training: Training | null = null;
  /** Id of the hero stage (battle against the city's hero) to which the window scrolls. */
  fbid = 0;
}
