import { BanData, FORBIDDEN, MEETS } from './BanData';
import { KIND_HERO, potentialOf, type Potentials } from './BanItem';
import { compare } from './banRules';
import { type Count, readRules } from './readRules';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import { siteBonus } from '../tactics/siteBonus';
import { type Candidate, chooseTeam } from './ruleTeam';

/**
 * The rules that say which heroes may join a team, or which heroes and troop types may wear a phantom card. The text
 * "country:include:1;job:include:2|herostar:gte:5;heronum:lte:3", for example, asks for a hero of country 1, and one
 * who has the job 2 and 5 stars, in a team of at most 3.
 *
 * Each ";" separates two groups of conditions (`BanData`). A unit meets a group if it meets all of its conditions.
 * Every check also counts these units in the group's `includeValue`, and the group says how many the team needs.
 * `checkTeam` checks a whole team, and `banIsOk` a single unit. `autoTeam` chooses a team that keeps the rules.
 */
export class BanLogic {
  readonly aryBanData: readonly BanData[];
  /** Whether the groups describe forbidden units instead of required ones. */
  readonly isReverse: boolean;
  /** Allowed number of heroes in the whole team. */
  readonly banNumber: Count | null;

  constructor(text: string) {
    const { isReverse, groups, size } = readRules(text);
    this.isReverse = isReverse;
    this.aryBanData = groups.map((group) => new BanData(group));
    this.banNumber = size;
  }

  /**
   * Whether a team keeps the rules. Heroes who are not in `potentials` have their grade in the table or, with `owned`,
   * the grade that the player has reached. With `countOnly`, the result is always true: the groups then only count the
   * heroes who meet them, for display.
   */
  checkTeam(ids: readonly number[], potentials: Potentials = null, owned = false, countOnly = false): boolean {
    const heroes = ids.filter((id) => id > 0);
    if (countOnly) {
      for (const group of this.aryBanData) this.checkBan(heroes, potentials, owned, group, countOnly);
      return true;
    }
    const areGroupsMet = this.aryBanData.every((group) => this.checkBan(heroes, potentials, owned, group));
    return areGroupsMet && this.isNumber(heroes.length);
  }

  /**
   * Whether a team has no hero whom a group forbids, and as many heroes as it requires. Their number is then in
   * `includeValue`. `countOnly` also counts the heroes after a forbidden one.
   */
  checkBan(ids: readonly number[], potentials: Potentials, owned: boolean, group: BanData, countOnly = false): boolean {
    group.includeValue = 0;
    for (const id of ids) {
      const isForbidden = id > 0 && this.judge(group, id, potentialOf(id, potentials, owned)) === FORBIDDEN;
      if (isForbidden && !countOnly) return false;
    }
    return group.isNumber();
  }

  /** Checks a unit by one group, which counts it if the result is `MEETS`. `potential` is the unit's grade. */
  judge(group: BanData, id: number, potential: number, kind = KIND_HERO): string {
    return this.isReverse ? group.isReverseCondition(id, potential, kind) : group.isCondition(id, potential, kind);
  }

  /** Whether a team may have this number of heroes. */
  isNumber(count: number): boolean {
    return !this.banNumber || compare(count, this.banNumber);
  }

  /** Whether a single hero or troop type meets all groups of conditions, for example to wear a phantom card. */
  banIsOk(unit: { id: number; potential: number }, kind = KIND_HERO): boolean {
    return this.aryBanData.every((group) => {
      group.includeValue = 0;
      return this.judge(group, unit.id, unit.potential, kind) === MEETS;
    });
  }

  /**
   * Returns copies of all heroes, in which those whom a group of conditions forbids are marked by `isForbidden`. The
   * player's own heroes stay unmarked, because the rules are only for one battle.
   */
  parseAllowHero(heroes: Record<string, HeroDataClass>, kind = KIND_HERO): Record<string, HeroDataClass> {
    // `structuredClone` loses the methods of `HeroDataClass`.
    const copyHero = (hero: HeroDataClass) =>
      Object.assign(Object.create(Object.getPrototypeOf(hero)), structuredClone(hero)) as HeroDataClass;
    const copies = Object.fromEntries(Object.entries(heroes).map(([id, hero]) => [id, copyHero(hero)]));
    for (const group of this.aryBanData)
      for (const hero of Object.values(copies))
        if (this.judge(group, hero.id, hero.potential, kind) === FORBIDDEN) hero.isForbidden = true;
    return copies;
  }

  /** Chooses a team that keeps the rules. Returns the ids of its heroes. */
  autoTeam(candidates: readonly Candidate[], potentials: Potentials = null, owned = false): number[] {
    return chooseTeam(this, candidates, potentials, owned);
  }

  static readonly checkBanCondition = siteBonus;
}
