/*
 * Sends the requests for missions and handles their replies. Replies with mission lists are stored
 * in `LegionData.inst` before an event fires, while the other replies only fire an event, so their
 * listeners must take what they need from the message or from elsewhere.
 */
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { Proto, type Reply } from '../proto/Proto';
import { LegionData } from './LegionData';
import { LegionMission_Daily } from './LegionMission_Daily';

// Requests for the missions of the legions, which are cities to conquer or hold.

const { API } = Proto;
const E = GameEventType;

export function sendDailyMission(): void {
  Requests.send(API.ProtoFaction_FactionDailyMissionReq);
}

/** Lets the legion's overview redraw its missions. */
export function recvDailyMission(): void {
  GameEventManager.event(E.LEGION_MISSION_UPDATE);
}

export function sendGetDailyMissionReward(cityId: number): void {
  Requests.send(API.ProtoFaction_FactionGetDailyMissionRewardReq, { cityId }, { once: cityId });
}

export function sendGetFactionMission(): void {
  Requests.send(API.ProtoFaction_FactionGetFactionMissionReq);
}

export function recvGetFactionMission(reply: Reply<'ProtoFaction_FactionGetFactionMissionReq'>): void {
  // Replaces the whole object, so references to the old one go stale. `showHint` reads its
  // `aryTaskPublic` and takes an empty list to mean that the missions have not arrived yet.
  LegionData.inst.m_pLegionMission_Daily = LegionMission_Daily.of(reply.factionMissions, reply.thisRoundPrestige);
  GameEventManager.event(E.LEGION_MISSION_DAILY_UPDATE);
}

export function sendGetPublicMission(): void {
  Requests.send(API.ProtoFaction_FactionGetPublicMissionReq);
}

export function recvGetPublicMission(reply: Reply<'ProtoFaction_FactionGetPublicMissionReq'>): void {
  LegionData.inst.publicMissions = reply.factionMissions;
  // Comes after the assignment, so listeners find the new list in `LegionData` as well as in the
  // reply.
  GameEventManager.eventMsg(API.ProtoFaction_FactionGetPublicMissionReq, reply);
}

/** The king doubles the reward of a mission for all legions. */
export function sendDoubleReward(id: number): void {
  Requests.send(API.ProtoFaction_FactionDoubleRewardReq, { id }, { once: id });
}

export function recvDoubleReward(reply: Reply<'ProtoFaction_FactionDoubleRewardReq'>): void {
  // Nothing is stored here: the doubled reward reaches listeners only through this reply.
  GameEventManager.eventMsg(API.ProtoFaction_FactionDoubleRewardReq, reply);
}
