import { ComPublicData } from '../core/ComPublicData';

/** Parameters of the recharge window. `tab` selects the first page: 1 gold, 2 cards, 3 VIP, 4 colour gold. */
export class RechargeUIData extends ComPublicData {
  /** VIP level that the VIP page shows first; 0 for the player's own level. */
  lv = 0;

  override reset(): void {
    super.reset();
    this.lv = 0;
  }
}
