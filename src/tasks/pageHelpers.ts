import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { SysGameConfig } from '../core/SysGameConfig';
import type { Page } from '../ui/framework/Page';

// Functions that the pages of the task dialog share.

/** Calls `method` when the player's level changes. */
export function onLevelChange(page: Page, method: () => void): void {
  GameEventManager.on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, page, ({ resID }: { resID: number }) => {
    if (resID === SysGameConfig.PLAYER_ATTR_LV) method.call(page);
  });
}

/** Opens the panel in which the task can be done. */
export function openTaskPanel({ pl_id, pl_param }: { pl_id: string; pl_param: string }, page: Page): void {
  if (pl_id) ManageBasis.PanelManage.Jump(pl_id, pl_param, page);
}
