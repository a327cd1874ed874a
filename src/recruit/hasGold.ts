import { GameDataConfig } from '../core/GameDataConfig';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { CharData } from '../player/CharData';

/** Whether the player has enough gold. If not, shows where to get it. */
export function hasGold(amount: number): boolean {
  const gold = GameDataConfig.RESOURCE_ID_GOLD;
  if (CharData.getResValue(gold) >= amount) return true;
  openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: gold, demandNum: amount });
  return false;
}
