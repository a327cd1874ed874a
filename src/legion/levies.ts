import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { Requests } from '../core/Requests';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { LegionData } from './LegionData';
import { LegionHarvestData } from './LegionHarvestData';

// What the cities of the legion bring: levies of the resources that they have produced, and specialties once a day.

const { API } = Proto;
const E = GameEventType;

/** Collects the levy of a city; with `cityId` 0, of all cities. */
export function sendHarvest(cityId = 0): void {
  Requests.send(API.ProtoFaction_FactionHarvestReq, { cityId }, { once: cityId });
}

/** The server also sends this reply without a request. The reply then contains no reward. */
export function recvHarvest({ infos, time, rewardStr }: Reply<'ProtoFaction_FactionHarvestReq'>): void {
  LegionData.HarvestTime = num(time);
  LegionData.inst.m_mapLegionHarvest = Object.fromEntries(
    infos.map((info) => [info.cityId, new LegionHarvestData(info)]),
  );
  showRewards(rewardStr);
  GameEventManager.event(E.LEGION_HARVEST_UPDATE);
}

/**
 * Whether the player can claim specialties or a levy of the legion's cities. In a season, each city has its own levy
 * until its resources are used up.
 */
export function isHarvestShowRedDot(): boolean {
  if (!LegionData.isHaveLegion()) return false;
  if (LegionData.canTakeSpecialties()) return true;
  const isSeason = ManageBasis.CrossServerLogic.isCrossService();
  if (!isSeason) return LegionData.isHarvestShowRedDot();
  return [...ManageBasis.CityData.getAllCity()].some(([id, city]) => {
    const harvests = LegionData.inst.m_mapLegionHarvest[id]?.getCrossHarvestValue() ?? 0;
    return city.isMyLegion() && harvests > 0 && city.resourcePercentageValue() > 0;
  });
}

/** Claims the specialties of the legion's cities, once a day. */
export function sendGetSpecialtyBox(): void {
  Requests.send(API.ProtoFaction_FactionGetSpecialtyBoxReq, null, { once: true });
}

export function recvGetSpecialtyBox(reply: Reply<'ProtoFaction_FactionGetSpecialtyBoxReq'>): void {
  showRewards(reply.rewardStr);
  [, LegionData.inst.m_nNextSpecialtyRewardTime] = LegionData.today();
  GameEventManager.event(E.LEGION_SPECIALTY_BOX_UPDATE, reply);
}
