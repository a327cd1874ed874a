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

/** Says how many more standards the player needs to unlock a troop, or for its next star; empty if he has enough. */
export function missingStandards(reward: string): string {
  const troop = troopOf(reward);
  if (!troop) return '';
  const item = reward.split(':')[1];
  const troopData = CampData.inst.getCamp(troop);
  const row = TemplateReader.getTemplateById(TemplateReader.ARMY, troop);
  const owned = BagData.inst.getItemNum(Number(item));
  if (isMissingTroop(troop)) {
    const entry = splitList(row?.active).find((text) => text.split(':')[1] === item);
    const missing = Number(entry?.split(':')[2] ?? 0) - owned;
    return missing > 0 ? TemplateReader.getLanguageById2(TO_UNLOCK_TEXT, missing, row?.name) : '';
  }
  const missing =
    CampData.inst.getArmySoulNum(
      troopData!,
      TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, troopData!.star + 1),
    ) - owned;
  return missing > 0 ? TemplateReader.getLanguageById2(TO_NEXT_STAR_TEXT, missing) : '';
}
