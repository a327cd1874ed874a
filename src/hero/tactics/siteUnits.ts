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

/**
 * The conditions ("ban") of a site, with the bonus that each gives in ten-thousandths, and their texts. Empty columns
 * are left out.
 */
export function conditions(site: number): { aryBan: string[]; aryBanAddition: number[]; texts: string[] } {
  const row = methodRow(site);
  const slots = row ? ([1, 2, 3] as const).filter((slot) => row[`ban${slot}`]) : [];
  return {
    aryBan: slots.map((slot) => row![`ban${slot}`]),
    aryBanAddition: slots.map((slot) => row![`ban_addition${slot}`]),
    texts: slots.map((slot) => row![`bantext${slot}`]),
  };
}

/** Which conditions of a site a unit meets, and its bonus there in percent. */
export function bonusOnSite(site: number, unit: Parameters<typeof asUnit>[0], type: number) {
  const { aryBan, aryBanAddition } = conditions(site);
  return siteBonus(aryBan, aryBanAddition, asUnit(unit), type);
}
