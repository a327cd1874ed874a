/*
 * Asks the server for the legion's prestige data and copies the replies into `LegionData.inst`.
 * Each reply is stored first and announced afterwards, so listeners find the new state when they
 * read it. The receiving functions run through the handler table in `register.ts`, not from the
 * functions that send.
 */
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { LegionData } from './LegionData';

// Requests for the legion's prestige: its goals, their rewards, and the ranking of all legions.

const { API } = Proto;
const E = GameEventType;

export function sendGetPrestigeInfo(): void {
  Requests.send(API.ProtoFaction_FactionGetPrestigeInfoReq);
}

export function recvGetPrestigeInfo(reply: Reply<'ProtoFaction_FactionGetPrestigeInfoReq'>): void {
  LegionData.inst.m_pLegionMission_Prestige.init(reply);
  GameEventManager.eventMsg(API.ProtoFaction_FactionGetPrestigeInfoReq);
  GameEventManager.event(E.LEGION_PRESTIGE_TASK);
}

export function sendGetPrestigeReward(id: number): void {
  Requests.send(API.ProtoFaction_FactionGetPrestigeRewardReq, { id }, { once: id });
}

export function recvGetPrestigeReward({ id, reward }: Reply<'ProtoFaction_FactionGetPrestigeRewardReq'>): void {
  // The reply has only the claimed id, so the local list is extended instead of requested again:
  // "3,5" becomes "3,5,7" for goal 7. This must happen before the events below.
  LegionData.inst.m_pLegionMission_Prestige.strState += `,${id}`;
  showRewards(reward);
  GameEventManager.eventMsg(API.ProtoFaction_FactionGetPrestigeRewardReq);
  GameEventManager.event(E.LEGION_PRESTIGE_TASK);
}

export function sendGetPrestigeRank(): void {
  Requests.send(API.ProtoFaction_FactionGetPerstigeRankReq);
}

/** Takes over the ranking of the legions by prestige. */
export function recvGetPrestigeRank(reply: Reply<'ProtoFaction_FactionGetPerstigeRankReq'>): void {
  LegionData.inst.m_pLegionMission_PrestigeRank = {
    aryItem: reply.ranks.map(({ icon, name, prestige, factionUid }) => ({
      head: icon,
      name,
      prestige,
      funcUid: factionUid,
    })),
    selfData: reply.myRankInfo,
    refreshTime: reply.refreshTime,
    settlementTime: reply.settlementTime,
  };
  // A new ranking leaves the goals unchanged, so `LEGION_PRESTIGE_TASK` is not raised here.
  GameEventManager.eventMsg(API.ProtoFaction_FactionGetPerstigeRankReq);
}
