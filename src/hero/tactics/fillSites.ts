import { prompt } from '../../core/prompt';
import { TacticalData, type TacticalInfo } from './TacticalData';
import { TacticalLogic } from './TacticalLogic';
import type { TextId } from '../../core/texts';
import { sortForSite } from './siteOrder';
import { uidAt } from './tacticParts';
import { HEROES, TROOPS } from './tacticRows';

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
