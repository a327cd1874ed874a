import { BanItem, KIND_HERO } from './BanItem';
import { asks, compare, type Count, failedLimit, type Group, ONE } from './banRules';

/** One group of a rule, and how far a team meets it. */
export class BanData {
  readonly aryBanItem: readonly BanItem[];
  /** How many units must meet the group; a default comes with the first unit that is judged. */
  banNumber: Count | null;
  /** Units that met the group in the check that runs. */
  includeValue = 0;
  // While a team is chosen by itself
  aryHeroID: number[] = [];
  isFlag = false;

  constructor({ conditions, count }: Group) {
    this.aryBanItem = conditions.map((condition) => new BanItem(condition));
    this.banNumber = count;
  }

  get asks(): boolean {
    return asks(this.aryBanItem);
  }

  isCondition(id: number, potential = 0, kind = KIND_HERO): string {
    if (this.asks) this.banNumber ??= ONE;
    const failed = failedLimit(this.aryBanItem, (item) => item.isOK(id, potential, kind));
    if (!failed && this.asks) this.includeValue++;
    return failed;
  }

  /** The group names what is barred: a unit that fails a condition is free. */
  isReverseCondition(id: number, potential = 0, kind = KIND_HERO): string {
    const { aryBanItem } = this;
    if (aryBanItem.length && aryBanItem.every((item) => item.isOK(id, potential, kind, true))) return 'exclude';
    this.includeValue++;
    return '';
  }

  isNumber(): boolean {
    return !this.banNumber || compare(this.includeValue, this.banNumber);
  }
}
