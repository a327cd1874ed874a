import { prompt } from '../../core/prompt';
import { TacticalData, type TacticalInfo } from './TacticalData';
import { TacticalLogic } from './TacticalLogic';
import type { TextId } from '../../core/texts';
import { uidAt } from './tacticParts';
import { HEROES, TROOPS, methodRow } from './tacticRows';
import { TemplateReader } from '../../core/TemplateReader';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import type { ArmyClassData } from '../troops/ArmyClassData';
import { siteBonus } from './siteBonus';
import { type Unit, asUnit, conditions } from './siteUnits';

const NO_EMPTY_SITE_TEXTS = { [HEROES]: 212044, [TROOPS]: 212055 } as Record<number, TextId>;

/** Puts the best units on the tactic's empty sites (positions). Units that are on a site already stay there. */
export function fillEmptySites(record: TacticalInfo, type: number): void {
  const { inst } = TacticalData;
  const emptySites = Object.keys(record.siteInfos)
    .map(Number)
    .filter((site) => !uidAt(record, site))
    .sort((a, b) => a - b);
  if (!emptySites.length) {
    prompt(NO_EMPTY_SITE_TEXTS[type]);
    return;
  }
  const heroInfos = fillSites(emptySites, inst.freeUnitsOf(type), sortForSite);
  TacticalLogic.sendTacticalReplaceAllHeroReq({ tid: record.tid, heroInfos });
}

/**
 * Chooses the best free hero or troop type for every empty site (position for one unit) of a tactic. Returns the uids
 * of the chosen units by site.
 */
export function fillSites<T extends { uid: number }>(
  sites: readonly number[],
  units: readonly T[],
  bestFor: (site: number, free: T[]) => T[],
): Record<string, number> {
  let freeUnits = [...units];
  const chosenUnits: Record<string, number> = {};
  for (const site of sites) {
    const [best] = bestFor(site, freeUnits);
    if (!best) continue;
    chosenUnits[site] = best.uid;
    freeUnits = freeUnits.filter((unit) => unit !== best);
  }
  return chosenUnits;
}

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
