import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { Requests } from '../core/Requests';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { EveDemonArmyData } from './EveDemonArmyData';

const { API } = Proto;

/** Requests and replies about the demon army. */
export class EveDemonArmyLogic {
  /** Id of the reward that is being claimed; 0 for none. */
  static DemonArmyTrialRewardID = 0;

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, EveDemonArmyLogic, EveDemonArmyLogic.sendDemonArmyTrialInfo);
  }

  static clearData(): void {
    GameEventManager.offAllCaller(EveDemonArmyLogic);
    EveDemonArmyLogic.DemonArmyTrialRewardID = 0;
  }

  static sendDemonArmyTrialInfo(this: void): void {
    Requests.send(API.ProtoWorldBoss_DemonArmyTrialInfoReq);
  }

  static recvDemonArmyTrialInfo(reply: Reply<'ProtoWorldBoss_DemonArmyTrialInfoReq'>): void {
    EveDemonArmyData.inst.setData(reply);
    GameEventManager.eventMsg(API.ProtoWorldBoss_DemonArmyTrialInfoReq, reply);
  }

  static sendDemonArmyTrialRank(): void {
    if (Requests.send(API.ProtoWorldBoss_DemonArmyTrialRankReq)) EveDemonArmyData.inst.RankingInfoMap.clear();
  }

  static recvDemonArmyTrialRank(reply: Reply<'ProtoWorldBoss_DemonArmyTrialRankReq'>): void {
    EveDemonArmyData.inst.setRankingData(reply);
    GameEventManager.eventMsg(API.ProtoWorldBoss_DemonArmyTrialRankReq, reply);
  }

  static sendDemonArmyTrialReward(id: number): void {
    if (Requests.send(API.ProtoWorldBoss_DemonArmyTrialRewardReq, { id }, { once: true, context: id }))
      EveDemonArmyLogic.DemonArmyTrialRewardID = id;
  }

  /** Marks a reward as claimed. The reply does not contain its id, so the request keeps it. */
  static recvDemonArmyTrialReward(reply: Reply<'ProtoWorldBoss_DemonArmyTrialRewardReq'>): void {
    const { inst } = EveDemonArmyData;
    const id = (Requests.answered as number | null) ?? EveDemonArmyLogic.DemonArmyTrialRewardID;
    inst.receiveReward += `,${id}`;
    EveDemonArmyLogic.DemonArmyTrialRewardID = 0;
    showRewards(reply.reward);
    GameEventManager.eventMsg(API.ProtoWorldBoss_DemonArmyTrialRewardReq, reply);
  }

  /**
   * Notifies the server that the player has opened the window. From then on, the server sends him the damage by other
   * players.
   */
  static sendDemonArmyTrialGetInto(): void {
    Requests.send(API.ProtoWorldBoss_DemonArmyTrialGetIntoReq);
  }

  /** Notifies the server that the player has closed the window. */
  static sendDemonArmyTrialSignOut(): void {
    Requests.send(API.ProtoWorldBoss_DemonArmyTrialSignOutReq);
  }

  /** Stores the result of the player's battle, and requests the damage by all players, which the battle has changed. */
  static recvDemonArmyTrialBattle(reply: Reply<'ProtoWorldBoss_DemonArmyTrialBattleReq'>): void {
    Object.assign(EveDemonArmyData.inst, {
      Battledamage: num(reply.damage),
      nextBattleTime: num(reply.nextBattleTime) / 1000,
    });
    EveDemonArmyLogic.sendDemonArmyTrialInfo();
    GameEventManager.eventMsg(API.ProtoWorldBoss_DemonArmyTrialBattleReq, reply);
  }
}
