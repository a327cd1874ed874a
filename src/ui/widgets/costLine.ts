import { ComFunConfig } from '../../core/ComFunConfig';
import { canPay, costCount } from '../../core/costs';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import type { Callback } from '../../engine/Callback';

interface Label {
  icon: string;
  title: string;
}

/** Shows a price on `label`: the cost of one item multiplied by `pieces`. */
export function showPrice(label: Label, cost: string, pieces = 1): void {
  label.icon = ResConfig.getUItemIconUrl(cost.split(':')[1]);
  label.title = String(costCount(cost) * pieces);
}

/** Shows each item of a cost on its own label. Hides the labels that are not needed. */
export function showPrices(labels: readonly (Label & { visible: boolean })[], cost: string): void {
  const parts = splitList(cost);
  labels.forEach((label, i) => {
    label.visible = i < parts.length;
    if (label.visible) showPrice(label, parts[i]);
  });
}

/** Shows a cost together with the amount that the player owns. */
export function showCost(label: Label, cost: string): void {
  label.icon = ResConfig.getUItemIconUrl(cost.split(':')[1]);
  label.title = ComFunConfig.frameColorCurrItem2(cost);
}

/** Opens the list of sources for the item of a cost. */
export function showSource(cost: string, withCount = true, shown: Callback | null = null): void {
  const [, id, count] = cost.split(':').map(Number);
  const fields = withCount ? { itemID: id, demandNum: count } : { itemID: id };
  openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, fields, shown);
}

/** Whether the player can pay all costs (entries joined by ","). If not, shows where to get the first missing item. */
export function payOrSource(costs: string): boolean {
  const missing = splitList(costs).find((cost) => !canPay(cost));
  if (!missing) return true;
  const [, id, count] = missing.split(':').map(Number);
  if (id === GameDataConfig.RESOURCE_ID_GOLD) ManageBasis.CharData.ShowGoldInsufficientPopup(count);
  else showSource(missing);
  return false;
}
