import { ComPublicData } from '../../core/ComPublicData';

export class CommonBuyCountParam extends ComPublicData {
  /** What is bought: a battle type or another purchase. */
  nPurchaseID = 0;
}
