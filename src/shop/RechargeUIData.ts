import { ComPublicData } from '../core/ComPublicData';

/** `tab`: 1 gold, 2 cards, 3 VIP, 4 colour gold. */
export class RechargeUIData extends ComPublicData {
  /** VIP level whose page is shown first; 0 for the player's own. */
  lv = 0;

  override reset(): void {
    super.reset();
    this.lv = 0;
  }
}
