import { GameEventManager } from '../core/GameEventManager';
import { Requests } from '../core/Requests';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { ActivityHeroCoupleData } from './ActivityHeroCoupleData';

const { API } = Proto;

/** Requests and replies of the hero couples event. */
export class ActivityHeroCoupleLogic {
  static sendGetLOLMsg(): void {
    Requests.send(API.ProtoActivity_ActivityGetLOLMsgReq);
  }

  static recvGetLOLMsg(reply: Reply<'ProtoActivity_ActivityGetLOLMsgReq'>): void {
    ActivityHeroCoupleData.inst.setData(reply);
    GameEventManager.eventMsg(API.ProtoActivity_ActivityGetLOLMsgReq, reply);
  }

  /** `type` 1 registers a hero in his set (heroes who belong together), 2 claims the reward for the complete set. */
  static sendGetLOLReward(type: number, id: number, heroId = 0): void {
    Requests.send(API.ProtoActivity_ActivityGetLOLRewardReq, { type, id, heroId }, { once: `${type}:${id}:${heroId}` });
  }

  static recvGetLOLReward(reply: Reply<'ProtoActivity_ActivityGetLOLRewardReq'>): void {
    ActivityHeroCoupleData.inst.setLOLRewardData(reply);
    showRewards(reply.rewardStr);
    GameEventManager.eventMsg(API.ProtoActivity_ActivityGetLOLRewardReq, reply);
  }

  /** `type` 1 claims the reward of a mission, 2 that of a box for points. */
  static sendGetMissionReward(type: number, id: number): void {
    Requests.send(API.ProtoActivity_ActivityGetLOLMissionRewardReq, { type, id }, { once: `${type}:${id}` });
  }

  static recvGetMissionReward(reply: Reply<'ProtoActivity_ActivityGetLOLMissionRewardReq'>): void {
    ActivityHeroCoupleData.inst.setMissionRewardData(reply);
    showRewards(reply.rewardStr);
    GameEventManager.eventMsg(API.ProtoActivity_ActivityGetLOLMissionRewardReq, reply);
  }
}
