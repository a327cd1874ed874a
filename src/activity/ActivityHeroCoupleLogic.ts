import { GameEventManager } from '../core/GameEventManager';
import { Requests } from '../core/Requests';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { ActivityHeroCoupleData } from './ActivityHeroCoupleData';

const { API } = Proto;

/** What the event of the hero couples asks of the server. */
export class ActivityHeroCoupleLogic {
  static sendGetLOLMsg(): void {
    Requests.send(API.ProtoActivity_ActivityGetLOLMsgReq);
  }

  static recvGetLOLMsg(reply: Reply<'ProtoActivity_ActivityGetLOLMsgReq'>): void {
    ActivityHeroCoupleData.inst.setData(reply);
    GameEventManager.eventMsg(API.ProtoActivity_ActivityGetLOLMsgReq, reply);
  }

  /** 1 registers a hero in a set, 2 takes the reward for the whole set. */
  static sendGetLOLReward(type: number, id: number, heroId = 0): void {
    Requests.send(API.ProtoActivity_ActivityGetLOLRewardReq, { type, id, heroId }, { once: `${type}:${id}:${heroId}` });
  }

  static recvGetLOLReward(reply: Reply<'ProtoActivity_ActivityGetLOLRewardReq'>): void {
    ActivityHeroCoupleData.inst.setLOLRewardData(reply);
    showRewards(reply.rewardStr);
    GameEventManager.eventMsg(API.ProtoActivity_ActivityGetLOLRewardReq, reply);
  }

  /** 1 a mission, 2 a box for points. */
  static sendGetMissionReward(type: number, id: number): void {
    Requests.send(API.ProtoActivity_ActivityGetLOLMissionRewardReq, { type, id }, { once: `${type}:${id}` });
  }

  static recvGetMissionReward(reply: Reply<'ProtoActivity_ActivityGetLOLMissionRewardReq'>): void {
    ActivityHeroCoupleData.inst.setMissionRewardData(reply);
    showRewards(reply.rewardStr);
    GameEventManager.eventMsg(API.ProtoActivity_ActivityGetLOLMissionRewardReq, reply);
  }
}
