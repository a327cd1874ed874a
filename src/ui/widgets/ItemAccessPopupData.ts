import { ComPublicData } from '../../core/ComPublicData';
import { Pool } from '../../engine/Pool';

const SIGN = 'ItemAccessPopupData';

/** The item that is wanted, how many, and why. */
export class ItemAccessPopupData extends ComPublicData {
  itemID = 0;
  demandNum = 0;
  /** How many there are of what is no item. */
  owned: number | null = null;
  memo = '';
  /** Light texts, for the popup inside another panel. */
  color = false;

  static create(): ItemAccessPopupData {
    const record = Pool.take(SIGN, () => new ItemAccessPopupData());
    record.reset();
    return record;
  }

  override reset(): this {
    super.reset();
    this.itemID = 0;
    this.demandNum = 0;
    this.owned = null;
    this.memo = '';
    return this;
  }

  recover(): void {
    this.reset();
    Pool.recover(SIGN, this);
  }
}
