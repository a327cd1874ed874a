import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Callback } from '../../engine/Callback';
import type { MarchingClass } from './MarchingClass';
import { ResouMapLogic } from '../ResouMapLogic';
import { BOSS_KEY, MarchKind, MarchStatus } from '../rules';
import { shownVariant, TREASURE_VARIANT } from '../shownMap';

/**
 * Opens the window for a march that the player has chosen on the map. For a march that gathers, and for other players'
 * marches that stay on a cell, that is the window of the cell, which the reply to a request opens. `speedsUp`: also
 * opens the options for speeding up the march, if it is moving.
 */
export function openMarchWindow(march: MarchingClass, speedsUp: boolean): void {
  const { heroUIdsStr, status } = march;
  const cell = march.aimsData.point;
  const isGathering = status === MarchStatus.COLLECTS;
  if (isGathering) ResouMapLogic.sendGetCollectResourceInfo(cell.x, cell.y);
  else if (hasOrderButtons(march)) openOrders(march, speedsUp);
  else if (isStill(march)) ResouMapLogic.sendGetSpaceInfo(cell);
  else openPanel(PanelManageIdx.RMAP_MATCHING_INFO, { heroUIdsStr });
}

/**
 * Whether a march has the window with buttons for orders. In the king war all marches have it. On the treasure map only
 * the player's own marches, moving carts and the moving boss have it.
 */
function hasOrderButtons(march: MarchingClass): boolean {
  const isKingWar = shownVariant() !== TREASURE_VARIANT;
  const isCartOrBoss = march.marchingType === MarchKind.ESCORT || march.heroUIdsStr === BOSS_KEY;
  return isKingWar || march.IsMy() || (isCartOrBoss && !isStill(march));
}

/** Whether a march stays on a cell, openly or in ambush. */
function isStill({ status }: MarchingClass): boolean {
  return status === MarchStatus.STATIONED || status === MarchStatus.AMBUSHES;
}

function openOrders(march: MarchingClass, speedsUp: boolean): void {
  const whenOpen = speedsUp && !isStill(march) ? Callback.of(null, openSpeedUp) : null;
  openPanel(PanelManageIdx.RMAP_MARCHING_FOLLOW_INFO, { heroUIdsStr: march.heroUIdsStr }, whenOpen);
}

/** Opens the speed-up options in the window with the orders. */
function openSpeedUp(panel: unknown, isOpen: boolean): void {
  if (isOpen) ManageBasis.PanelManage.getPanelById(PanelManageIdx.RMAP_MARCHING_FOLLOW_INFO, false)?.AccelerateCall();
}
