import { type BanItem, KIND_HERO } from './BanItem';
import { compare } from './banRules';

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

  /** Some condition asks for a unit; else the group only bars some. */
  get asks(): boolean {
    return this.aryBanItem.some((item) => item.limit !== 'exclude');
  }

  /**
   * Empty when the unit meets the group, else the limit of the first condition that it fails, "include" last. Only "exclude" bars it.
   * A group that asks wants one such unit, unless it says how many.
   */
  isCondition(id: number, potential = 0, kind = KIND_HERO): string {
    if (this.asks) this.banNumber ??= { limit: 'gte', value: 1 };
    const fails = (item: BanItem) => !item.isOK(id, potential, kind);
    const failed =
      this.aryBanItem.find((item) => item.limit !== 'include' && fails(item)) ??
      this.aryBanItem.find((item) => item.limit === 'include' && fails(item));
    if (failed) return failed.limit;
    if (this.asks) this.includeValue++;
    return '';
  }

  /** The group names what is barred: a unit that fails a condition is free. */
  isReverseCondition(id: number, potential = 0, kind = KIND_HERO): string {
    const { aryBanItem } = this;
    if (aryBanItem.length && aryBanItem.every((item) => item.isOK(id, potential, kind, true))) return 'exclude';
    this.includeValue++;
    return '';
  }

  isNumber(): boolean {
    return !this.banNumber || compare(this.includeValue, this.banNumber.limit, this.banNumber.value);
  }
}
