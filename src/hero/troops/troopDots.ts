import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import type { ArmyClassData } from './ArmyClassData';
import { bookExperience } from '../heroes/heroLevels';
import { getIsFive } from './ownTroops';
import { isCanUpRfresh } from './troopRefinement';
import { isCanUpStar } from './troopStars';
import { isCanSup } from './troopSupport';
import { hasFreeCard, hasFreePlace } from '../wornCards';

/**
 * Tabs of the troop page: id of the title's text, id of the game feature that unlocks the tab, and whether the tab has
 * a red dot.
 */
const TABS: readonly [title: number, gate: FunctionManageIdx, hasRedDot: (troop: ArmyClassData) => boolean][] = [
  [Text.UPGRADE, FunctionManageIdx.HOME_CAMP_LEVEL, (troop) => isUpLevel(troop)],
  [Text.STARS, FunctionManageIdx.HOME_CAMP_UPSTAR, (troop) => isCanUpStar(troop)],
  [212218, FunctionManageIdx.HOME_CAMP_REFREMENT, (troop) => isCanUpRfresh(troop)],
  [212219, FunctionManageIdx.HOME_CAMP_SUP, (troop) => getIsFive(troop.id) && isCanSup(troop)],
  [Text.PHANTOMS, FunctionManageIdx.ARMY_PHANTOM, (troop) => isPhantomRedp(troop)],
];

/** Whether a tab of the troop page has a red dot. */
export function getTapbool(tab: number, troop: ArmyClassData): boolean {
  return TABS[tab]?.[2](troop) ?? false;
}

/** Whether any tab of the player's troop type has a red dot. */
export function showRedorNot(troop: ArmyClassData): boolean {
  return troop.uid > 0 && TABS.some((_tab, index) => getTapbool(index, troop));
}

/** Whether the player has enough experience books for the next level of a troop type. */
export function isUpLevel(troop: ArmyClassData): boolean {
  const nextLevel = TemplateReader.getTemplateById(TemplateReader.ARMYLV, troop.lv + 1);
  const isOwned = troop.uid > 0;
  // The player's own level limits that of his troops.
  const canRise = !!nextLevel && troop.lv < CharData.lv;
  if (!isOpen(FunctionManageIdx.HOME_CAMP_LEVEL) || !isOwned || !canRise) return false;
  return bookExperience() >= nextLevel.exp - troop.exp;
}

/** Whether the troop type can wear another phantom card, and the player has a free one that suits it. */
export function isPhantomRedp(troop: ArmyClassData): boolean {
  return (
    isOpen(FunctionManageIdx.ARMY_PHANTOM) &&
    hasFreePlace(troop) &&
    hasFreeCard({ id: troop.id, potential: troop.quality }, 'army')
  );
}

/** Tabs that the troop page shows, each as "title:tab". */
export function btnCampLV(_troop: ArmyClassData): string[] {
  return TABS.flatMap(([title, gate], tab) => (isOpen(gate) ? [`${title}:${tab}`] : []));
}
