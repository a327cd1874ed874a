import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';
import { revivalCost } from './rules';

/** How often a group can be revived in one war (`most`), and whether a higher VIP level allows more. */
export function revivalLimit(battleType: number): { most: number; canGrow: boolean } {
  if (TemplateReader.getTemplateById(TemplateReader.FORMATION, battleType)?.allowRebirth !== 1)
    return { most: 0, canGrow: false };
  const most = TemplateReader.getTemplateById(TemplateReader.VIP, CharData.vipLv)?.rebirthCount ?? 0;
  const canGrow = TemplateReader.getTemplateArray(TemplateReader.VIP).some((row) => row.rebirthCount > most);
  return { most, canGrow };
}

export const hasFallenIn = (group: PlayerGroupsItemData, cityId: number): boolean =>
  group.nState === HeroState.CITY_WAR && group.nStateSecond === HeroCityWarState.DEAD && group.getCityID() === cityId;

/** Number of items that the next revival of a group costs. */
export const costOf = (group: PlayerGroupsItemData, prices: string): number =>
  revivalCost(prices, group.getRebirthValue(), group.aryValidHeroID.length);

/**
 * Chooses the fallen groups that the player's items can revive, in the order of the list. A group that costs more than
 * the remaining items is skipped, because a cheaper group after it may still be affordable.
 */
export function revivalPlan(
  fallen: readonly PlayerGroupsItemData[],
  itemCount: number,
  mostRevivals: number,
  prices: string,
): { groups: PlayerGroupsItemData[]; total: number } {
  const groups: PlayerGroupsItemData[] = [];
  let total = 0;
  for (const group of fallen) {
    const cost = costOf(group, prices);
    const isTooExpensive = total + cost > itemCount;
    const hasRevivalsLeft = group.getRebirthValue() < mostRevivals;
    if (isTooExpensive || !hasRevivalsLeft) continue;
    groups.push(group);
    total += cost;
  }
  return { groups, total };
}
