import { type BanItem, compare, KIND_HERO } from './BanItem';

export interface BanNumber {
  limit: string;
  value: number;
}

/** Conditions that one unit must meet together, and how many such units a team needs. */
export class BanData {
  readonly aryBanItem: BanItem[] = [];
  /** Units that met the group in the check that runs. */
  includeValue = 0;
  banNumber: BanNumber | null = null;
  // While a team is chosen by itself
  aryHeroID: number[] = [];
  isFlag = false;

  /** Empty when the unit meets the group, else the limit of the first condition that it fails. Only "exclude" bars it. */
  isCondition(id: number, potential = 0, kind = KIND_HERO): string {
    const asks = this.aryBanItem.filter((item) => item.limit !== 'exclude');
    for (const item of this.aryBanItem) if (item.limit === 'exclude' && !item.isOK(id, potential, kind)) return item.limit;
    if (!asks.length) return '';
    this.banNumber ??= { limit: 'gte', value: 1 };
    for (const item of asks) if (!item.isOK(id, potential, kind)) return item.limit;
    this.includeValue++;
    return '';
  }

  /** The group names what is barred: a unit that fails a condition is free. */
  isReverseCondition(id: number, potential = 0, kind = KIND_HERO): string {
    if (this.aryBanItem.every((item) => item.isOK(id, potential, kind, true))) return 'exclude';
    this.includeValue++;
    return '';
  }

  isNumber(): boolean {
    return !this.banNumber || compare(this.includeValue, this.banNumber.limit, this.banNumber.value);
  }
}
