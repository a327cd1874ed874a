import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { RechargeTab } from '../core/RechargeTab';
import { BuildData } from './BuildData';
import { BuildingId } from './BuildingId';
import { RingButton } from './rules';
import { TechLogic } from './tech/TechLogic';
import { FIRST_RESEARCH_SLOT, NO_RESEARCH } from './tech/techRules';
import { toNextBuilding } from './toNextBuilding';
import { type Work, buildingWork, researchWork } from './works';

/**
 * The slots of the strip with the queues of the city. The first slots belong to construction, the others to research.
 */
const BUILDING_SLOTS = FIRST_RESEARCH_SLOT;

export const isBuildingSlot = (slot: number) => slot < BUILDING_SLOTS;

/** Slots that the player can see: two for construction, and those for research once the academy is open. */
export function countVisibleSlots(): number {
  const isAcademyOpen = !BuildData.getBuildInfoByBuildID(BuildingId.ACADEMY)?.isLockBuild;
  if (!isAcademyOpen) return BUILDING_SLOTS;
  const isSecondResearchOffered = FunctionManage.inst.IsOpen(FunctionManageIdx.PRIVILEGE);
  return BUILDING_SLOTS + (isSecondResearchOffered ? 2 : 1);
}

/** Whether the player may use the queue of a slot. The second queues need a month card or a privilege card. */
export function isQueueOpen(slot: number): boolean {
  const { m_totalManorLineNum: buildingQueues, m_totaltechLineNum: researchQueues } = BuildData.instance;
  return isBuildingSlot(slot) ? slot < buildingQueues : slot - BUILDING_SLOTS < researchQueues;
}

/** The construction or research that a slot shows; null if its queue is idle or locked. */
export function workOf(slot: number): Work | null {
  if (isBuildingSlot(slot)) {
    const landID = BuildData.instance.getBuildQueue()[slot];
    return landID === undefined ? null : buildingWork(landID);
  }
  const research = TechLogic.data.getTechQueueIdx()[slot];
  return research === NO_RESEARCH ? null : researchWork(research.techID);
}

// Taps on a slot

export function pressQueue(slot: number): void {
  if (isBuildingSlot(slot)) pressBuildingSlot(slot);
  else pressResearchSlot(slot);
}

/** Completes or speeds up the construction in a slot, and shows its building on the map. */
function pressBuildingSlot(slot: number): void {
  const landID = BuildData.instance.getBuildQueue()[slot];
  if (landID === undefined) {
    useEmptyQueue(slot);
    return;
  }
  completeOrSpeedUp(buildingWork(landID), { landID });
  // Moves the map to the building.
  GameEventManager.event(E.BUILD_SEE_BUILD_LAND, landID);
}

function pressResearchSlot(slot: number): void {
  const research = TechLogic.data.getTechQueueIdx()[slot];
  if (research === NO_RESEARCH) useEmptyQueue(slot);
  else completeOrSpeedUp(researchWork(research.techID), { techID: research.techID });
}

/** Completes work that is free to complete. For other work, opens the window to speed it up. */
function completeOrSpeedUp(work: Work | null, subject: { landID: number } | { techID: number }): void {
  if (work?.isFree) work.finishFree();
  else openPanel(P.BUILD_UPLEVEL_CD_WND, subject);
}

/** Leads the player to something that an idle queue can work on, or to what opens a locked queue. */
function useEmptyQueue(slot: number): void {
  if (!isQueueOpen(slot)) openSecondQueue();
  else if (isBuildingSlot(slot)) toNextBuilding();
  else showAcademy();
}

/** Opens the shop of the month card (a paid subscription), which opens the second queues. */
function openSecondQueue(): void {
  if (FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.RECHARGE_CARD))
    openPanel(P.RECHARGE_DLG, { tab: RechargeTab.CARDS });
}

/** Moves the view to the academy, where the player can start a research. */
function showAcademy(): void {
  const academy = BuildData.getBuildInfoByBuildID(BuildingId.ACADEMY);
  if (academy) GameEventManager.event(E.BUILD_SEE_BUILD_OPEN, [academy.landID, RingButton.SPECIAL]);
}
