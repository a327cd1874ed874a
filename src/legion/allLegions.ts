import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { ManageBasis } from '../core/ManageBasis';
import { Requests } from '../core/Requests';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Proto, type Reply } from '../proto/Proto';
import { LegionBaseInfo } from './LegionBaseInfo';
import { LegionData } from './LegionData';

const { API } = Proto;

export function sendGetAllLegionInfo(): void {
  Requests.send(API.ProtoFaction_FactionGetFactionSimpleInfoReq);
}

export function recvGetAllLegionInfo(reply: Reply<'ProtoFaction_FactionGetFactionSimpleInfoReq'>): void {
  LegionData.AllLegionSimpleInfo = Object.fromEntries(
    Object.entries(reply.factionSimpleInfoMap).map(([uid, info]) => [
      uid,
      new LegionBaseInfo().init(Number(uid), info),
    ]),
  );
  GameEventManager.eventMsg(API.ProtoFaction_FactionGetFactionSimpleInfoReq, reply);
}

export function sendGetMaxPowerFactionLeader(): void {
  Requests.send(API.ProtoFaction_FactionGetMaxPowerFactionLeaderReq);
}

export function recvGetMaxPowerFactionLeader(reply: Reply<'ProtoFaction_FactionGetMaxPowerFactionLeaderReq'>): void {
  GameEventManager.eventMsg(API.ProtoFaction_FactionGetMaxPowerFactionLeaderReq, reply);
}

/** Legions that hold cities, the one with the most cities first. The NPC legion is not included. */
export function getLegionCityInfo() {
  const cityCounts = new Map<number, number>();
  for (const { m_nLegionID: holder } of ManageBasis.CityData.getAllCity().values())
    // Cities without a legion have the uid 0.
    if (holder > SysGameConfig.NPC_LEGION_UID) cityCounts.set(holder, (cityCounts.get(holder) ?? 0) + 1);
  return [...cityCounts]
    .flatMap(([legionID, value]) => {
      const legion = LegionData.getLegionSimpleInfo(legionID);
      if (!legion) return [];
      const { strName, legionPower, strIconName, strFlagInfo } = legion;
      return [{ legionID, legionName: strName, legionPower, legionFlagName: strIconName, strFlagInfo, value }];
    })
    .sort(onCitySort);
}

/** Sorts legions by their number of cities. Of legions with equally many, the stronger one comes first. */
export function onCitySort(
  a: { value: number; legionPower: number },
  b: { value: number; legionPower: number },
): number {
  return b.value - a.value || b.legionPower - a.legionPower;
}

/**
 * Removes items that only legion members can use, if the player has no legion. Rewards have the form
 * "type:id:count,…|other data"; the other data stay as they are.
 */
export function screenRewardByLegion(rewards: string): string {
  if (LegionData.isHaveLegion()) return rewards;
  const [items, ...otherData] = rewards.split('|');
  const isForMembers = (item: string) => {
    const [type, id] = item.split(':').map(Number);
    if (type !== GameDataConfig.COST_TYPE_ITEM) return false;
    return TemplateReader.getTemplateById(TemplateReader.ITEM, id)?.type === GameDataConfig.ITEM_TYPE_LEGION;
  };
  const itemsForAll = splitList(items).filter((item) => !isForMembers(item));
  return [itemsForAll.join(','), ...otherData].join('|');
}
