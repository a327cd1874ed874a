import { GameEventManager } from '../core/GameEventManager';
import { num } from '../core/num';
import { Requests, Wait } from '../core/Requests';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { updateOptionalData } from './optionalHeroes';
import { PubData } from './PubData';

const { API } = Proto;

/** Requests the recruit level. `first` is true after a login: the level that arrives then is no rise. */
export function sendRecruitLevelReq(first: boolean): void {
  PubData.current.isInitLevelMs = first;
  Requests.send(API.ProtoPlayer_PlayerRecruitLevelInfoReq);
}

/** Receives the recruit level and its claimed rewards, after a request and after each draw. */
export function recvRecruitLevelReq(reply: Reply<'ProtoPlayer_PlayerRecruitLevelInfoReq'>): void {
  const data = PubData.current;
  const { isInitLevelMs: isFirstReply } = data;
  const hasRisen = !isFirstReply && reply.level !== data.recuitLv;
  // Stays set until the tavern has shown the new level.
  if (hasRisen) data.isLevelUp = true;
  data.isInitLevelMs = false;
  data.recuitLv = reply.level;
  data.freeRecuLv = reply.freeLevel;
  data.paidRecuLv = reply.paidLevel;
  data.recruitCount = num(reply.recruitCount);
  updateOptionalData();
  GameEventManager.eventMsg(API.ProtoPlayer_PlayerRecruitLevelInfoReq, reply);
}

/** Claims the next reward for a recruit level. `type` is 1 for the free reward, 2 for the reward that costs gold. */
export function sendGetRecruitLevelReward(type: number): boolean {
  return Requests.send(API.ProtoPlayer_PlayerRecruitLevelRewardReq, { type }, { once: true, wait: Wait.BLOCKED_INPUT });
}

export function recvRecruitLevelReward({ rewards }: Reply<'ProtoPlayer_PlayerRecruitLevelRewardReq'>): void {
  showRewards(rewards);
}
