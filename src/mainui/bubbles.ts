import { isOpen } from '../core/FunctionManage';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { BuildData } from '../home/BuildData';
import { ManorLogic } from '../home/ManorLogic';
import { ArenaLogic } from '../pvp/arena/ArenaLogic';
import { InstanceListLogic } from '../pve/InstanceListLogic';
import { InnLogic } from '../recruit/InnLogic';
import { PubLogic } from '../recruit/PubLogic';
import { GuideLogic } from '../tasks/tutorial/GuideLogic';
import { WorldMapData } from '../worldmap/WorldMapData';

/** Bubble for a running crusade (a planned attack on a city by the player's legion). Not in the bubble table. */
export const BUBBLE_ID_TF_ING = 99;
/** Bubble for the beginning or end of the free trial of the privilege card. Not in the bubble table. */
export const BUBBLE_ID_PRIVILEGE = 98;

/** Conditions of the suggestions, by their id in the bubble table. */
const BUBBLE_CONDITIONS: Record<number, () => unknown> = {
  1: () => (isOpen(F.HOME_PUB) && PubLogic.isShowRedDot()) || InnLogic.isShowRedDot(),
  2: () => isOpen(F.BUILD_QUENUE_OPEN) && ManorLogic.getBuildQueUseNum(),
  3: () => GuideLogic.isShowRedPoint,
  4: () => BuildData.instance.getLandList().some((land) => land.isHarvest() && land.isProduceFull()),
  5: () => isOpen(F.HOME_BATTLE) && InstanceListLogic.inst.isShowRedDot(),
  6: () => isOpen(F.HOME_TECH) && BuildData.getTechQueUseNum(),
  7: () => isOpen(F.HOME_ARENA) && ArenaLogic.isShowRedDot(),
  8: () => WorldMapData.getIsCityClearance(),
};

/** Whether the suggestion of the bubble applies: there is something to do. */
export function isBubbleUseful(id: number): boolean {
  return !!BUBBLE_CONDITIONS[id]?.();
}
