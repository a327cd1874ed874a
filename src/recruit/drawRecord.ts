import { getNeedItemID, getNeedItemValue, getExchangeItemNeedValue } from './drawCosts';
import { isFree } from './freeDraws';
import { ActivityLogic } from '../activity/ActivityLogic';
import { GameDataConfig } from '../core/GameDataConfig';
import { itemName } from '../core/names';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import type { CountedItem, DrawRecord } from '../platform/QF_DataStatistics';
import { CharData } from '../player/CharData';
import { soulsOf } from '../ui/widgets/rewardSouls';
import { PubTab } from './PubTab';
import { type Drawn, isDuplicate } from './drawnReward';

// Creates the analytics records of draws.

/** Names of the pools in the analytics. */
const POOL_NAMES: Partial<Record<PubTab, string>> = {
  [PubTab.Senior]: '酒馆高级',
  [PubTab.Normal]: '酒馆普通',
  [PubTab.Army_Senior]: '侍卫高级',
  [PubTab.Army_Normal]: '侍卫普通',
  [PubTab.HERORECUIT]: '限时神将',
  [PubTab.God]: '神将招募',
};
const { COST_TYPE_ITEM, COST_TYPE_HERO, COST_TYPE_ARMY, RESOURCE_ID_GOLD } = GameDataConfig;

const ownedCount = (id: number) => CharData.getResValue(id);
/** Entry of a record about `count` items that were spent or won. The player has `after` of them afterwards. */
export const countedItem = (id: number, count: number, after = ownedCount(id)): CountedItem => ({
  type: COST_TYPE_ITEM,
  id,
  name: itemName(id),
  num: count,
  after_num: after,
});

/**
 * Creates the analytics record of a draw. Called when the request is sent, because the draw changes the price and the
 * number of items.
 */
export function initTurnplate(tab: PubTab, buyType: number, times: number): DrawRecord {
  const event =
    tab === PubTab.HERORECUIT ? ActivityLogic.inst.getDataByPanelID(PanelManageIdx.ACTIVITY_HERO_RECRUIT) : null;
  return {
    turnplate_type: POOL_NAMES[tab] ?? '',
    turnplate_id: String(event?.nTemplateIdx ?? 1),
    turnplate_times: times,
    turnplate_total_times: 0,
    turnplate_result: [],
    turnplate_cost: costOfDraw(tab, buyType),
  };
}

/** What a draw costs: items for draws, and gold for those that the player is missing. */
function costOfDraw(tab: PubTab, buyType: number): CountedItem[] {
  const item = getNeedItemID(tab, buyType);
  const needed = getNeedItemValue(tab, buyType);
  const owned = ownedCount(item);
  if (isFree(tab, buyType)) return [countedItem(item, 0)];
  if (owned >= needed) return [countedItem(item, needed, owned - needed)];
  const gold = countedItem(RESOURCE_ID_GOLD, getExchangeItemNeedValue(tab, buyType));
  return owned ? [countedItem(item, owned), gold] : [gold];
}

/**
 * Adds the results of a draw to its analytics record. `gifts` are further rewards "type:id:count", and `total` is the
 * number of draws that the player has made from the pool.
 */
export function completeRecord(
  record: DrawRecord,
  rewards: readonly Drawn[],
  gifts: readonly string[],
  total: number,
): void {
  record.turnplate_total_times = total;
  const wonGifts = gifts.map((gift) => {
    const [, id, count] = gift.split(':').map(Number);
    return countedItem(id, count);
  });
  record.turnplate_result = [...rewards.flatMap(getTurnplateResult), ...wonGifts];
}

/** Entry of the analytics record for a drawn reward. */
function getTurnplateResult(drawn: Drawn): CountedItem[] {
  const { itemType, itemId, itemNum } = drawn;
  if (itemType === COST_TYPE_ITEM) return [countedItem(itemId, itemNum)];
  const kind = GameDataConfig.formatCostType(itemType);
  if (kind !== COST_TYPE_HERO && kind !== COST_TYPE_ARMY) return [];
  // The player receives souls in place of a hero or troop type that he already has.
  if (isDuplicate(drawn)) {
    const { itemID: soul, itemValue: soulCount } = soulsOf(itemType, itemId, itemNum);
    return [countedItem(soul, soulCount)];
  }
  const table = kind === COST_TYPE_HERO ? TemplateReader.HERO : TemplateReader.ARMY;
  const unitName = TemplateReader.getTemplateById(table, itemId)?.name ?? '';
  return [{ type: itemType, id: itemId, name: unitName, num: itemNum, after_num: itemNum }];
}
