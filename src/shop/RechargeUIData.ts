import { ComPublicData } from '../core/ComPublicData';

/** `tab` is 1 gold, 2 cards, 3 VIP, 4 colour gold. */
export class RechargeUIData extends ComPublicData {
  /** The VIP level whose page shows first; 0 is the player's own. */
  lv = 0;

  override reset(): void {
    super.reset();
    this.lv = 0;
  }
}
