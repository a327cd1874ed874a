import { ComPublicData } from '../../core/ComPublicData';

/** Pages of the recharge window, which are also those of its controller "rechargeType". */
export enum RechargePage {
  GOLD,
  CARDS,
  VIP,
  COLOUR_GOLD,
}

/** Parameters of the recharge window. `tab` selects the first page; its values are those of `RechargeTab`. */
export class RechargeUIData extends ComPublicData {
  /** VIP level that the VIP page shows first; 0 for the player's own level. */
  lv = 0;

  override reset(): void {
    super.reset();
    this.lv = 0;
  }
}
