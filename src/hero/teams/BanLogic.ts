import { TemplateReader } from '../../core/TemplateReader';
import { BanData } from './BanData';
import { BanItem, KIND_HERO } from './BanItem';
import { compare, type Count, readCondition, readRules } from './banRules';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import { HeroData } from '../heroes/HeroData';
import { sitePercent } from '../tactics/tacticRules';

/** Present grades of heroes by their ids. Heroes can be raised above their grade in the table. */
type Potentials = ReadonlyMap<number, number> | null;
interface Candidate {
  heroData: HeroDataClass;
}

/**
 * The rules that say which heroes may join a team, or which heroes and troop types may wear a phantom card. `checkTeam`
 * checks a whole team and `banIsOk` a single unit. `autoTeam` chooses a team that keeps the rules.
 */
export class BanLogic {
  readonly aryBanData: readonly BanData[];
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
   * Checks a hero or troop type by one group of conditions, and counts it in the group's `includeValue` if it meets
   * them. Returns "" then, "exclude" for a forbidden unit, and another text for a unit that only does not count.
   */
  private checkAndCount(group: BanData, id: number, potential: number, kind = KIND_HERO): string {
    return this.isReverse ? group.isReverseCondition(id, potential, kind) : group.isCondition(id, potential, kind);
  }

  /** Whether a group forbids a unit. A unit that meets the group is counted in `includeValue`. */
  private forbids(group: BanData, id: number, potential: number, kind = KIND_HERO): boolean {
    return this.checkAndCount(group, id, potential, kind) === 'exclude';
  }

  /** Whether a unit meets a group. If so, the unit is counted in `includeValue`. */
  private meets(group: BanData, id: number, potential: number, kind = KIND_HERO): boolean {
    return this.checkAndCount(group, id, potential, kind) === '';
  }

  /** Whether a team may have this number of heroes. */
  isNumber(count: number): boolean {
    return !this.banNumber || compare(count, this.banNumber);
  }

  /**
   * Whether a team keeps the rules. With `countOnly` the result is always true: the check then only counts, for
   * display, how many heroes meet each group of conditions. `owned`: heroes who are not in `potentials` have the grade
   * that the player has reached.
   */
  checkTeam(ids: readonly number[], potentials: Potentials = null, owned = false, countOnly = false): boolean {
    const heroes = ids.filter((id) => id > 0);
    for (const group of this.aryBanData) {
      const isMet = this.checkBan(heroes, potentials, owned, group, countOnly);
      if (!isMet && !countOnly) return false;
    }
    return countOnly || this.isNumber(heroes.length);
  }

  /**
   * Whether a team meets one group of conditions: it has no forbidden hero, and enough heroes who meet the conditions.
   * Their number is then in the group's `includeValue`. `countOnly` also counts those who follow a forbidden hero.
   */
  checkBan(ids: readonly number[], potentials: Potentials, owned: boolean, group: BanData, countOnly = false): boolean {
    group.includeValue = 0;
    for (const id of ids) {
      const isForbidden = id > 0 && this.forbids(group, id, potentialOf(id, potentials, owned));
      if (isForbidden && !countOnly) return false;
    }
    return group.isNumber();
  }

  /**
   * Chooses a team that meets all groups of conditions and has the required size. For one group after the other, heroes
   * join until enough of them meet its conditions. Other heroes then fill the team.
   */
  autoTeam(candidates: readonly Candidate[], potentials: Potentials = null, owned = false): number[] {
    const team: number[] = [];
    const gradeOf = (id: number) => potentialOf(id, potentials, owned);
    this.listAllowedHeroes(candidates, gradeOf);
    // Groups that only forbid heroes come last, because nearly any hero meets them.
    const groups = [...this.aryBanData].sort((a, b) => Number(b.requiresUnits) - Number(a.requiresUnits));
    const isMet = (group: BanData) => this.checkBan(team, potentials, owned, group);
    const keepsFinishedGroups = () => groups.filter(({ isFlag: isFinished }) => isFinished).every(isMet);
    /** Adds a hero if he may join. `isFlag` then says whether enough heroes of the team meet the group. */
    const letJoin = (id: number, group: BanData): void => {
      const hasJoined = !team.includes(id) && joinIfAllowed(team, id, keepsFinishedGroups);
      // Both calls count the heroes who meet the group, in `includeValue`.
      if (hasJoined) this.checkAndCount(group, id, gradeOf(id));
      else isMet(group);
      group.isFlag = group.includeValue > 0 && group.isNumber();
    };
    for (const group of groups) {
      group.includeValue = 0;
      for (const id of group.aryHeroID) {
        letJoin(id, group);
        if (this.isComplete(team.length, groups)) return team;
        if (group.isFlag) break;
      }
    }

    const areAllMet = () => this.aryBanData.every(isMet);
    for (const { heroData: hero } of candidates) {
      if (this.isNumber(team.length)) break;
      if (!team.includes(hero.id)) joinIfAllowed(team, hero.id, areAllMet);
    }
    return team;
  }

  /**
   * Lists for each group of conditions the heroes who meet it, in the order in which they should join the team: first
   * those who meet the most groups at once, then the strongest.
   */
  private listAllowedHeroes(candidates: readonly Candidate[], gradeOf: (id: number) => number): void {
    const { aryBanData: groups } = this;
    for (const group of groups) {
      // No hero has been chosen for this group yet.
      group.includeValue = 0;
      group.isFlag = false;
      const heroIds = candidates.map(({ heroData }) => heroData.id);
      group.aryHeroID = heroIds.filter((id) => this.meets(group, id, gradeOf(id)));
    }
    const groupsMetBy = new Map<number, number>();
    for (const id of groups.flatMap(({ aryHeroID }) => aryHeroID)) groupsMetBy.set(id, (groupsMetBy.get(id) ?? 0) + 1);
    const strengthOf = new Map(candidates.map(({ heroData }) => [heroData.id, heroData.strength]));
    for (const { aryHeroID } of groups)
      aryHeroID.sort((a, b) => groupsMetBy.get(b)! - groupsMetBy.get(a)! || strengthOf.get(b)! - strengthOf.get(a)!);
  }

  /**
   * Whether a team with `size` heroes is complete: its size is allowed, and it either cannot grow or meets all groups
   * that require heroes.
   */
  private isComplete(size: number, groups: readonly BanData[]): boolean {
    if (!this.banNumber || !this.isNumber(size)) return false;
    const canGrow = this.isNumber(size + 1);
    return !canGrow || groups.every((group) => group.isFlag || !group.requiresUnits);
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
        if (this.forbids(group, hero.id, hero.potential, kind)) hero.isForbidden = true;
    return copies;
  }

  /** Whether a single hero or troop type meets all groups of conditions, for example to wear a phantom card. */
  banIsOk(unit: { id: number; potential: number }, kind = KIND_HERO): boolean {
    return this.aryBanData.every((group) => {
      group.includeValue = 0;
      return this.meets(group, unit.id, unit.potential, kind);
    });
  }

  /**
   * The bonus that a hero or troop type gives on a site (position) of a tactic: for its star, and for each condition of
   * the site that it meets. `weights` has the bonuses of the conditions in ten-thousandths. `aryCondition` has 1 for each
   * condition that is met, else 0.
   */
  static checkBanCondition(
    conditions: readonly string[],
    weights: readonly (number | string)[],
    unit: { id: number; potential: number; star: number } | null,
    kind = KIND_HERO,
  ): { aryCondition: number[]; countNum: number; basePercent: number } {
    if (!unit) return { aryCondition: [0, 0, 0], countNum: 0, basePercent: 0 };
    const meets = (condition: string) => new BanItem(readCondition(condition)).isOK(unit.id, unit.potential, kind);
    const results = conditions.flatMap((condition, i) => {
      // A site can have fewer conditions than the table has columns.
      if (!condition) return [];
      return { isMet: meets(condition), bonus: Number(weights[i]) || 0 };
    });
    const metConditions = results.filter(({ isMet }) => isMet);
    const bonusOfConditions = metConditions.reduce((sum, { bonus }) => sum + bonus, 0);
    return {
      aryCondition: results.map(({ isMet }) => Number(isMet)),
      countNum: metConditions.length,
      basePercent: sitePercent(bonusOfStar(unit.star, kind), bonusOfConditions),
    };
  }
}

/** Bonus on the site of a tactic that a hero or troop type has for its star, in ten-thousandths. */
function bonusOfStar(star: number, kind: number): number {
  const starTable = kind === KIND_HERO ? TemplateReader.HEROSTAR : TemplateReader.ARMYSTAR;
  return Number(TemplateReader.getTemplateById(starTable, star)?.Method) || 0;
}

/** Adds a hero to the team if the team is still allowed with him. Returns whether he has joined. */
function joinIfAllowed(team: number[], id: number, isAllowed: () => boolean): boolean {
  team.push(id);
  if (isAllowed()) return true;
  team.pop();
  return false;
}

/** Present grade of a hero; 0 stands for his grade in the table. `owned`: see `checkTeam`. */
function potentialOf(id: number, potentials: Potentials, owned: boolean): number {
  const ownGrade = () => HeroData.getHeroById(id)?.potential ?? 0;
  return potentials?.get(id) || (owned ? ownGrade() : 0);
}
