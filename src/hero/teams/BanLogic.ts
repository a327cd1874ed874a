import { TemplateReader } from '../../core/TemplateReader';
import { BanData } from './BanData';
import { BanItem, KIND_HERO } from './BanItem';
import { compare, type Count, readCondition, readRules } from './banRules';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import { HeroData } from '../heroes/HeroData';
import { dutyPercent } from '../tactics/tacticRules';

/** Present grades of heroes by their ids. Heroes can be raised above their grade in the table. */
type Potentials = ReadonlyMap<number, number> | null;
interface Candidate {
  heroData: HeroDataClass;
}

/** The rules that say which heroes may join a team, or which heroes and troop types may wear a phantom card. */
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
  private checkUnit(group: BanData, id: number, potential: number, kind = KIND_HERO): string {
    return this.isReverse ? group.isReverseCondition(id, potential, kind) : group.isCondition(id, potential, kind);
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
      const isForbidden = id > 0 && this.checkUnit(group, id, potentialOf(id, potentials, owned)) === 'exclude';
      if (isForbidden && !countOnly) return false;
    }
    return group.isNumber();
  }

  /**
   * Chooses a team that meets all groups of conditions and has the required size. For one group after the other, heroes
   * join until enough of them meet its conditions; those who meet the most groups are tried first. Other heroes then
   * fill the team.
   */
  autoTeam(candidates: readonly Candidate[], potentials: Potentials = null, owned = false): number[] {
    const team: number[] = [];
    // Both functions change `includeValue`, the number of heroes who meet the group: `isMet` counts the team again,
    // `countIfAllowed` adds a hero whom the group allows.
    const isMet = (group: BanData) => this.checkBan(team, potentials, owned, group);
    const countIfAllowed = (group: BanData, id: number) =>
      !this.checkUnit(group, id, potentialOf(id, potentials, owned));
    this.listAllowedHeroes(candidates, countIfAllowed);
    // Groups that only forbid heroes come last: nearly any hero meets them, so heroes are first chosen for the other
    // groups.
    const groups = [...this.aryBanData].sort((a, b) => Number(b.requiresUnits) - Number(a.requiresUnits));
    // `isFlag` marks the groups for which enough heroes were chosen. Further heroes must not break them.
    const keepsFinishedGroups = () => groups.every((group) => !group.isFlag || isMet(group));
    for (const group of groups) {
      group.includeValue = 0;
      for (const id of group.aryHeroID) {
        if (group.isFlag) break;
        if (!countIfAllowed(group, id)) continue;
        const hasJoined = !team.includes(id) && joinIfAllowed(team, id, keepsFinishedGroups);
        // The hero was counted, but he was in the team already or may not join: count the team again.
        if (!hasJoined) isMet(group);
        group.isFlag = group.includeValue > 0 && group.isNumber();
        if (this.isComplete(team.length, groups)) return team;
      }
    }
    this.fill(team, candidates, () => this.aryBanData.every(isMet));
    return team;
  }

  /** Adds other heroes, with whom the team must stay allowed, until it has the required size. */
  private fill(team: number[], candidates: readonly Candidate[], isAllowed: () => boolean): void {
    for (const { heroData: hero } of candidates) {
      if (this.isNumber(team.length)) return;
      if (!team.includes(hero.id)) joinIfAllowed(team, hero.id, isAllowed);
    }
  }

  /**
   * For each group of conditions, lists the heroes whom it allows: first those who meet the most groups, then the
   * strongest.
   */
  private listAllowedHeroes(
    candidates: readonly Candidate[],
    isAllowed: (group: BanData, id: number) => boolean,
  ): void {
    const metGroupCounts = new Map<number, number>();
    const strength = new Map(candidates.map(({ heroData }) => [heroData.id, heroData.strength]));
    for (const group of this.aryBanData) {
      // Forgets the previous choice.
      group.includeValue = 0;
      group.isFlag = false;
      group.aryHeroID = candidates.map(({ heroData }) => heroData.id).filter((id) => isAllowed(group, id));
      for (const id of group.aryHeroID) metGroupCounts.set(id, (metGroupCounts.get(id) ?? 0) + 1);
    }
    for (const group of this.aryBanData) {
      group.aryHeroID.sort(
        (a, b) => metGroupCounts.get(b)! - metGroupCounts.get(a)! || strength.get(b)! - strength.get(a)!,
      );
    }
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
   * Sets `isForbidden` for heroes whom a group of conditions forbids. Returns copies, because the player's own heroes
   * are forbidden only for one battle.
   */
  parseAllowHero(heroes: Record<string, HeroDataClass>, kind = KIND_HERO): Record<string, HeroDataClass> {
    // `structuredClone` loses the methods of `HeroDataClass`.
    const copyHero = (hero: HeroDataClass) =>
      Object.assign(Object.create(Object.getPrototypeOf(hero)), structuredClone(hero)) as HeroDataClass;
    const copies = Object.fromEntries(Object.entries(heroes).map(([id, hero]) => [id, copyHero(hero)]));
    for (const group of this.aryBanData) {
      group.includeValue = 0;
      for (const hero of Object.values(copies))
        if (this.checkUnit(group, hero.id, hero.potential, kind) === 'exclude') hero.isForbidden = true;
    }
    return copies;
  }

  /** Whether a single hero or troop type meets all groups of conditions, for example to wear a phantom card. */
  banIsOk(unit: { id: number; potential: number }, kind = KIND_HERO): boolean {
    return this.aryBanData.every((group) => {
      group.includeValue = 0;
      return !this.checkUnit(group, unit.id, unit.potential, kind);
    });
  }

  /**
   * Which conditions of a tactic's site (a place for a hero or troop type) a unit meets, and the bonus in percent that
   * the unit therefore gives. `weights` has the bonus for each condition in ten-thousandths. The result has 1 for a
   * condition that is met and 0 for others.
   */
  static checkBanCondition(
    conditions: readonly string[],
    weights: readonly (number | string)[],
    unit: { id: number; potential: number; star: number } | null,
    kind = KIND_HERO,
  ): { aryCondition: number[]; countNum: number; basePercent: number } {
    if (!unit) return { aryCondition: [0, 0, 0], countNum: 0, basePercent: 0 };
    const starTable = kind === KIND_HERO ? TemplateReader.HEROSTAR : TemplateReader.ARMYSTAR;
    const bonusOfStars = Number(TemplateReader.getTemplateById(starTable, unit.star)?.Method) || 0;
    const aryCondition: number[] = [];
    let bonusOfConditions = 0;
    conditions.forEach((condition, i) => {
      if (!condition) return;
      const isMet = new BanItem(readCondition(condition)).isOK(unit.id, unit.potential, kind);
      aryCondition.push(isMet ? 1 : 0);
      if (isMet) bonusOfConditions += Number(weights[i]) || 0;
    });
    const countNum = aryCondition.filter(Boolean).length;
    return { aryCondition, countNum, basePercent: dutyPercent(bonusOfStars, bonusOfConditions) };
  }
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
