import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { LegionData } from './LegionData';

// Requests for the wheel of fortune, whose boxes the legion as a whole can win only a limited number of times.

const { API } = Proto;
const E = GameEventType;

export function sendGetCityWarZPInfo(): void {
  Requests.send(API.ProtoFaction_FactionTurntableInfoReq);
}

export function recvGetCityWarZPInfo({ turntableMap }: Reply<'ProtoFaction_FactionTurntableInfoReq'>): void {
  LegionData.inst.m_mapLegionBoxLeftNum = { ...LegionData.inst.m_mapLegionBoxLeftNum, ...turntableMap };
  GameEventManager.event(E.LEGION_ZP_UPDATE);
}

export function sendGetCityWarZPGetReward(draws: 1 | 10): boolean {
  return Requests.send(API.ProtoFaction_FactionTurntableAwardsReq, { num: draws }, { once: true });
}

/** The open wheel shows what the player has won after it has stopped. If it is closed, the rewards appear at once. */
export function recvGetCityWarZPGetReward(reply: Reply<'ProtoFaction_FactionTurntableAwardsReq'>): void {
  LegionData.inst.m_mapLegionBoxLeftNum = { ...LegionData.inst.m_mapLegionBoxLeftNum, ...reply.turntableMap };
  const isWheelOpen = GameEventManager.eventMsg(API.ProtoFaction_FactionTurntableAwardsReq, reply);
  if (!isWheelOpen) showRewards(reply.turntableAwards);
  GameEventManager.event(E.LEGION_ZP_UPDATE);
}
