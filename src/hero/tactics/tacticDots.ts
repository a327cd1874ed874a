import { GameLocalStorage } from '../../core/GameLocalStorage';
import { HEROES, type MethodRow, findStep, isOpen, methodRow, SITE_NUMBERS } from './tacticRows';
import { TacticalData, type TacticalInfo } from './TacticalData';
import { type Unit, bonusOnSite, conditions, unitOf, asUnit } from './siteUnits';
import { canPay } from '../../core/costs';
import { nextStep, siteId, tacticOf } from './tacticRules';
import { num } from '../../core/num';
import { siteBonus } from './siteBonus';

// Red dots of tactics: the player can upgrade or unlock something, or put a better unit on a site.

/** Argument `kind` of `isShowRedP`. */
export const ALL_TACTICS = 0;
export const ONE_TACTIC = 1;

/** Key in the local storage: locked sites whose price the player has seen. */
export const SEEN_SITES = 'TacticalRedUnlockPoint';

/** Whether tactics show a red dot. `kind`: 0 checks all tactics, 1 the tactic `tid`, 2 the site `site`. */
export function isShowRedP(kind: number, tid = 0, site = 0): boolean {
  const { inst } = TacticalData;
  if (kind === ALL_TACTICS) return inst.aryTactical.some((row) => hasRedDot(row));
  const record = inst.MapTactical[tid];
  if (!record) return false;
  return kind === ONE_TACTIC ? isHaveRedByT(record) : isHaveRedByPos(site);
}

export function getRedPByType(type: number): boolean {
  return TacticalData.inst.getAryTacticalByType(type).some((row) => hasRedDot(row));
}

function hasRedDot(row: MethodRow): boolean {
  const record = TacticalData.inst.MapTactical[row.id];
  return isOpen(row) && (record ? isHaveRedByT(record) : canPay(row.cost));
}

/** Whether the player can improve an unlocked tactic: upgrade it, unlock a site, or put a better unit on a site. */
export function isHaveRedByT(record: TacticalInfo): boolean {
  const row = methodRow(record.tid);
  if (!row || !isOpen(row)) return false;
  return (
    isCanUpgreate(record) ||
    isCanActPos(record) ||
    Object.keys(record.siteInfos).some((site) => isHaveRedByPos(Number(site)))
  );
}

export function isCanUpgreate(record: TacticalInfo): boolean {
  const row = methodRow(record.tid);
  const next = nextStep(record, findStep)?.row;
  return !!row && isOpen(row) && !!next && canPay(next.upCost);
}

/** Whether the player can unlock a further site. Sites open one after the other, with his level. */
export function isCanActPos(record: TacticalInfo): boolean {
  for (const siteNumber of SITE_NUMBERS) {
    const site = siteId(record.tid, siteNumber);
    const row = methodRow(site);
    if (!row || !isOpen(row)) return false;
    if (isCanActPosByPos(site)) return true;
  }
  return false;
}

/** Whether the player can pay for a locked site whose price he has not seen yet. */
export function isCanActPosByPos(site: number): boolean {
  const row = methodRow(site);
  const seenSites = GameLocalStorage.getJSON<number[]>(SEEN_SITES) ?? [];
  const isLocked = !TacticalData.inst.MapTactical[tacticOf(site)]?.siteInfos[site];
  return !!row && isOpen(row) && isLocked && !seenSites.includes(site) && canPay(row.cost);
}

/**
 * Whether a site (position) of a tactic has a red dot: a hero or troop type that is on no site yet could fill it, or
 * would give a higher bonus than the one there.
 */
export function isHaveRedByPos(site: number): boolean {
  const siteInfo = TacticalData.inst.MapTactical[tacticOf(site)]?.siteInfos[site];
  if (!siteInfo) return false;
  const type = Number(methodRow(site)?.type);
  const freeUnits = TacticalData.inst.freeUnitsOf(type);
  const uid = num(siteInfo.uid);
  if (!uid) return freeUnits.length > 0;
  const presentUnit = unitOf(type, uid);
  const presentBonus = presentUnit ? bonusOnSite(site, presentUnit, type).basePercent : 0;
  const { aryBan: siteConditions, aryBanAddition: bonuses } = conditions(site);
  const isBetter = (unit: Unit) => isCanUpBasePercent(presentBonus, unit, siteConditions, bonuses, type);
  return freeUnits.some(isBetter);
}

/** Whether a unit would give a higher bonus than `presentBonus` on a site with these conditions. */
export function isCanUpBasePercent(
  presentBonus: number,
  unit: Unit,
  bans: readonly string[],
  additions: readonly number[],
  type = HEROES,
): boolean {
  return siteBonus(bans, additions, asUnit(unit), type).basePercent > presentBonus;
}
