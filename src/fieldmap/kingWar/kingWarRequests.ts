import { GameEventManager } from '../../core/GameEventManager';
import { num } from '../../core/num';
import { Requests } from '../../core/Requests';
import { Proto, type Reply } from '../../proto/Proto';
import { showRewards } from '../../ui/widgets/showRewards';
import { HMapMarchData } from './HMapMarchData';
import { REQUEST_CODES, sendForFamily } from '../requests';
import { ResouMapData } from '../ResouMapData';
import { field, shownVariant } from '../shownMap';
import { shownFamily } from '../sides';

// Requests and replies of the king war map

const { API } = Proto;

export function sendGetFactionKingActivityInfo(): void {
  sendForFamily(REQUEST_CODES.activity);
}

export function recvGetFactionKingActivityInfo(
  reply: Reply<'ProtoFactionKing_FactionKingGetFactionKingActivityInfoReq'>,
): void {
  ResouMapData.HegemonyShowTime = num(reply.showTime);
  ResouMapData.HegemonyStage = reply.stage;
  GameEventManager.eventMsg(API.ProtoFactionKing_FactionKingGetFactionKingActivityInfoReq, reply);
}

export function sendGetMarchInfo(): void {
  ResouMapData.HMapMarchInfo.length = 0;
  sendForFamily(REQUEST_CODES.teams);
}

export function recvGetMarchInfo(reply: Reply<'ProtoFactionKing_FactionKingGetMarchInfoReq'>): void {
  ResouMapData.HMapMarchInfo.splice(0, Infinity, ...reply.marchInfos.map((team) => new HMapMarchData(team)));
  GameEventManager.eventMsg(API.ProtoFactionKing_FactionKingGetMarchInfoReq, reply);
}

/**
 * Places a new team on a cell of the king war map. `ownHeroUidStr`: key of its march. `marchRouteViewStr`: "hero,troop",
 * the figures that the march shows instead of its own; -1 for none.
 */
export function sendCreateCollectOrHunt(
  marchName: string,
  ownHeroUidStr: string,
  marchRouteViewStr: string,
  x = 0,
  y = 0,
): void {
  const destinationCoordinateInfo = { X: x, Y: y };
  sendForFamily(
    REQUEST_CODES.setOff,
    { destinationCoordinateInfo, ownHeroUidStr, marchName, marchRouteViewStr },
    { once: ownHeroUidStr },
  );
}

/** Requests the scores of all sides and players. */
export function sendScoreInfo(family = shownFamily()): void {
  ResouMapData.ScoreInfoMap.clear();
  // On the map, set the totals to 0 instead of deleting them. The reply omits sides without points, but the ranking
  // must still list them.
  if (shownVariant()) for (const total of ResouMapData.FactionScoreInfoMap.values()) total.clearData();
  else ResouMapData.FactionScoreInfoMap.clear();
  sendForFamily(REQUEST_CODES.scores, null, {}, family);
}

export function recvScoreInfo(reply: Reply<'ProtoFactionKing_FactionKingScoreInfoReq'>): void {
  ResouMapData.setScoreInfo(reply);
  GameEventManager.eventMsg(API.ProtoFactionKing_FactionKingScoreInfoReq, reply);
}

/** Requests the cells on which marches were defeated. */
export function sendGetMarchDeadCoordinate(): void {
  const variant = shownVariant();
  ResouMapData.DeadCoordinateMap.get(variant)?.clear();
  if (field.map) sendForFamily(REQUEST_CODES.beaten, { factionKingAreaIndex: variant });
}

export function sendGetFactionKingAreaFogInfo(): void {
  sendForFamily(REQUEST_CODES.fog);
}

export function sendFactionKingGetScoreAwardReq(awardId: number): void {
  Requests.send(API.ProtoFactionKing_FactionKingGetScoreAwardReq, { awardId }, { once: awardId });
}

export function recvGetScoreAward(reply: Reply<'ProtoFactionKing_FactionKingGetScoreAwardReq'>): void {
  if (!GameEventManager.eventMsg(API.ProtoFactionKing_FactionKingGetScoreAwardReq, reply)) showRewards(reply.rewardStr);
}
