import { BanItem, KIND_HERO } from './BanItem';
import { requiresUnits, compare, failedLimit, AT_LEAST_ONE } from './banRules';
import type { Count, Group } from './readRules';

/**
 * What a group says about a unit. Any other text is the condition that the unit fails: it may join the team, but does
 * not count.
 */
export const MEETS = '';
export const FORBIDDEN = 'exclude';

/**
 * A group of conditions in a rule for teams, such as "job:include:2|herostar:gte:5". The team needs `banNumber` units
 * that meet all of them. Each check of a unit counts it in `includeValue` if it does.
 */
export class BanData {
  readonly aryBanItem: readonly BanItem[];
  /**
   * How many units must meet these conditions. If the rule gives no number but requires units, `isCondition` sets
   * `AT_LEAST_ONE`.
   */
  banNumber: Count | null;
  /** Number of units that have met these conditions in the current check. */
  includeValue = 0;
  // Used only by `autoTeam`: ids of the heroes that these conditions allow, and whether the chosen team meets the
  // conditions.
  aryHeroID: number[] = [];
  isFlag = false;

  constructor({ conditions, count }: Group) {
    this.aryBanItem = conditions.map((condition) => new BanItem(condition));
    this.banNumber = count;
  }

  get requiresUnits(): boolean {
    return requiresUnits(this.aryBanItem);
  }

  /**
   * Checks a unit and counts it in `includeValue` if it meets all conditions. Returns "" then, otherwise the `limit` of
   * a condition that it fails: "exclude" means that the unit is forbidden.
   */
  isCondition(id: number, potential = 0, kind = KIND_HERO): string {
    if (this.requiresUnits) this.banNumber ??= AT_LEAST_ONE;
    const failed = failedLimit(this.aryBanItem, (item) => item.isOK(id, potential, kind));
    if (!failed && this.requiresUnits) this.includeValue++;
    return failed;
  }

  /**
   * Checks a unit by a rule that lists forbidden units: it is forbidden only if it meets all conditions. Returns
   * "exclude" for a forbidden unit, otherwise "" after counting it in `includeValue`.
   */
  isReverseCondition(id: number, potential = 0, kind = KIND_HERO): string {
    const { aryBanItem } = this;
    const isExactGrade = true;
    const isForbidden =
      aryBanItem.length > 0 && aryBanItem.every((condition) => condition.isOK(id, potential, kind, isExactGrade));
    if (isForbidden) return FORBIDDEN;
    this.includeValue++;
    return MEETS;
  }

  /** Whether the team has as many units that meet the conditions as the rule requires. */
  isNumber(): boolean {
    return !this.banNumber || compare(this.includeValue, this.banNumber);
  }
}
