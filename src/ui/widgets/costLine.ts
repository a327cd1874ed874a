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

/** What a thing costs, or several of it. */
export function showPrice(label: Label, cost: string, pieces = 1): void {
  label.icon = ResConfig.getUItemIconUrl(cost.split(':')[1]);
  label.title = String(costCount(cost) * pieces);
}

/** Each thing of a cost on a label of its own; labels that are left over hide. */
export function showPrices(labels: readonly (Label & { visible: boolean })[], cost: string): void {
  const parts = splitList(cost);
  labels.forEach((label, i) => {
    label.visible = i < parts.length;
    if (label.visible) showPrice(label, parts[i]);
  });
}

/** A cost with what the player holds of it. */
export function showCost(label: Label, cost: string): void {
  label.icon = ResConfig.getUItemIconUrl(cost.split(':')[1]);
  label.title = ComFunConfig.frameColorCurrItem2(cost);
}

/** Where the thing of a cost is found. */
export function showSource(cost: string, withCount = true, shown: Callback | null = null): void {
  const [, id, count] = cost.split(':').map(Number);
  const fields = withCount ? { itemID: id, demandNum: count } : { itemID: id };
  openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, fields, shown);
}

/** Whether the player can pay costs (entries joined by ","); else shows where to get the first thing that is missing. */
export function payOrSource(costs: string): boolean {
  const missing = splitList(costs).find((cost) => !canPay(cost));
  if (!missing) return true;
  const [, id, count] = missing.split(':').map(Number);
  if (id === GameDataConfig.RESOURCE_ID_GOLD) ManageBasis.CharData.ShowGoldInsufficientPopup(count);
  else showSource(missing);
  return false;
}
