import { BattleType } from '../../core/BattleType';
import { TemplateReader } from '../../core/TemplateReader';
import { BagData } from '../../items/BagData';
import { type RewardsReply } from '../CampaginLogic';

/** A reward in the window after a victory. `first3Star`: it is for the first victory with three stars. */
export type Drop = ReturnType<typeof BagData.ItemTemplateDataToArray>[number] & { first3Star?: boolean };

/** Marks the rewards for the first victory with three stars, and moves them to the front. */
export function markFirstStars(drops: Drop[], reply: RewardsReply): Drop[] {
  if (reply.type !== BattleType.COMBAT_TYPE_FB_YXSL || reply.star !== 3) return drops;
  const row = TemplateReader.getTemplateById(TemplateReader.FB_HEROCINST, reply.instId);
  for (const { itemID, itemNum } of BagData.ItemTemplateDataToArray(row?.firstStarReward)) {
    // The same reward can occur twice, so each one is marked only once.
    const unmarkedDrops = drops.filter((drop) => !drop.first3Star);
    const drop = unmarkedDrops.find((candidate) => candidate.itemID === itemID && candidate.itemNum === itemNum);
    if (drop) drop.first3Star = true;
  }
  return [...drops.filter((drop) => drop.first3Star), ...drops.filter((drop) => !drop.first3Star)];
}
