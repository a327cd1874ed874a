import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { CampData } from '../../troops/CampData';
import type { ArmyClassData } from '../../troops/ArmyClassData';

export type Mode = 'hero' | 'troop';
/** A hero the player does not own: his row of the hero table, and how many of his souls the player has. */
export type MissingHero = ReturnType<typeof HeroLogic.getNoTownedHero>[number];
/** A hero or a troop type, owned or not. */
export type Unit = HeroDataClass | MissingHero | ArmyClassData;

/** The grade of a hero or of troops, as in the tables. */
export function gradeOf(unit: Unit): number {
  const { potential, quality } = unit as { potential?: number; quality?: number };
  return Number(potential ?? quality);
}

/** Whether the player owns a unit, can activate it now (`ready`), or still lacks something for that. */
export type UnitState = 'ready' | 'owned' | 'missing';

/** What the hero and troop window shows. `hero`, `troop` and `ownedUnit` are null if the player does not own the unit. */
export interface ShownUnit {
  readonly mode: Mode;
  readonly hero: HeroDataClass | null;
  readonly troop: ArmyClassData | null;
  /** The hero or the troop type. */
  readonly ownedUnit: HeroDataClass | ArmyClassData | null;
}

/** The units of a list in their order: ready to be activated, owned, not owned yet. */
export interface Groups {
  CanActive: Unit[];
  ActiveData: Unit[];
  NotActiveData: Unit[];
}

// States of `islock` for `getCampByType`, and modes of `getNoTownedHero`.
const TROOPS_READY = 2;
const TROOPS_MISSING = 0;
const HEROES_READY = 1;
const HEROES_MISSING = 0;

const suits = (unit: { job?: unknown; country?: unknown }, job: number, country: number) =>
  (!job || Number(unit.job) === job) && (!country || Number(unit.country) === country);

/** The heroes or troop types that the list shows. `job` and `country` are the player's filters; 0 for all. */
export function getNeedData(mode: Mode, job: number, country: number): Groups {
  return mode === 'hero' ? heroGroups(job, country) : troopGroups(job, country);
}

/** The player's heroes, and those whom he can activate now or later. */
function heroGroups(job: number, country: number): Groups {
  const notOwned = (kind: number) =>
    HeroLogic.getNoTownedHero(kind)
      .sort(HeroData.sortNotHero)
      .filter((hero) => suits(hero, job, country));
  return {
    CanActive: notOwned(HEROES_READY),
    ActiveData: HeroData.getHeroByJob(job, HeroData.sortedHeroes(), country),
    NotActiveData: notOwned(HEROES_MISSING),
  };
}

function troopGroups(job: number, country: number): Groups {
  const troops = CampData.inst;
  return {
    CanActive: troops.getCampByType(job, TROOPS_READY, country),
    ActiveData: troops.getActiveArmy(job, country).sort((a, b) => troops.sortArmy(a, b)),
    NotActiveData: troops.getCampByType(job, TROOPS_MISSING, country),
  };
}

/** The units in the order of the icon list. */
export class UnitList {
  /** `ownedOnly`: the list shows only the units that the player owns. */
  constructor(
    public groups: Groups,
    readonly ownedOnly = false,
  ) {}

  get units(): Unit[] {
    const { CanActive, ActiveData, NotActiveData } = this.groups;
    return this.ownedOnly ? ActiveData : [...CanActive, ...ActiveData, ...NotActiveData];
  }

  stateAt(index: number): UnitState {
    const { CanActive, ActiveData } = this.groups;
    if (this.ownedOnly) return ActiveData.length ? 'owned' : 'missing';
    if (index < CanActive.length) return 'ready';
    return index < CanActive.length + ActiveData.length ? 'owned' : 'missing';
  }

  /** Position of a unit; 0 if the list does not contain it. */
  getIndexById(id: number): number {
    return Math.max(
      0,
      this.units.findIndex((unit) => unit.id === id),
    );
  }

  get firstOwned(): number {
    return this.ownedOnly ? 0 : this.groups.CanActive.length;
  }

  /**
   * The next position in a direction. After the last unit comes the first one. `amongOwned` skips units that the player
   * does not own.
   */
  step(index: number, by: 1 | -1, amongOwned: boolean): number {
    const first = amongOwned ? this.firstOwned : 0;
    const count = amongOwned ? this.groups.ActiveData.length : this.units.length;
    if (!count) return index;
    const place = (index - first + by) % count;
    // Before the first unit, the remainder is negative.
    return first + ((place + count) % count);
  }

  /**
   * The next position in a direction while a page is open. Units that the player does not own have no pages, so they
   * are skipped. `team` has the ids of the heroes whom the window was opened to improve: the page steps only through
   * these.
   */
  stepOnPage(index: number, by: 1 | -1, team: readonly number[]): number {
    const isOfTeam = (position: number) => team.includes(this.units[position].id);
    const next = this.step(index, by, true);
    // The player may have selected a hero outside the team before he opened the page.
    if (!isOfTeam(index)) return next;
    let candidate = next;
    do {
      if (isOfTeam(candidate)) return candidate;
      candidate = this.step(candidate, by, true);
    } while (candidate !== next);
    // The player no longer owns any hero of the team.
    return next;
  }
}
