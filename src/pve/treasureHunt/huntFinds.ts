import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TriggerShopLogic } from '../../shop/TriggerShopLogic';
import { showRewards } from '../../ui/widgets/showRewards';
import { type Cell, CellKind } from './huntRules';
import type { Step } from './InstanceXBLogic';

/**
 * Opens a window with what the player has found: the contents of a chest, or a shop. Returns whether his move has to
 * wait until the window is closed.
 */
export function showFind({ kind }: Cell, { finish: isRunOver, awards }: Step): boolean {
  switch (kind) {
    case CellKind.ENEMY:
      // After a victory, the move has to wait until the player returns from the battle.
      return true;
    case CellKind.CHEST:
      // At the end of a run, the result window shows the rewards.
      if (isRunOver || !awards.length) return false;
      showRewards(awards);
      return true;
    case CellKind.SHOP:
      if (!isShopOpen()) return false;
      openPanel(PanelManageIdx.INSTANCE_XB_SHOP);
      return true;
    default:
      return false;
  }
}

/** Despite its name, `getIsOpenTimesShop` returns true if no shop is open. */
export const isShopOpen = () => !TriggerShopLogic.inst.getIsOpenTimesShop();
