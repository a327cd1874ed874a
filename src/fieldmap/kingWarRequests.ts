/*
 * Asks the server about the king war map and puts its answers into `ResouMapData`. The receivers
 * of activity, marches and scores store their data first and then send an event under the code of
 * the request, so listeners read the new state. Questions about marches, scores and beaten teams
 * empty their store before asking, so old entries do not mix with the answer.
 */
import { GameEventManager } from '../core/GameEventManager';
import { num } from '../core/num';
import { Requests } from '../core/Requests';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { HMapMarchData } from './HMapMarchData';
import { ASK, ask } from './requests';
import { ResouMapData } from './ResouMapData';
import { field, shownVariant } from './shownMap';
import { shownFamily } from './sides';

// What the map of the king war asks and hears.

const { API } = Proto;

export function sendGetFactionKingActivityInfo(): void {
  ask(ASK.activity);
}

export function recvGetFactionKingActivityInfo(
  reply: Reply<'ProtoFactionKing_FactionKingGetFactionKingActivityInfoReq'>,
): void {
  // `phaseAt` takes this time as its default opening, so a phase computed without an explicit
  // opening follows this answer.
  ResouMapData.HegemonyShowTime = num(reply.showTime);
  ResouMapData.HegemonyStage = reply.stage;
  GameEventManager.eventMsg(API.ProtoFactionKing_FactionKingGetFactionKingActivityInfoReq, reply);
}

export function sendGetMarchInfo(): void {
  // Emptied in place, and refilled in place by `recvGetMarchInfo`: code that holds this array
  // keeps seeing the current marches.
  ResouMapData.HMapMarchInfo.length = 0;
  ask(ASK.teams);
}

export function recvGetMarchInfo(reply: Reply<'ProtoFactionKing_FactionKingGetMarchInfoReq'>): void {
  ResouMapData.HMapMarchInfo.splice(0, Infinity, ...reply.marchInfos.map((team) => new HMapMarchData(team)));
  GameEventManager.eventMsg(API.ProtoFactionKing_FactionKingGetMarchInfoReq, reply);
}

export function sendScoreInfo(family = shownFamily()): void {
  ResouMapData.ScoreInfoMap.clear();
  // Sides that nobody has won points for are told with the start areas alone, and stay in the ranking of the map.
  if (shownVariant()) for (const total of ResouMapData.FactionScoreInfoMap.values()) total.clearData();
  else ResouMapData.FactionScoreInfoMap.clear();
  ask(ASK.scores, null, {}, family);
}

export function recvScoreInfo(reply: Reply<'ProtoFactionKing_FactionKingScoreInfoReq'>): void {
  ResouMapData.setScoreInfo(reply);
  GameEventManager.eventMsg(API.ProtoFactionKing_FactionKingScoreInfoReq, reply);
}

export function sendGetMarchDeadCoordinate(): void {
  const variant = shownVariant();
  // A variant without an entry has nothing to empty. Without a map on screen the store is still
  // emptied, but nothing is asked.
  ResouMapData.DeadCoordinateMap.get(variant)?.clear();
  if (field.map) ask(ASK.beaten, { factionKingAreaIndex: variant });
}

export function sendGetFactionKingAreaFogInfo(): void {
  ask(ASK.fog);
}

export function sendFactionKingGetScoreAwardReq(awardId: number): void {
  Requests.send(API.ProtoFactionKing_FactionKingGetScoreAwardReq, { awardId }, { once: awardId });
}

export function recvGetScoreAward(reply: Reply<'ProtoFactionKing_FactionKingGetScoreAwardReq'>): void {
  // The rewards pop up here only as a fallback, when `eventMsg` returns a falsy value.
  if (!GameEventManager.eventMsg(API.ProtoFactionKing_FactionKingGetScoreAwardReq, reply)) showRewards(reply.rewardStr);
}
