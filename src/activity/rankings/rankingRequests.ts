import { getData } from '../heldActivities';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { Requests } from '../../core/Requests';
import { Proto, type Reply } from '../../proto/Proto';
import { CharData } from '../../player/CharData';
import { ActivityLogic } from '../ActivityLogic';

// Requests of rankings, for all players and for offices at the court.

const { API } = Proto;
/** Type of the ranking of players by power. */
const RANKING_OF_POWER = 101;

/** Requests the first `count` places of a ranking. */
export function sendGetRankInfo(rankType: number, count = 0, serverId = 0): void {
  Requests.send(API.ProtoActivity_ActivityGetRankReq, { rankType, count, serverId });
}

export function recvRank({ rankType, rank }: Reply<'ProtoActivity_ActivityGetRankReq'>): void {
  if (rankType === RANKING_OF_POWER) CharData.powerRank = rank?.own?.rank ?? 0;
  GameEventManager.event(GameEventType.ACTIVITY_RANK, [{ rankType, rank }]);
}

/** Searches a ranking for a player. */
export function sendGetRankSearchInfo(name: string): void {
  Requests.send(API.ProtoActivity_ActivitySearchRankReq, { name });
}

export function recvRankSearch({ rank }: Reply<'ProtoActivity_ActivitySearchRankReq'>): void {
  GameEventManager.event(GameEventType.ACTIVITY_RANK_SEARCH, [{ rank }]);
}

/** Requests the ranking of players who can be appointed to an office at the court. */
export function sendGetRankMinisterInfo(id: number): void {
  Requests.send(API.ProtoActivity_ActivityMinisterRankReq, { id });
}

export function recvRankMinister({ rank }: Reply<'ProtoActivity_ActivityMinisterRankReq'>): void {
  GameEventManager.event(GameEventType.ACTIVITY_RANK_MINISTER, [{ rank }]);
}

export function sendGetRankSearchMinisterInfo(id: number, name: string): void {
  Requests.send(API.ProtoActivity_ActivitySearchMinisterRankReq, { id, name });
}

export function recvRankSearchMinister({ rank }: Reply<'ProtoActivity_ActivitySearchMinisterRankReq'>): void {
  GameEventManager.event(GameEventType.ACTIVITY_RANK_MINISTER_SEARCH, [{ rank }]);
}

/** Requests the final ranking of an activity that has ended. */
export function getActRankLog(planid: number): void {
  Requests.send(API.ProtoActivity_ActivityGetRankLogReq, { planid }, { once: planid });
}

export function recvRankLog({ planid, rankLog }: Reply<'ProtoActivity_ActivityGetRankLogReq'>): void {
  ActivityLogic.rankLog.set(planid, rankLog);
  GameEventManager.event(GameEventType.ACTIVITY_RANKLOG, planid);
}

export function recvResultInfo({ activityId, resultInfo }: Reply<'ProtoActivity_ActivityGetResultInfoReq'>): void {
  getData(activityId)?.resultInfo.update(resultInfo);
  GameEventManager.event(GameEventType.ACTIVITY_RESULTINFO_UPDATE, [{ activityId }]);
}
