import { TemplateReader } from '../../core/TemplateReader';
import { BanData } from './BanData';
import { BanItem, KIND_HERO } from './BanItem';
import { compare, type Count, readCondition, readRules } from './banRules';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import { HeroData } from '../heroes/HeroData';
import { dutyPercent } from '../tactics/tacticRules';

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

  private verdict(group: BanData, id: number, potential: number, kind = KIND_HERO): string {
    return this.isReverse ? group.isReverseCondition(id, potential, kind) : group.isCondition(id, potential, kind);
  }

  isNumber(count: number): boolean {
    return !this.banNumber || compare(count, this.banNumber);
  }

  /**
   * Whether a team keeps the rules. With `countOnly` the result is always true: the check then only counts, for
   * display, how many heroes meet each group of conditions.
   */
  checkTeam(ids: readonly number[], potentials: Potentials = null, owned = false, countOnly = false): boolean {
    const placed = ids.filter((id) => id > 0);
    for (const group of this.aryBanData)
      if (!this.checkBan(placed, potentials, owned, group, countOnly) && !countOnly) return false;
    return countOnly || this.isNumber(placed.length);
  }

  checkBan(ids: readonly number[], potentials: Potentials, owned: boolean, group: BanData, countOnly = false): boolean {
    group.includeValue = 0;
    for (const id of ids) {
      if (id > 0 && this.verdict(group, id, potentialOf(id, potentials, owned)) === 'exclude' && !countOnly)
        return false;
    }
    return group.isNumber();
  }

  /**
   * Chooses a team that meets all groups of conditions and has the required size. Heroes who meet the most groups are
   * preferred.
   */
  autoTeam(candidates: readonly Candidate[], potentials: Potentials = null, owned = false): number[] {
    const verdictOf = (group: BanData, id: number) => this.verdict(group, id, potentialOf(id, potentials, owned));
    this.rank(candidates, verdictOf);
    const team: number[] = [];
    const done: BanData[] = [];
    // Groups that only forbid heroes come last: nearly any hero meets them, so heroes are first chosen for the other
    // groups.
    const groups = [...this.aryBanData].sort((a, b) => Number(b.requiresUnits) - Number(a.requiresUnits));
    for (const group of groups) {
      group.includeValue = 0;
      for (const id of group.aryHeroID) {
        if (group.isFlag) break;
        if (verdictOf(group, id)) continue;
        if (team.includes(id)) this.checkBan(team, potentials, owned, group);
        else {
          team.push(id);
          if (!done.every((earlier) => this.checkBan(team, potentials, owned, earlier))) {
            team.pop();
            this.checkBan(team, potentials, owned, group);
          }
        }
        if (group.includeValue > 0 && group.isNumber()) {
          group.isFlag = true;
          done.push(group);
        }
        if (this.isFull(team.length, groups)) return team;
      }
    }
    this.fill(team, candidates, potentials, owned);
    return team;
  }

  /**
   * For each group of conditions, lists the heroes whom it allows: first those who meet the most groups, then the
   * strongest.
   */
  private rank(candidates: readonly Candidate[], verdictOf: (group: BanData, id: number) => string): void {
    const met = new Map<number, number>();
    const strength = new Map(candidates.map(({ heroData }) => [heroData.id, heroData.strength]));
    for (const group of this.aryBanData) {
      group.includeValue = 0;
      group.isFlag = false;
      group.aryHeroID = [];
      for (const {
        heroData: { id },
      } of candidates) {
        if (verdictOf(group, id)) continue;
        met.set(id, (met.get(id) ?? 0) + 1);
        group.aryHeroID.push(id);
      }
    }
    for (const group of this.aryBanData) {
      group.aryHeroID.sort((a, b) => met.get(b)! - met.get(a)! || strength.get(b)! - strength.get(a)!);
    }
  }

  /**
   * Whether the team is complete: its size is allowed, and it either cannot grow or meets all groups that require
   * heroes.
   */
  private isFull(size: number, groups: readonly BanData[]): boolean {
    return (
      !!this.banNumber &&
      this.isNumber(size) &&
      (!this.isNumber(size + 1) || groups.every((group) => group.isFlag || !group.requiresUnits))
    );
  }

  /** Adds further allowed heroes until the team has the required size. */
  private fill(team: number[], candidates: readonly Candidate[], potentials: Potentials, owned: boolean): void {
    for (const {
      heroData: { id },
    } of candidates) {
      if (this.isNumber(team.length)) return;
      if (team.includes(id)) continue;
      team.push(id);
      if (!this.aryBanData.every((group) => this.checkBan(team, potentials, owned, group))) team.pop();
    }
  }

  /** Copies the heroes and sets `isForbidden` for those whom a group of conditions forbids. */
  parseAllowHero(heroes: Record<string, HeroDataClass>, kind = KIND_HERO): Record<string, HeroDataClass> {
    const copy = (hero: HeroDataClass) =>
      Object.assign(Object.create(Object.getPrototypeOf(hero)), structuredClone(hero)) as HeroDataClass;
    const copies = Object.fromEntries(Object.entries(heroes).map(([id, hero]) => [id, copy(hero)]));
    for (const group of this.aryBanData) {
      group.includeValue = 0;
      for (const hero of Object.values(copies))
        if (this.verdict(group, hero.id, hero.potential, kind) === 'exclude') hero.isForbidden = true;
    }
    return copies;
  }

  banIsOk(unit: { id: number; potential: number }, kind = KIND_HERO): boolean {
    return this.aryBanData.every((group) => {
      group.includeValue = 0;
      return !this.verdict(group, unit.id, unit.potential, kind);
    });
  }

  /**
   * Which of a tactic site's conditions (up to three) a hero or troop type meets, and its bonus in percent. `weights`
   * has the bonus for each condition in ten-thousandths.
   */
  static checkBanCondition(
    texts: readonly string[],
    weights: readonly (number | string)[],
    unit: { id: number; potential: number; star: number } | null,
    kind = KIND_HERO,
  ): { aryCondition: number[]; countNum: number; basePercent: number } {
    if (!unit) return { aryCondition: [0, 0, 0], countNum: 0, basePercent: 0 };
    const star = TemplateReader.getTemplateById(
      kind === KIND_HERO ? TemplateReader.HEROSTAR : TemplateReader.ARMYSTAR,
      unit.star,
    );
    const aryCondition: number[] = [];
    let sum = 0;
    texts.forEach((text, i) => {
      if (!text) return;
      const holds = new BanItem(readCondition(text)).isOK(unit.id, unit.potential, kind);
      aryCondition.push(holds ? 1 : 0);
      if (holds) sum += Number(weights[i]) || 0;
    });
    const countNum = aryCondition.filter(Boolean).length;
    return { aryCondition, countNum, basePercent: dutyPercent(Number(star?.Method) || 0, sum) };
  }
}

function potentialOf(id: number, potentials: Potentials, owned: boolean): number {
  return potentials?.get(id) || (owned ? (HeroData.getHeroById(id)?.potential ?? 0) : 0);
}
