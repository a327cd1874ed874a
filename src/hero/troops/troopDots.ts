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

export function getTapbool(tab: number, troop: ArmyClassData): boolean {
  return TABS[tab]?.[2](troop) ?? false;
}

export function showRedorNot(troop: ArmyClassData): boolean {
  return troop.uid > 0 && TABS.some((_tab, index) => getTapbool(index, troop));
}

export function isUpLevel(troop: ArmyClassData): boolean {
  const next = TemplateReader.getTemplateById(TemplateReader.ARMYLV, troop.lv + 1);
  return (
    isOpen(FunctionManageIdx.HOME_CAMP_LEVEL) &&
    troop.uid > 0 &&
    troop.lv < CharData.lv &&
    !!next &&
    bookExperience() >= next.exp - troop.exp
  );
}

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
