import { CampaginLogic } from '../battle/CampaginLogic';
import { BattleType } from '../core/BattleType';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import type { Box } from './boss/bossRules';
import { LegionBossData } from './LegionBossData';
import { LegionData } from './LegionData';

const { API } = Proto;
/** Values of `type` in a request for reward boxes. */
const ONE_BOX = 1;
const ALL_BOXES = 2;

/** Requests and replies of the legion's bosses. */
export class LegionBossLogic {
  private static _inst: LegionBossLogic | null = null;
  /** Id of the legion whose bosses were requested last. */
  temporaryLegionId = 0;

  static get inst(): LegionBossLogic {
    return (LegionBossLogic._inst ??= new LegionBossLogic());
  }

  receiveLogin(): void {
    GameEventManager.on(GameEventType.LEGION_UPDATE, this, this.legionBossInfoUpData);
    GameEventManager.on(GameEventType.LEGION_EXIT, this, this.clearBosses);
  }

  clearData(): void {
    GameEventManager.offAllCaller(this);
    this.temporaryLegionId = 0;
  }

  /** Forgets the bosses after the player has left his legion. */
  private clearBosses(): void {
    this.temporaryLegionId = 0;
    LegionBossData.inst.clearData();
  }

  /** Requests the bosses once after the player has joined a legion. */
  legionBossInfoUpData(): void {
    const { legionID } = LegionData.inst;
    if (!legionID || legionID === this.temporaryLegionId) return;
    this.temporaryLegionId = legionID;
    LegionBossLogic.sendFactionBossGetMainInfo();
  }

  /** With `enterInterface`, the server also pushes every attack on the bosses until `sendExitInterface` is called. */
  static sendFactionBossGetMainInfo(enterInterface = false): void {
    Requests.send(API.ProtoFactionBoss_FactionBossGetMainInfoReq, { enterInterface });
  }

  static recvFactionBossGetMainInfo(reply: Reply<'ProtoFactionBoss_FactionBossGetMainInfoReq'>): void {
    LegionBossData.setBossMianInfo(reply);
    GameEventManager.eventMsg(API.ProtoFactionBoss_FactionBossGetMainInfoReq, reply);
    GameEventManager.event(GameEventType.LEGION_BOSS_STATUS_UP);
  }

  static recvValidBattle(reply: Reply<'ProtoFactionBoss_FactionBossValidBattleReq'>): void {
    LegionBossData.setBossBattle(reply.battle);
    GameEventManager.eventMsg(API.ProtoFactionBoss_FactionBossValidBattleReq, reply);
  }

  static sendFactionBossGetFactionBossRankInfo(): void {
    Requests.send(API.ProtoFactionBoss_FactionBossGetFactionBossRankInfoReq);
  }

  static recvFactionBossGetFactionBossRankInfo(
    reply: Reply<'ProtoFactionBoss_FactionBossGetFactionBossRankInfoReq'>,
  ): void {
    LegionBossData.setBossRankInfo(reply);
    GameEventManager.eventMsg(API.ProtoFactionBoss_FactionBossGetFactionBossRankInfoReq, reply);
  }

  static sendFactionBossGetInjuryRankInfo(): void {
    Requests.send(API.ProtoFactionBoss_FactionBossGetInjuryRankInfoReq, null, { once: true });
  }

  static recvFactionBossGetInjuryRankInfo(reply: Reply<'ProtoFactionBoss_FactionBossGetInjuryRankInfoReq'>): void {
    LegionBossData.setInjuryRankInfo(reply);
    GameEventManager.eventMsg(API.ProtoFactionBoss_FactionBossGetInjuryRankInfoReq, reply);
  }

  /** Opens a reward box of a boss, or all available ones when `site` is 0. */
  static sendFactionBossDrawReward(instId: number, site: Box | 0 = 0): void {
    Requests.send(
      API.ProtoFactionBoss_FactionBossDrawRewardReq,
      { instId, site, type: site ? ONE_BOX : ALL_BOXES },
      { once: instId },
    );
  }

  static recvFactionBossDrawReward(reply: Reply<'ProtoFactionBoss_FactionBossDrawRewardReq'>): void {
    showRewards(reply.reward);
    GameEventManager.eventMsg(API.ProtoFactionBoss_FactionBossDrawRewardReq, reply);
    GameEventManager.event(GameEventType.LEGION_BOSS_STATUS_UP);
  }

  /**
   * Attacks the current boss, whichever boss is selected. `instId` is the boss for which the team was chosen; the
   * server refuses the attack if another boss is current by now.
   */
  static attack(this: void, instId = LegionBossData.BossMainInfo?.instId ?? 0): void {
    CampaginLogic.reqBattleInfo(BattleType.COMBAT_TYPE_LEGION_BOSS, instId);
  }

  static sendExitInterface(): void {
    Requests.send(API.ProtoFactionBoss_FactionBossExitInterfaceReq);
  }

  static recvExitInterface(): void {}
}
