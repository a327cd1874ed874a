import { getActivityGodRecruitArmyID, getActivityTimelimitRecruitArmyID } from '../activity/featured';
import { TemplateReader } from '../core/TemplateReader';
import { poolPlayer } from './poolContents';
import { Choice, wishBoxes, BoxId } from './wishBoxes';
import { UnitGrade } from './poolRules';
import { poolTables } from './poolTables';
import { PubTab } from './PubTab';

/** Boxes of the senior troop pool, by the `quality` of the troop types. */
const SENIOR_TROOP_BOXES: Record<number, number> = {
  [UnitGrade.S]: BoxId.SENIOR_TROOPS_S,
  [UnitGrade.SS]: BoxId.SENIOR_TROOPS_SS,
  [UnitGrade.SSS]: BoxId.SENIOR_TROOPS_SSS,
};

/**
 * Heroes or troop types that the player can wish for, by the id of their box (a box has those of one grade); null for a
 * pool without wishes. `choice` says what a box has in place of a hero whom the player chooses permanently.
 */
export function getWishKaku(tab: PubTab, choice: Choice = Choice.CHOSEN): Map<number, number[]> | null {
  const candidates = wishBoxes(poolTables(), poolPlayer(), tab, choice);
  if (tab === PubTab.Army_Senior && candidates) addFeaturedTroops(candidates);
  return candidates;
}

/** Adds the troop types that running events feature to their boxes in the senior troop pool. */
function addFeaturedTroops(candidates: Map<number, number[]>): void {
  const featuredTroops = [getActivityGodRecruitArmyID(), getActivityTimelimitRecruitArmyID()];
  for (const troop of featuredTroops) {
    const quality = Number(TemplateReader.getTemplateById(TemplateReader.ARMY, troop)?.quality);
    const box = SENIOR_TROOP_BOXES[quality];
    // The event does not run, or features no troop type that has a box.
    if (!box) continue;
    const troopsInBox = candidates.get(box) ?? [];
    if (!troopsInBox.includes(troop)) candidates.set(box, [...troopsInBox, troop]);
  }
}
