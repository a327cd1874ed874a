import { ComPublicData } from '../../core/ComPublicData';
import { Pool } from '../../engine/Pool';

const POOL_NAME = 'ItemAccessPopupData';

/** The item whose sources the popup lists, and the number of items that the player needs. */
export class ItemAccessPopupData extends ComPublicData {
  itemID = 0;
  demandNum = 0;
  /** Owned amount, if `itemID` is not an item in the bag. Otherwise null. */
  owned: number | null = null;
  memo = '';
  /** Light text, for a popup that is embedded in a dark panel. */
  color = false;

  static create(): ItemAccessPopupData {
    const record = Pool.take(POOL_NAME, () => new ItemAccessPopupData());
    record.reset();
    return record;
  }

  override reset(): this {
    super.reset();
    this.itemID = 0;
    this.demandNum = 0;
    this.owned = null;
    this.memo = '';
    this.color = false;
    return this;
  }

  recover(): void {
    this.reset();
    Pool.recover(POOL_NAME, this);
  }
}
