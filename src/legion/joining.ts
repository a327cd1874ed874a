import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { Text } from '../core/texts';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { sendGetAllLegionInfo } from './allLegions';
import { LegionData } from './LegionData';
import { LegionListData } from './LegionListData';
import { createLegionApplyListData } from './legionRecords';
import { reloadLegionActivities, reloadSeasonActivities } from './legionActivities';
import { sendActivetGetGiftNewInfo } from './gifts';

// Requests of a player who looks for a legion, and of the officers who admit new members.

const { API } = Proto;
const E = GameEventType;
const JOIN_PAUSE_TEXT = 601032;
/** Argument of `getExitLegionCDText`: the player has already left his legion. */
const AFTER_LEAVING = true;

export function sendGetLegionList(): void {
  Requests.send(API.ProtoFaction_FactionGetListReq);
}

export function recvGetLegionList({ factions }: Reply<'ProtoFaction_FactionGetListReq'>): void {
  // The list contains a legion that was founded after the public data was loaded, so reload the public data.
  if (factions.some(({ factionUid }) => !LegionData.getLegionSimpleInfo(factionUid))) sendGetAllLegionInfo();
  GameEventManager.event(E.LEGION_LIST, [factions.map((info) => new LegionListData(info))]);
}

/** `state`: 1 applies, 0 withdraws the application. */
export function sendJoin({ legionUID, state }: { legionUID: number; state: 0 | 1 }): void {
  Requests.send(API.ProtoFaction_FactionJoinReq, { factionUid: legionUID, state }, { once: legionUID });
}

/**
 * Called after the player has joined a legion, applied to it or withdrawn his application. If he has left another
 * legion a short time ago, the server refuses him until `time`.
 */
export function recvJoin({ time, message: listRow }: Reply<'ProtoFaction_FactionJoinReq'>): void {
  const secondsToWait = num(time) - CharData.time;
  if (secondsToWait > 0) {
    const wholePause = LegionData.getExitLegionCDText(AFTER_LEAVING);
    prompt(JOIN_PAUSE_TEXT, wholePause, ComFunConfig.frameTime(secondsToWait));
  }
  if (listRow) GameEventManager.event(E.LEGION_LIST_UPDATE, listRow);
  // The reply does not say whether the player is a member now. If so, he can take part in more activities, and open the
  // gifts that members bring.
  reloadSeasonActivities();
  reloadLegionActivities();
  sendActivetGetGiftNewInfo();
}

export function sendGetApplyList(): void {
  Requests.send(API.ProtoFaction_FactionGetApplyListReq);
}

/** Takes over the applicants, and the legion's requirements for them. */
export function recvGetApplyList(reply: Reply<'ProtoFaction_FactionGetApplyListReq'>): void {
  Object.assign(LegionData.inst, {
    m_aryLegionApplyList: reply.applys.map(createLegionApplyListData),
    m_nLegionApplyLimitLevel: reply.limitLv,
    m_nLegionApplyLimitPower: num(reply.limitPower),
    m_bApplyApproval: reply.approve === 1,
  });
  GameEventManager.event(E.LEGION_APPLY_LIST_UPDATE);
}

/** Admits an applicant (`result` 1) or refuses him (0). */
export function sendApplyResult({ result, playerUID }: { result: 0 | 1; playerUID: number }): void {
  Requests.send(API.ProtoFaction_FactionApplyResultReq, { result, playerUid: playerUID }, { once: playerUID });
}

/** Changes the legion's requirements for applicants. */
export function sendLimit(limits: { limitLevel: string; limitPower: string; approval: boolean }): void {
  const { limitLevel, limitPower, approval } = limits;
  Requests.send(
    API.ProtoFaction_FactionSetLimitReq,
    { limitLv: Number(limitLevel), limitPower: Number(limitPower), approve: Number(approval) },
    { once: true },
  );
}

export function recvLimit(): void {
  prompt(Text.DONE);
}
