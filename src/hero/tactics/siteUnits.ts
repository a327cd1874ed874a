import { ArmyClassData } from '../troops/ArmyClassData';
import { CampData } from '../troops/CampData';
import { HEROES, methodRow } from './tacticRows';
import { HeroData } from '../heroes/HeroData';
import { HeroDataClass } from '../heroes/HeroDataClass';
import { siteBonus } from './siteBonus';

// Heroes and troop types on the sites (positions) of tactics, and the conditions of a site that a unit meets.

export type Unit = HeroDataClass | ArmyClassData;

export function unitOf(type: number, uid: number): Unit | undefined {
  return (type === HEROES ? HeroData.getHeroByUid(uid) : CampData.inst.getCampByUid(uid)) ?? undefined;
}

/** What `siteBonus` needs to know of a unit. Heroes have a potential, troop types a quality. */
export function asUnit(unit: { id: number; star: number; potential?: number; quality?: number }): {
  id: number;
  star: number;
  potential: number;
} {
  return { id: unit.id, star: unit.star, potential: unit.potential ?? unit.quality ?? 0 };
}

/** The conditions of a site with their bonuses and texts. Empty columns are left out. */
export function conditions(site: number): { bans: string[]; additions: number[]; texts: string[] } {
  const row = methodRow(site);
  const slots = row ? ([1, 2, 3] as const).filter((slot) => row[`ban${slot}`]) : [];
  return {
    bans: slots.map((slot) => row![`ban${slot}`]),
    additions: slots.map((slot) => row![`ban_addition${slot}`]),
    texts: slots.map((slot) => row![`bantext${slot}`]),
  };
}

/** Which conditions of a site a unit meets, and its bonus there in percent. */
export function bonusOnSite(site: number, unit: Parameters<typeof asUnit>[0], type: number) {
  const { bans, additions } = conditions(site);
  return siteBonus(bans, additions, asUnit(unit), type);
}
