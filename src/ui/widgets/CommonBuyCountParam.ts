import { ComPublicData } from '../../core/ComPublicData';

export class CommonBuyCountParam extends ComPublicData {
  /** Id in the purchase table: attempts for a battle type, or another purchase. */
  nPurchaseID = 0;
}
