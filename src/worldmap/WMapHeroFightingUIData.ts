import { ComPublicData } from '../core/ComPublicData';

export class WMapHeroFightingUIData extends ComPublicData {
  cityId = 0;
  /** The item that the player hunts, and how many he needs. */
  itemId = 0;
  itemNum = 0;
  /** The hero who trains with it, what he trains, and the silver that this takes. */
  heroUid = 0;
  heroTrainIdx = 0;
  lackStr = 0;
  /** A hero stage to bring into view. */
  fbid = 0;
}
