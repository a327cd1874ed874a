import { GameDataConfig } from '../core/GameDataConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { CampData } from '../hero/troops/CampData';
import { BagData } from '../items/BagData';
import { itemRow } from '../items/itemRow';

const TO_UNLOCK_TEXT = 901044;
const TO_NEXT_STAR_TEXT = 901045;

/**
 * Id of the troop that a reward unlocks or upgrades. Such a reward is called a standard; for other rewards returns 0.
 */
export function troopOf(reward: string): number {
  const item = itemRow(reward.split(':')[1]);
  return item?.type === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT ? Number(item.data.split(':')[0]) : 0;
}

export const isMissingTroop = (troop: number): boolean => !!troop && CampData.inst.getCamp(troop)?.islock !== 1;

/**
 * Standards are items that unlock a troop, or raise its star. Says how many more the player needs, if `reward`
 * ("type:id:count") is a standard; empty if he has enough.
 */
export function missingStandards(reward: string): string {
  const troop = troopOf(reward);
  if (!troop) return '';
  const [, standard] = reward.split(':');
  const owned = BagData.inst.getItemNum(Number(standard));
  if (isMissingTroop(troop)) {
    const row = TemplateReader.getTemplateById(TemplateReader.ARMY, troop);
    const missing = standardsToUnlock(row?.active, standard) - owned;
    return missing > 0 ? TemplateReader.getLanguageById2(TO_UNLOCK_TEXT, missing, row?.name) : '';
  }
  const missing = standardsForNextStar(troop) - owned;
  return missing > 0 ? TemplateReader.getLanguageById2(TO_NEXT_STAR_TEXT, missing) : '';
}

/** Reads how many items with the id `standard` a troop costs. `price` is "type:id:count,…". */
function standardsToUnlock(price: unknown, standard: string): number {
  const entry = splitList(price).find((text) => text.split(':')[1] === standard);
  return Number(entry?.split(':')[2] ?? 0);
}

function standardsForNextStar(troop: number): number {
  const troopData = CampData.inst.getCamp(troop)!;
  const nextStar = TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, troopData.star + 1);
  return CampData.inst.getArmySoulNum(troopData, nextStar);
}
