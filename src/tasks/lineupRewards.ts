import { BattleType } from '../core/BattleType';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';

// Rewards for recommended line-ups, teams of heroes that the game suggests. `CharData.LineUp` has the player's
// progress.

const { API } = Proto;

/**
 * Rewards of a recommended line-up: for watching its battle, and for owning all its heroes. The state of a line-up has
 * one bit for each claimed reward.
 */
export enum LineupReward {
  WATCHED = 1,
  COMPLETE = 2,
}

/** Called after a battle. If the player has watched the battle of a recommended line-up, he can claim its reward. */
export function recvBattleInfo(battle: { type: number; instId: number }): void {
  if (battle.type !== BattleType.COMBAT_TYPE_LINEUP) return;
  const { LineUp } = CharData;
  if (LineUp) LineUp.pass[battle.instId] = true;
  GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  GameEventManager.eventMsg(API.ProtoMission_MissionGetRecommendRewardReq, battle);
}

export function sendGetRecommendReward(commendId: number, type: number): void {
  Requests.send(API.ProtoMission_MissionGetRecommendRewardReq, { commendId, type }, { once: `${commendId}:${type}` });
}

/** The player has claimed a reward of a recommended line-up: marks it as claimed and shows it. */
export function recvGetRecommendReward(reply: Reply<'ProtoMission_MissionGetRecommendRewardReq'>): void {
  const { commendId: lineup, type } = reply;
  const claimedByLineup = CharData.LineUp?.recommend;
  // The state of a line-up has one bit for each claimed reward.
  const isKnownReward = type === LineupReward.WATCHED || type === LineupReward.COMPLETE;
  if (claimedByLineup && isKnownReward) claimedByLineup[lineup] = (claimedByLineup[lineup] ?? 0) | type;
  const row = TemplateReader.getTemplateById(TemplateReader.LINEUPRECOMMEND, lineup);
  showRewards((type === LineupReward.WATCHED ? row?.rewards2 : row?.rewards) ?? '');
  GameEventManager.eventMsg(API.ProtoMission_MissionGetRecommendRewardReq, reply);
  GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
}

export function sendGetTopFivePowerReward(): void {
  Requests.send(API.ProtoMission_MissionGetTopFivePowerRewardReq, {}, { once: true });
}

/** The player has claimed the next reward for the power of his five strongest heroes. */
export function recvGetTopFivePowerReward(reply: Reply<'ProtoMission_MissionGetTopFivePowerRewardReq'>): void {
  const { LineUp } = CharData;
  if (LineUp) LineUp.rewardId = reply.commendId;
  showRewards(TemplateReader.getTemplateById(TemplateReader.LINEUPRECOMMEND, reply.commendId)?.rewards ?? '');
  GameEventManager.eventMsg(API.ProtoMission_MissionGetTopFivePowerRewardReq, reply);
  GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
}
