import { ComFunConfig } from '../../core/ComFunConfig';
import { TacticalData, type TacticalInfo } from './TacticalData';
import { bonusOnSite } from './siteUnits';
import { findStep, methodRow, SITE_NUMBERS } from './tacticRows';
import { grantFactor, siteId, stepKey } from './tacticRules';
import { num } from '../../core/num';

// Attributes that the sites (positions for one unit) of tactics give.

/** An attribute that a tactic gives for the hero or troop type on one of its sites (positions for one unit). */
export interface TacticalGrant {
  name: string;
  Per: number;
  base: number;
  type?: string;
}

/**
 * Attributes that a site (position for one unit) of a tactic gives. The bonus of the unit there and the level of the
 * tactic (`record`) raise the values of the table. A preview for a unit that is not there yet has no `record`.
 */
export function getAryProp(
  attributesText: string,
  { basePercent: unitBonus = 0 }: { basePercent?: number },
  record: TacticalInfo | null = null,
  site = 0,
): TacticalGrant[] {
  const isSiteEmpty = !!record && !(num(record.siteInfos[site]?.uid) > 0);
  if (isSiteEmpty) return [];
  const levelBonus = record ? (findStep(stepKey(record))?.addition ?? 0) : 0;
  return raisedAttributes(attributesText, grantFactor(unitBonus, levelBonus));
}

/** Sums up the attributes of all sites (positions) of a tactic, also of another player. */
export function getAryPropByTactical(record: TacticalInfo | null | undefined): TacticalGrant[] {
  if (!record) return [];
  const grants = SITE_NUMBERS.flatMap((siteNumber) => grantsOfSite(record, siteId(record.tid, siteNumber)));
  return addUp(grants);
}

/** Attributes that the unit on a site (position) of a tactic gives; none if the site is empty. */
function grantsOfSite(record: TacticalInfo, site: number): TacticalGrant[] {
  const row = methodRow(site);
  const unit = record.siteInfos[site];
  if (!row || !unit || !num(unit.uid)) return [];
  // `updateConditon` has stored the bonus of the player's own unit, which also considers its quality. Records of other
  // players lack the quality.
  const { inst } = TacticalData;
  const isOwnTactic = record === inst.MapTactical[record.tid];
  const stored = isOwnTactic ? inst.getBanCondition(site) : null;
  const { basePercent } = stored?.data ? stored : bonusOnSite(site, unit, row.type);
  return getAryProp(row.prop, { basePercent }, record, site);
}

/** Reads the attributes of a site, and raises their fixed amounts. Percentages stay as they are. */
function raisedAttributes(attributesText: string, factor: number): TacticalGrant[] {
  return Object.entries(ComFunConfig.StringToAttributes(attributesText)).map(([name, { Per, base, type }]) => ({
    name,
    Per,
    base: Math.floor(base * factor),
    ...(type ? { type } : {}),
  }));
}

/** Sums up attributes of the same name and type. */
function addUp(grants: readonly TacticalGrant[]): TacticalGrant[] {
  const sums = new Map<string, TacticalGrant>();
  for (const grant of grants) {
    const key = `${grant.name}_${grant.type ?? ''}`;
    const sum = sums.get(key);
    if (sum) {
      sum.Per += grant.Per;
      sum.base += grant.base;
    } else sums.set(key, grant);
  }
  return [...sums.values()];
}
