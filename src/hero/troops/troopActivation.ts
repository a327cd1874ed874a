import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { TechLogic } from '../../home/tech/TechLogic';
import { CharData } from '../../player/CharData';

type Id = number | string;

const ITEM = 3;
const TECHNOLOGY = 6;

/** A way to activate a troop type: with `itemNum` items, or with level `itemNum` of a technology. */
export interface ActivationCost {
  itemType: number;
  /** Id of the item, or of a step of the technology. */
  itemId: number;
  itemNum: number;
}

/** Reads the ways to activate a troop type from the table: "type:id:number,…". */
export function beActived(row: { active?: unknown }): ActivationCost[] {
  return splitList(row.active).map((entry) => {
    const [itemType, itemId, itemNum] = entry.split(':').map(Number);
    return { itemType, itemId, itemNum };
  });
}

/** Whether the player can activate a troop type now. One of the ways is enough. */
export function canActive(costs: readonly ActivationCost[]): boolean {
  for (const { itemType, itemId, itemNum: needed } of costs) {
    if (itemType === ITEM) {
      const owned = CharData.getResValue(itemId);
      if (owned >= needed) return true;
    } else if (itemType === TECHNOLOGY) {
      const technologyStep = TemplateReader.getTemplateById(TemplateReader.TECH_PROGRESS, itemId);
      // A technology that the table does not contain also rules out the ways listed after it.
      if (!technologyStep) return false;
      const level = TechLogic.data.getTechLevel(technologyStep.parent);
      if (level >= needed) return true;
    }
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
  const cost = costs.find((entry) => entry.itemId === Number(itemId));
  const otherCost = costs.find((entry) => entry !== cost);
  if (!cost || !otherCost) return false;
  const hasEnough = (entry: ActivationCost) => CharData.getResValue(entry.itemId) >= entry.itemNum;
  return !hasEnough(cost) && hasEnough(otherCost);
}

/** How many fragments of a troop type the player has. */
export function getFragmentNum(row: { needSoul?: Id }): number {
  return CharData.getResValue(row.needSoul ?? 0);
}
