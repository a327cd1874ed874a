import { ComPublicData } from '../../core/ComPublicData';

/** One piece of equipment to show: one of the bag, or only what the item's row tells. */
export class EquipDetailData extends ComPublicData {
  itemID = 0;
  uid = 0;
  /** Not the player's own, or shown away from his bag. */
  isShare: boolean | undefined = undefined;
  isWear = 0;
  intensify: number | undefined = undefined;
  randProp: { prop: string; isMax?: boolean | number }[] = [];
  /** Random attributes of a row at their most. */
  bRand = false;
  /** The place that it was opened from. */
  pos: number | undefined = undefined;

  override reset(): void {
    super.reset();
    this.itemID = 0;
    this.uid = 0;
    this.isShare = undefined;
    this.isWear = 0;
    this.intensify = undefined;
    this.randProp = [];
    this.bRand = false;
    this.pos = undefined;
  }
}

export class BagIntensifyData extends ComPublicData {
  suitId = 1;
}

export class BagResonancePropData extends ComPublicData {
  suitId = 1;
  oldlv = 0;
}

export class BagResonanceSuccessData extends ComPublicData {
  suitId = 1;
  /** The level that was reached. */
  Rsonlv = 0;
}
