import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { openPanel } from './openPanel';

/** Whether the player can pay costs (entries joined by ","); else shows where to get the first thing that is missing. */
export function payOrSource(costs: string): boolean {
  for (const cost of splitList(costs)) {
    const [, id, count] = cost.split(':').map(Number);
    if (ComFunConfig.getOwned(id) >= count) continue;
    if (id === GameDataConfig.RESOURCE_ID_GOLD) ManageBasis.CharData.ShowGoldInsufficientPopup(count);
    else openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: id });
    return false;
  }
  return true;
}
