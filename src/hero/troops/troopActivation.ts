import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { TechLogic } from '../../home/TechLogic';
import { CharData } from '../../player/CharData';

type Id = number | string;

const ITEM = 3;
const TECHNOLOGY = 6;

/** A way to activate a troop type: with an item, or with a level of a technology. */
export interface ActivationCost {
  itemType: number;
  itemId: number;
  itemNum: number;
}

export function beActived(row: { active?: unknown }): ActivationCost[] {
  return splitList(row.active).map((entry) => {
    const [itemType, itemId, itemNum] = entry.split(':').map(Number);
    return { itemType, itemId, itemNum };
  });
}

export function canActive(costs: readonly ActivationCost[]): boolean {
  for (const { itemType, itemId, itemNum } of costs) {
    if (itemType === ITEM && CharData.getResValue(itemId) >= itemNum) return true;
    if (itemType !== TECHNOLOGY) continue;
    const level = TemplateReader.getTemplateById(TemplateReader.TECH_PROGRESS, itemId);
    if (!level) return false;
    if (TechLogic.data.getTechLevel(level.parent) >= itemNum) return true;
  }
  return false;
}

/** Ids of the troop types by the item that activates them. */
export function troopsByItem(): Record<string, number> {
  return Object.fromEntries(
    TemplateReader.getTemplateArray(TemplateReader.ARMY).flatMap((row) =>
      beActived(row)
        .filter((cost) => cost.itemType === ITEM)
        .map((cost) => [cost.itemId, row.id]),
    ),
  );
}

/** Whether this item is the only thing that the player lacks to activate a troop type. */
export function getShopItem(itemId: Id): boolean {
  const row = TemplateReader.getTemplateById(TemplateReader.ARMY, troopsByItem()[itemId]);
  const costs = row ? beActived(row) : [];
  const wanted = costs.find((cost) => cost.itemId === Number(itemId));
  const other = costs.find((cost) => cost !== wanted);
  return (
    !!wanted &&
    !!other &&
    CharData.getResValue(wanted.itemId) < wanted.itemNum &&
    CharData.getResValue(other.itemId) >= other.itemNum
  );
}

export function getFragmentNum(row: { needSoul?: Id }): number {
  return CharData.getResValue(row.needSoul ?? 0);
}
