/*
 * Links the tactics store `TacticalData` to the server and to game events. Login empties the store
 * and registers the listeners, and `clearData` undoes both. Requests go out through the send
 * methods, and most replies come back through a `recv` method that writes to the store first and
 * raises events afterwards, so that listeners reading the store find the new state. The reply to a
 * single unit replacement is the exception: its handler is empty.
 */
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

/** Sends requests about tactics and handles the replies. */
export class TacticalLogic {
  static receiveLogin(): void {
    TacticalData.inst.clearData();
    // Each registration here has a counterpart in `clearData` with the same event, owner and
    // function. A listener added here needs its own removal there.
    GameEventManager.on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, TacticalLogic, TacticalLogic.eventPlayerAttrUpdate);
    GameEventManager.on(GameEventType.HERO_QUALITY_UPDATE, TacticalData, TacticalData.eventQualityUp);
    GameEventManager.onMsg(API.ProtoHero_HeroUpStarReq, TacticalData, TacticalData.eventHeroUpStar);
    // Shares its handler with the star-up reply above, so `eventHeroUpStar` runs for two different
    // sources.
    GameEventManager.on(GameEventType.CAMP_UPDATA, TacticalData, TacticalData.eventHeroUpStar);
  }

  static clearData(): void {
    GameEventManager.off(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, TacticalLogic, TacticalLogic.eventPlayerAttrUpdate);
    GameEventManager.off(GameEventType.HERO_QUALITY_UPDATE, TacticalData, TacticalData.eventQualityUp);
    GameEventManager.offMsg(API.ProtoHero_HeroUpStarReq, TacticalData, TacticalData.eventHeroUpStar);
    GameEventManager.off(GameEventType.CAMP_UPDATA, TacticalData, TacticalData.eventHeroUpStar);
    TacticalData.inst.clearData();
  }

  /** A new player level may unlock a tactic or one of its sites (positions for one unit): request the tactics again. */
  static eventPlayerAttrUpdate({ resID, value }: { resID: number; value: number }): void {
    // Compares only with the opening level, not with the previous level. If tactics open at level
    // 30, an update to 29 sends nothing, while updates to 30 and 31 each request the tactics.
    if (resID === SysGameConfig.PLAYER_ATTR_LV && value >= FunctionManage.inst.getOpenLV(FunctionManageIdx.TACTICAL))
      TacticalLogic.sendMissionChallengeInfoReq();
  }

  static sendMissionChallengeInfoReq(): void {
    // When the socket cannot send, the request is skipped and nothing here repeats it later.
    if (ManageBasis.GameSocket.canSend()) Requests.send(API.ProtoTactical_TacticalGetInfoReq);
  }

  static sendTacticalUnlockTacticalReq(tid: number): void {
    Requests.send(API.ProtoTactical_TacticalUnlockTacticalReq, { tid }, { once: true });
  }

  static sendTacticalUnlockAssistedSiteReq(id: number): void {
    Requests.send(API.ProtoTactical_TacticalUnlockAssistedSiteReq, { id }, { once: true });
  }

  static sendTacticalUpgradeTacticalReq(tid: number): void {
    // Must come before the reply, which overwrites the stored tactic through `storeTactic`.
    // `TacticalUpgrade` shows `oldTacticalData` as the state before the upgrade and, without it,
    // compares the new state with itself.
    TacticalData.backTacticalData(tid);
    Requests.send(API.ProtoTactical_TacticalUpgradeTacticalReq, { tid }, { once: true });
  }

  static sendTacticalUpgradeTacticalLvReq(tid: number): void {
    TacticalData.backTacticalData(tid);
    Requests.send(API.ProtoTactical_TacticalUpgradeTacticalLvReq, { tid }, { once: true });
  }

  /** `heroUid` 0 removes the unit from the site of the tactic. */
  static sendTacticalReplaceHeroReq(id: number, heroUid: number): void {
    Requests.send(API.ProtoTactical_TacticalReplaceHeroReq, { id, heroUid }, { once: true });
  }

  static sendTacticalReplaceAllHeroReq(message: { tid: number; heroInfos: Record<string, number> }): void {
    // `heroInfos` maps site ids to unit uids. From `fillEmptySites` it holds only sites that got a
    // unit: with empty sites 11 and 12 and one free unit of uid 7, it is `{ 11: 7 }`.
    Requests.send(API.ProtoTactical_TacticalReplaceAllHeroReq, message, { once: true });
  }

  static recvMissionChallengeInfoResp(reply: Reply<'ProtoTactical_TacticalGetInfoReq'>): void {
    TacticalData.inst.init(reply);
    GameEventManager.eventMsg(API.ProtoTactical_TacticalGetInfoReq, reply);
  }

  /** Stores a changed tactic and sends the event `code` with `data` to the open windows. */
  private static storeTactic(
    info: Messages['ProtoTactical.TacticalInfo'] | undefined,
    code: number,
    data?: unknown,
  ): void {
    // A reply without `info` leaves the store as it was, but both events below are still raised.
    if (info) TacticalData.inst.update(info);
    GameEventManager.eventMsg(code, data);
    // Follows the update because the red dot checks read the tactics from `TacticalData`.
    GameEventManager.event(GameEventType.TACTICAL_REDUPDATE);
  }

  static recvTacticalUnlockTacticalResp({ info }: Reply<'ProtoTactical_TacticalUnlockTacticalReq'>): void {
    TacticalLogic.storeTactic(info, API.ProtoTactical_TacticalUnlockTacticalReq);
  }

  static recvTacticalUnlockAssistedSiteResp({ info }: Reply<'ProtoTactical_TacticalUnlockAssistedSiteReq'>): void {
    TacticalLogic.storeTactic(info, API.ProtoTactical_TacticalUnlockAssistedSiteReq);
  }

  static recvTacticalUpgradeTacticalResp({ info, ratio }: Reply<'ProtoTactical_TacticalUpgradeTacticalReq'>): void {
    // `ratio` is not stored; it reaches listeners only as the event's data.
    TacticalLogic.storeTactic(info, API.ProtoTactical_TacticalUpgradeTacticalReq, ratio);
  }

  /** Raises the same event as for a new star, because the pages handle a new level in the same way. */
  static recvTacticalUpgradeTacticalLvResp({ info }: Reply<'ProtoTactical_TacticalUpgradeTacticalLvReq'>): void {
    // Passes no data, so listeners to this shared event get `undefined` where a star upgrade
    // passes `ratio`.
    TacticalLogic.storeTactic(info, API.ProtoTactical_TacticalUpgradeTacticalReq);
  }

  /** The server sends all tactics anew with `TacticalGetInfoReq`, so this reply needs no handling. */
  static recvTacticalReplaceHeroResp(): void {}

  static recvTacticalReplaceAllHeroResp({ info }: Reply<'ProtoTactical_TacticalReplaceAllHeroReq'>): void {
    TacticalLogic.storeTactic(info, API.ProtoTactical_TacticalReplaceAllHeroReq);
    // Runs even when the reply had no `info`, since `storeTactic` does not stop on that.
    guideDone();
  }
}
