import { HeroData } from '../../HeroData';
import type { HeroDataClass } from '../../HeroDataClass';
import { HeroLogic } from '../../HeroLogic';
import { CampData } from '../../CampData';
import type { ArmyClassData } from '../../ArmyClassData';

export type Mode = 'hero' | 'troop';
/** A hero whom the player lacks is his row of the table with the souls held. */
export type MissingHero = ReturnType<typeof HeroLogic.getNoTownedHero>[number];
export type Unit = HeroDataClass | MissingHero | ArmyClassData;
export type Kind = 'ready' | 'owned' | 'missing';

/** The units of a list in their order: ready to be activated, owned, not owned yet. */
export interface Groups {
  ready: Unit[];
  owned: Unit[];
  missing: Unit[];
}

const suits = (unit: { job?: unknown; country?: unknown }, job: number, country: number) =>
  (!job || Number(unit.job) === job) && (!country || Number(unit.country) === country);

export function groupsOf(mode: Mode, job: number, country: number): Groups {
  if (mode === 'troop') {
    const troops = CampData.inst;
    return {
      ready: troops.getCampByType(job, 2, country),
      owned: troops.getActiveArmy(job, country).sort((a, b) => troops.sortArmy(a, b)),
      missing: troops.getCampByType(job, 0, country),
    };
  }
  const lacking = (kind: number) =>
    HeroLogic.getNoTownedHero(kind)
      .sort((a, b) => HeroData.sortNotHero({ ...a, potential: a.potential }, { ...b, potential: b.potential }))
      .filter((row) => suits(row, job, country));
  return {
    ready: lacking(1),
    owned: HeroData.getHeroByJob(job, Object.values(HeroData.getHero()).sort(HeroData.sortHero), country),
    missing: lacking(0),
  };
}

/** Positions of the list that shows them. */
export class UnitList {
  ownedOnly = false;

  constructor(public groups: Groups) {}

  get units(): Unit[] {
    const { ready, owned, missing } = this.groups;
    return this.ownedOnly ? owned : [...ready, ...owned, ...missing];
  }

  kindAt(index: number): Kind {
    const { ready, owned } = this.groups;
    if (this.ownedOnly) return 'owned';
    return index < ready.length ? 'ready' : index < ready.length + owned.length ? 'owned' : 'missing';
  }

  /** 0 for a unit that is not there. */
  indexOf(id: number): number {
    return Math.max(
      0,
      this.units.findIndex((unit) => unit.id === id),
    );
  }

  get firstOwned(): number {
    return this.ownedOnly ? 0 : this.groups.ready.length;
  }

  /** The next position in a direction, round and round; where units are trained, among the owned ones only. */
  step(index: number, by: 1 | -1, amongOwned: boolean): number {
    const first = amongOwned ? this.firstOwned : 0;
    const count = amongOwned ? this.groups.owned.length : this.units.length;
    return count ? first + ((((index - first + by) % count) + count) % count) : index;
  }
}
