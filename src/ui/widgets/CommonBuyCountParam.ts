import { ComPublicData } from '../../core/ComPublicData';

export class CommonBuyCountParam extends ComPublicData {
  /** Id in the purchase table of what the player buys, for example attempts for a battle type. */
  nPurchaseID = 0;
}
