import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { Requests } from '../../core/Requests';
import { SysGameConfig } from '../../core/SysGameConfig';
import type { Messages } from '../../generated/proto/messages';
import { Proto, type Reply } from '../../proto/Proto';
import { TacticalData } from './TacticalData';

const { API } = Proto;

/** What the client asks about tactics, and what comes of the answers. */
export class TacticalLogic {
  static receiveLogin(): void {
    TacticalData.inst.clearData();
    GameEventManager.on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, TacticalLogic, TacticalLogic.eventPlayerAttrUpdate);
    GameEventManager.on(GameEventType.HERO_QUALITY_UPDATE, TacticalData, TacticalData.eventQualityUp);
    GameEventManager.onMsg(API.ProtoHero_HeroUpStarReq, TacticalData, TacticalData.eventHeroUpStar);
    GameEventManager.on(GameEventType.CAMP_UPDATA, TacticalData, TacticalData.eventHeroUpStar);
  }

  static clearData(): void {
    GameEventManager.off(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, TacticalLogic, TacticalLogic.eventPlayerAttrUpdate);
    GameEventManager.off(GameEventType.HERO_QUALITY_UPDATE, TacticalData, TacticalData.eventQualityUp);
    GameEventManager.offMsg(API.ProtoHero_HeroUpStarReq, TacticalData, TacticalData.eventHeroUpStar);
    GameEventManager.off(GameEventType.CAMP_UPDATA, TacticalData, TacticalData.eventHeroUpStar);
    TacticalData.inst.clearData();
  }

  /** Each level from the opening one on may open a tactic or a site. */
  static eventPlayerAttrUpdate({ resID, value }: { resID: number; value: number }): void {
    if (resID === SysGameConfig.PLAYER_ATTR_LV && value >= FunctionManage.inst.getOpenLV(FunctionManageIdx.TACTICAL))
      TacticalLogic.sendMissionChallengeInfoReq();
  }

  static sendMissionChallengeInfoReq(): void {
    if (ManageBasis.GameSocket.canSend()) Requests.send(API.ProtoTactical_TacticalGetInfoReq);
  }

  static sendTacticalUnlockTacticalReq(tid: number): void {
    Requests.send(API.ProtoTactical_TacticalUnlockTacticalReq, { tid }, { once: true });
  }

  static sendTacticalUnlockAssistedSiteReq(id: number): void {
    Requests.send(API.ProtoTactical_TacticalUnlockAssistedSiteReq, { id }, { once: true });
  }

  static sendTacticalUpgradeTacticalReq(tid: number): void {
    TacticalData.backTacticalData(tid);
    Requests.send(API.ProtoTactical_TacticalUpgradeTacticalReq, { tid }, { once: true });
  }

  static sendTacticalUpgradeTacticalLvReq(tid: number): void {
    TacticalData.backTacticalData(tid);
    Requests.send(API.ProtoTactical_TacticalUpgradeTacticalLvReq, { tid }, { once: true });
  }

  /** A uid of 0 empties the site. */
  static sendTacticalReplaceHeroReq(id: number, heroUid: number): void {
    Requests.send(API.ProtoTactical_TacticalReplaceHeroReq, { id, heroUid }, { once: true });
  }

  static sendTacticalReplaceAllHeroReq(message: { tid: number; heroInfos: Record<string, number> }): void {
    Requests.send(API.ProtoTactical_TacticalReplaceAllHeroReq, message, { once: true });
  }

  static recvMissionChallengeInfoResp(reply: Reply<'ProtoTactical_TacticalGetInfoReq'>): void {
    TacticalData.inst.init(reply);
    GameEventManager.eventMsg(API.ProtoTactical_TacticalGetInfoReq, reply);
  }

  private static take(info: Messages['ProtoTactical.TacticalInfo'] | undefined, code: number, data?: unknown): void {
    if (info) TacticalData.inst.update(info);
    GameEventManager.eventMsg(code, data);
    GameEventManager.event(GameEventType.TACTICAL_REDUPDATE);
  }

  static recvTacticalUnlockTacticalResp({ info }: Reply<'ProtoTactical_TacticalUnlockTacticalReq'>): void {
    TacticalLogic.take(info, API.ProtoTactical_TacticalUnlockTacticalReq);
  }

  static recvTacticalUnlockAssistedSiteResp({ info }: Reply<'ProtoTactical_TacticalUnlockAssistedSiteReq'>): void {
    TacticalLogic.take(info, API.ProtoTactical_TacticalUnlockAssistedSiteReq);
  }

  static recvTacticalUpgradeTacticalResp({ info, ratio }: Reply<'ProtoTactical_TacticalUpgradeTacticalReq'>): void {
    TacticalLogic.take(info, API.ProtoTactical_TacticalUpgradeTacticalReq, ratio);
  }

  /** The pages hear of a level as they do of a star. */
  static recvTacticalUpgradeTacticalLvResp({ info }: Reply<'ProtoTactical_TacticalUpgradeTacticalLvReq'>): void {
    TacticalLogic.take(info, API.ProtoTactical_TacticalUpgradeTacticalReq);
  }

  /** The new placement comes with the whole information. */
  static recvTacticalReplaceHeroResp(): void {}

  static recvTacticalReplaceAllHeroResp({ info }: Reply<'ProtoTactical_TacticalReplaceAllHeroReq'>): void {
    TacticalLogic.take(info, API.ProtoTactical_TacticalReplaceAllHeroReq);
    guideDone();
  }
}
