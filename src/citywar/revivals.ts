import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';
import { revivalCost } from './rules';

/** How often a group may rise in one war, and whether a higher VIP level allows more. */
export function revivalLimit(battleType: number): { most: number; canGrow: boolean } {
  if (TemplateReader.getTemplateById(TemplateReader.FORMATION, battleType)?.allowRebirth !== 1)
    return { most: 0, canGrow: false };
  const most = TemplateReader.getTemplateById(TemplateReader.VIP, CharData.vipLv)?.rebirthCount ?? 0;
  const canGrow = TemplateReader.getTemplateArray(TemplateReader.VIP).some((row) => row.rebirthCount > most);
  return { most, canGrow };
}

export const hasFallenIn = (group: PlayerGroupsItemData, cityId: number): boolean =>
  group.nState === HeroState.CITY_WAR && group.nStateSecond === HeroCityWarState.DEAD && group.getCityID() === cityId;

export const costOf = (group: PlayerGroupsItemData, prices: string): number =>
  revivalCost(prices, group.getRebirthValue(), group.aryValidHeroID.length);

/** Whom the items at hand revive, in the order of the list: what one cannot have the next may get. */
export function revivalPlan(
  fallen: readonly PlayerGroupsItemData[],
  held: number,
  most: number,
  prices: string,
): { groups: PlayerGroupsItemData[]; total: number } {
  const groups: PlayerGroupsItemData[] = [];
  let total = 0;
  for (const group of fallen) {
    const cost = costOf(group, prices);
    if (total + cost > held || group.getRebirthValue() >= most) continue;
    groups.push(group);
    total += cost;
  }
  return { groups, total };
}
