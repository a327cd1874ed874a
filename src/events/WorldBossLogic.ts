import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { Text } from '../core/texts';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { PLACES_SENT } from './boss/bossRules';
import { WorldBossData } from './WorldBossData';
import { announceAuctionAfterRewards } from './boss/announceAuction';

// Requests and replies about the world boss, whom all players of the server fight together. A player's team attacks the
// boss for some seconds and is then defeated. It must wait until it is revived, or the player pays for its revival.
// After the fight, players open boxes with rewards.
//
// Each `recv…` stores a reply in `WorldBossData`, and then notifies the windows by `eventMsg`.

const { API } = Proto;
const BUFF_BOUGHT_ON_LAND_TEXT = 918011;

/** Ways to revive the player's team: after the waiting time, or at once for gold. */
export enum Revival {
  FREE,
  PAID,
}

/** Requests and replies about the world boss. */
export class WorldBossLogic {
  static receiveLogin(): void {
    for (const type of [GameEventType.PLAYER_LV_UPDATE, GameEventType.LOGIN_REGISTER_SUCCESS] as const)
      GameEventManager.on(type, WorldBossLogic, WorldBossLogic.sendGetInfo);
  }

  static clearData(): void {
    GameEventManager.offAllCaller(WorldBossLogic);
  }

  /**
   * Requests the state of the boss at each login, and at each new level until the player may fight one of the bosses.
   */
  static sendGetInfo(): void {
    const isOpen = (id: FunctionManageIdx) => FunctionManage.inst.IsOpen(id);
    if (!isOpen(FunctionManageIdx.WORLD_BOSS) && !isOpen(FunctionManageIdx.RMAP_BOSS)) return;
    GameEventManager.off(GameEventType.PLAYER_LV_UPDATE, WorldBossLogic, WorldBossLogic.sendGetInfo);
    WorldBossLogic.sendWorldBossInit();
  }

  static sendWorldBossInit(): void {
    Requests.send(API.ProtoWorldBoss_WorldBossInitReq);
    if (WorldBossData.inst.isFirstServerDayDay()) WorldBossLogic.sendWorldBossFirstDayInfoReq();
  }

  static recvWorldBossInit(reply: Reply<'ProtoWorldBoss_WorldBossInitReq'>): void {
    WorldBossData.inst.setWorldBossInfo(reply);
    GameEventManager.eventMsg(API.ProtoWorldBoss_WorldBossInitReq, reply);
  }

  static sendWorldBossFirstDayInfoReq(): void {
    Requests.send(API.ProtoWorldBoss_WorldBossFirstDayInfoReq);
  }

  static recvWorldBossFirstDayInfo(reply: Reply<'ProtoWorldBoss_WorldBossFirstDayInfoReq'>): void {
    WorldBossData.inst.setBossFirstDayInfo(reply);
    GameEventManager.eventMsg(API.ProtoWorldBoss_WorldBossFirstDayInfoReq, reply);
  }

  static sendWorldBossRankAward(): void {
    Requests.send(API.ProtoWorldBoss_WorldBossRankAwardReq);
  }

  static recvWorldBossRankAward(reply: Reply<'ProtoWorldBoss_WorldBossRankAwardReq'>): void {
    WorldBossData.inst.setRankAward(reply);
    GameEventManager.eventMsg(API.ProtoWorldBoss_WorldBossRankAwardReq, reply);
  }

  static sendWorldBossAttack(): void {
    Requests.send(API.ProtoWorldBoss_WorldBossAttackReq, null, { once: true });
  }

  /** Handles the attacks of all players, including the player's own. */
  static recvBossBattle(report: Reply<'ProtoWorldBoss_WorldBossAttackReq'>): void {
    const attacker = num(report.playerUid);
    if (!attacker) return;
    WorldBossData.inst.setBossBattle(report);
    GameEventManager.eventMsg(API.ProtoWorldBoss_WorldBossAttackReq, report);
    if (attacker !== CharData.playerUid) return;
    GameEventManager.event(GameEventType.MY_WorldBossAttack);
    // The client cannot calculate a rank below those that the server sends to all players.
    const ownRank = WorldBossData.inst.MyRankAwardData?.rank ?? 0;
    if (ownRank > PLACES_SENT) WorldBossLogic.sendWorldBossRankAward();
  }

  /** Buys buffs, which strengthen the player's team against the boss. */
  static sendWorldBossBugBuff(count: 1 | 5): void {
    Requests.send(API.ProtoWorldBoss_WorldBossBugBuffReq, { num: count }, { once: true });
  }

  static recvWorldBossBugBuff(reply: Reply<'ProtoWorldBoss_WorldBossBugBuffReq'>): void {
    const data = WorldBossData.inst;
    prompt(data.worldBossOpenId === WorldBossData.RMAPBoss ? BUFF_BOUGHT_ON_LAND_TEXT : Text.NOW_BOUGHT);
    data.setBossBuff(reply);
    GameEventManager.eventMsg(API.ProtoWorldBoss_WorldBossBugBuffReq, reply);
  }

  /** Revives the player's team, so that it can attack again. */
  static sendWorldBossRevivePlayer(type: Revival): boolean {
    return Requests.send(API.ProtoWorldBoss_WorldBossRevivePlayerReq, { type }, { once: true });
  }

  static recvWorldBossRevivePlayer(reply: Reply<'ProtoWorldBoss_WorldBossRevivePlayerReq'>): void {
    const { worldBossInfo } = WorldBossData.inst;
    if (worldBossInfo) worldBossInfo.reviveCount = reply.reviveCount;
    GameEventManager.eventMsg(API.ProtoWorldBoss_WorldBossRevivePlayerReq, reply);
  }

  static sendWorldBossGetRandomReward(): void {
    Requests.send(API.ProtoWorldBoss_WorldBossGetRandomRewardReq, null, { once: true });
  }

  /** Handles the boxes that players open after the fight. The player's own box shows its rewards, then the auction. */
  static recvWorldBossGetRandomReward(reply: Reply<'ProtoWorldBoss_WorldBossGetRandomRewardReq'>): void {
    if (!num(reply.playerUid)) return;
    const isOwnBox = WorldBossData.inst.setGetBossBoxReward(reply);
    if (isOwnBox) {
      showRewards(reply.reward);
      announceAuctionAfterRewards();
    }
    GameEventManager.eventMsg(API.ProtoWorldBoss_WorldBossGetRandomRewardReq, reply);
  }

  /**
   * Notifies the server that the player has opened the window of the boss. From now on, the server sends him every
   * attack.
   */
  static sendWorldBossGetInto(): void {
    Requests.send(API.ProtoWorldBoss_WorldBossGetIntoReq);
  }

  /** Claims one damage reward or, with -1, all that the player has reached. */
  static sendWorldBossGetReward(id: number): void {
    Requests.send(API.ProtoWorldBoss_WorldBossGetRewardReq, { id }, { once: id });
  }

  static recvWorldBossGetReward(reply: Reply<'ProtoWorldBoss_WorldBossGetRewardReq'>): void {
    WorldBossData.inst.setGetReward(reply);
    GameEventManager.eventMsg(API.ProtoWorldBoss_WorldBossGetRewardReq, reply);
  }

  static sendWorldFirstDayReward(): void {
    Requests.send(API.ProtoWorldBoss_WorldBossFirstDayRewardReq, null, { once: true });
  }
}
