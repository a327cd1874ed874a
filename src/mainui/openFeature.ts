import { ManageBasis } from '../core/ManageBasis';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import type { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { Callback } from '../engine/Callback';
import { openPanel } from '../ui/widgets/openPanel';
import { prompt } from '../ui/widgets/prompt';

const NOT_OPEN = 105211;

/** Opens the screen behind a button of the main interface; one that the game does not have yet is told to be closed. */
export function openFeature(id: PanelManageIdx, fields: Record<string, unknown> = {}, shown: Callback | null = null): boolean {
  if (ManageBasis.PanelManage.getPanelData(id)) return openPanel(id, fields, shown);
  prompt(NOT_OPEN);
  return false;
}

/** The tutorial waits for this screen to show. */
export function guideStep(): Callback | null {
  return SysGameConfig.GUIDE_ONGOING ? Callback.of(null, nextGuideStep) : null;
}

export function nextGuideStep(): void {
  if (SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
}
