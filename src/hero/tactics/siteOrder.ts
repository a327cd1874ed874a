import { TemplateReader } from '../../core/TemplateReader';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import type { ArmyClassData } from '../troops/ArmyClassData';
import { TacticalData } from './TacticalData';
import { siteBonus } from './siteBonus';
import { type Unit, asUnit, conditions } from './siteUnits';
import { HEROES, TROOPS, methodRow } from './tacticRows';

/** Sorts heroes or troop types for a site (position) of a tactic, the best first. */
export function sortForSite(site: number, units: readonly Unit[]): Unit[] {
  const isForHeroes = Number(methodRow(site)?.type) === HEROES;
  return isForHeroes ? sortHero(site, units as HeroDataClass[]) : sortArmy(site, units as ArmyClassData[]);
}

function sortHero(site: number, heroes: readonly HeroDataClass[]): HeroDataClass[] {
  const qualityOf = ({ id }: HeroDataClass) =>
    Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.potential);
  return sortUnits(site, heroes, HEROES, qualityOf);
}

function sortArmy(site: number, troops: readonly ArmyClassData[]): ArmyClassData[] {
  return sortUnits(site, troops, TROOPS, ({ quality }) => quality);
}

/**
 * Units that are on no site yet come first, then those with the highest bonus on this site, then those of the highest
 * quality.
 */
function sortUnits<T extends Unit>(site: number, units: readonly T[], type: number, qualityOf: (unit: T) => number) {
  const { aryBan: arySortBan, aryBanAddition: arySortBanAddition } = conditions(site);
  const bonusOf = (unit: T) => siteBonus(arySortBan, arySortBanAddition, asUnit(unit), type).basePercent;
  const siteByUnit = TacticalData.inst.siteByUnit(type);
  const isUsed = (unit: T) => Number(siteByUnit[unit.uid] > 0);
  return [...units].sort(
    (a, b) => isUsed(a) - isUsed(b) || bonusOf(b) - bonusOf(a) || qualityOf(b) - qualityOf(a) || a.id - b.id,
  );
}
