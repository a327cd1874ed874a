import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { SysGameConfig } from '../core/SysGameConfig';
import type { Page } from '../ui/framework/Page';

// What the pages of the task dialog have in common.

/** Runs when the player has a new level. */
export function onLevel(page: Page, method: () => void): void {
  GameEventManager.on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, page, ({ resID }: { resID: number }) => {
    if (resID === SysGameConfig.PLAYER_ATTR_LV) method.call(page);
  });
}

/** Leads to where a task is done. */
export function follow({ pl_id, pl_param }: { pl_id: string; pl_param: string }, page: Page): void {
  if (pl_id) ManageBasis.PanelManage.Jump(pl_id, pl_param, page);
}
