import { ActivityLogic } from '../activity/ActivityLogic';
import { GameDataConfig } from '../core/GameDataConfig';
import { itemName } from '../core/names';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import type { CountedItem, DrawRecord } from '../platform/QF_DataStatistics';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { soulsOf } from '../ui/widgets/rewardSouls';
import type { PubLogic } from './PubLogic';
import { PubTab } from './PubTab';

// Creates the analytics records of draws.

export type Drawn = Messages['ProtoHero.HeroRewardInfo'];

/** Names of the pools in the analytics. */
const NAMES: Partial<Record<PubTab, string>> = {
  [PubTab.Senior]: '酒馆高级',
  [PubTab.Normal]: '酒馆普通',
  [PubTab.Army_Senior]: '侍卫高级',
  [PubTab.Army_Normal]: '侍卫普通',
  [PubTab.HERORECUIT]: '限时神将',
  [PubTab.God]: '神将招募',
};
const { COST_TYPE_ITEM, COST_TYPE_HERO, COST_TYPE_ARMY, RESOURCE_ID_GOLD } = GameDataConfig;

const ownedCount = (id: number) => CharData.getResValue(id);
export const countItem = (id: number, count: number, after = ownedCount(id)): CountedItem => ({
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
export function initTurnplate(logic: PubLogic, tab: PubTab, buyType: number, times: number): DrawRecord {
  const item = logic.getNeedItemID(tab, buyType);
  const need = logic.getNeedItemValue(tab, buyType);
  const own = ownedCount(item);
  const cost = logic.isFree(tab, buyType)
    ? [countItem(item, 0)]
    : own >= need
      ? [countItem(item, need, own - need)]
      : [
          ...(own ? [countItem(item, own)] : []),
          countItem(RESOURCE_ID_GOLD, logic.getExchangeItemNeedValue(tab, buyType)),
        ];
  const event =
    tab === PubTab.HERORECUIT ? ActivityLogic.inst.getDataByPanelID(PanelManageIdx.ACTIVITY_HERO_RECRUIT) : null;
  return {
    turnplate_type: NAMES[tab] ?? '',
    turnplate_id: String(event?.nTemplateIdx ?? 1),
    turnplate_times: times,
    turnplate_total_times: 0,
    turnplate_result: [],
    turnplate_cost: cost,
  };
}

export function countDraw(
  record: DrawRecord,
  rewards: readonly Drawn[],
  gifts: readonly string[],
  total: number,
): void {
  record.turnplate_total_times = total;
  record.turnplate_result = [
    ...rewards.flatMap(getTurnplateResult),
    ...gifts.map((gift) => countItem(Number(gift.split(':')[1]), Number(gift.split(':')[2]))),
  ];
}

function getTurnplateResult({ itemType, itemId, itemNum, owned }: Drawn): CountedItem[] {
  if (itemType === COST_TYPE_ITEM) return [countItem(itemId, itemNum)];
  const kind = GameDataConfig.formatCostType(itemType);
  if (kind !== COST_TYPE_HERO && kind !== COST_TYPE_ARMY) return [];
  if (owned === 1) {
    const { itemID, itemValue } = soulsOf(itemType, itemId, itemNum);
    return [countItem(itemID, itemValue)];
  }
  const row = TemplateReader.getTemplateById(
    kind === COST_TYPE_HERO ? TemplateReader.HERO : TemplateReader.ARMY,
    itemId,
  );
  return [{ type: itemType, id: itemId, name: row?.name ?? '', num: itemNum, after_num: itemNum }];
}
