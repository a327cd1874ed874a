import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { MarchKind } from '../fieldmap/rules';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { EscortData } from './EscortData';

// Requests and replies about escorts, the carts with goods that players send over the treasure map. Each `recv…` stores
// a reply in `EscortData`, and then notifies the windows by `eventMsg`.
//
// Some replies do not say what was requested. The request then keeps this as its `context`, and `Requests.answered`
// returns it while the reply is handled.

const { API } = Proto;
const SETS_OFF_FOR_TEXT = 1128010;
const FIRST_CITY = 3002;
const ALL_CARTS = 'all carts';

/** Requests and replies about escorts. */
export class EscortLogic {
  static receiveLogin(): void {
    const { EVERY_DAY_RESET, PLAYER_LV_UPDATE, LOGIN_REGISTER_SUCCESS } = GameEventType;
    GameEventManager.on(EVERY_DAY_RESET, EscortLogic, EscortLogic.requestAll);
    GameEventManager.on(PLAYER_LV_UPDATE, EscortLogic, EscortLogic.requestOnceOpen);
    GameEventManager.on(LOGIN_REGISTER_SUCCESS, EscortLogic, EscortLogic.requestOnceOpen);
  }

  static clearData(): void {
    GameEventManager.offAllCaller(EscortLogic);
  }

  /** Requests the data at each login, and at each new level until the escorts are unlocked. */
  private static requestOnceOpen(): void {
    if (!isUnlocked()) return;
    EscortLogic.requestAll();
    GameEventManager.off(GameEventType.PLAYER_LV_UPDATE, EscortLogic, EscortLogic.requestOnceOpen);
  }

  private static requestAll(): void {
    if (!isUnlocked()) return;
    EscortLogic.sendGetBaseEscortInfo();
    EscortLogic.sendGetAllEscortMarchRouteInfo();
    EscortLogic.sendGetAllEscortMarchTime();
  }

  static sendGetBaseEscortInfo(): void {
    Requests.send(API.ProtoEscort_EscortGetBaseEscortInfoReq);
  }

  static recvBaseEscortInfo(reply: Reply<'ProtoEscort_EscortGetBaseEscortInfoReq'>): void {
    EscortData.inst.setEscortBaseInfo(reply);
    GameEventManager.eventMsg(API.ProtoEscort_EscortGetBaseEscortInfoReq, reply);
  }

  static sendGetAllEscortMarchTime(): void {
    Requests.send(API.ProtoEscort_EscortGetAllEscortMarchTimeReq);
  }

  static recvAllEscortMarchTime(reply: Reply<'ProtoEscort_EscortGetAllEscortMarchTimeReq'>): void {
    EscortData.inst.setBaseEscortInfo(reply);
    GameEventManager.eventMsg(API.ProtoEscort_EscortGetAllEscortMarchTimeReq, reply);
  }

  static sendGetAllEscortMarchRouteInfo(): void {
    Requests.send(API.ProtoEscort_EscortGetAllEscortMarchRouteInfoReq, null, { context: ALL_CARTS });
  }

  static recvAllEscortMarchRouteInfo(reply: Reply<'ProtoEscort_EscortGetAllEscortMarchRouteInfoReq'>): void {
    const { inst } = EscortData;
    // The reply to a request contains all carts, so the stored carts are removed first. Other messages contain only the
    // cart that has changed.
    if (Requests.answered === ALL_CARTS)
      for (const carts of [inst.MyEscortRouteMap, inst.AllEscortRouteMap]) carts.clear();
    inst.setAllMarchRouteInfo(reply);
    GameEventManager.eventMsg(API.ProtoEscort_EscortGetAllEscortMarchRouteInfoReq, reply);
  }

  static sendGetEventLog(): void {
    Requests.send(API.ProtoEscort_EscortGetEventLogReq);
    EscortData.inst.AllEscortLog = [];
  }

  static recvEventLog(reply: Reply<'ProtoEscort_EscortGetEventLogReq'>): void {
    EscortData.inst.setGetEventLog(reply);
    GameEventManager.eventMsg(API.ProtoEscort_EscortGetEventLogReq, reply);
  }

  /** Sends the player's cart with its escort. `heroUids` are separated by commas. The reply names the goal of the cart. */
  static sendEscortMarchSetOff(heroUids: string): void {
    const cart = TemplateReader.getTemplateById(TemplateReader.EXPRESS, EscortData.inst.escortQuality);
    const city = TemplateReader.getTemplateById(TemplateReader.HLMAPAREA, cart?.city ?? FIRST_CITY);
    const ownHeroIdsStr = `${heroUids},${MarchKind.ESCORT}`;
    Requests.send(API.ProtoEscort_EscortEscortMarchSetOffReq, { ownHeroIdsStr }, { once: true, context: city?.name });
  }

  static recvEscortMarchSetOff(reply: Reply<'ProtoEscort_EscortEscortMarchSetOffReq'>): void {
    prompt(SETS_OFF_FOR_TEXT, Requests.answered ?? '');
    EscortLogic.sendGetAllEscortMarchRouteInfo();
    GameEventManager.eventMsg(API.ProtoEscort_EscortEscortMarchSetOffReq, reply);
  }

  /** Requests a better cart for gold. `refreshType` 0 searches for one, 1 buys the best one. */
  static sendRefreshEscortQuality(refreshType: number): void {
    Requests.send(
      API.ProtoEscort_EscortRefreshEscortQualityReq,
      { refreshType },
      { once: true, freeAtFirst: true, context: refreshType },
    );
  }

  static recvRefreshEscortQuality(reply: Reply<'ProtoEscort_EscortRefreshEscortQualityReq'>): void {
    EscortData.inst.setQualityInfo(reply);
    GameEventManager.eventMsg(API.ProtoEscort_EscortRefreshEscortQualityReq, [Number(Requests.answered), reply]);
  }

  static sendReceiveEscortAward(cartUid: number): void {
    Requests.send(
      API.ProtoEscort_EscortReceiveEscortAwardReq,
      { escortUid: BigInt(cartUid) },
      { once: cartUid, context: cartUid },
    );
  }

  static recvReceiveEscortAward(reply: Reply<'ProtoEscort_EscortReceiveEscortAwardReq'>): void {
    showRewards(reply.rewardStr);
    EscortData.inst.receiveEscortAward(Number(Requests.answered));
    GameEventManager.eventMsg(API.ProtoEscort_EscortReceiveEscortAwardReq, reply);
  }

  static sendReceiveEscortLvAward(awardId: number): void {
    Requests.send(API.ProtoEscort_EscortReceiveEscortLvAwardReq, { awardId }, { once: awardId, context: awardId });
  }

  /** Shows the claimed award for experience. The reply does not contain it, so it is read from the table. */
  static recvReceiveEscortLvAward(reply: Reply<'ProtoEscort_EscortReceiveEscortLvAwardReq'>): void {
    const id = Number(Requests.answered);
    const award = TemplateReader.getTemplateById(TemplateReader.EXPRESS_REWARD, id);
    if (award) showRewards(award.reward);
    EscortData.inst.escortRewardMap.set(id, true);
    GameEventManager.eventMsg(API.ProtoEscort_EscortReceiveEscortLvAwardReq, reply);
  }

  /** Notifies the server that the player has closed the windows of escorts. */
  static sendPlayerExistTemple(): void {
    Requests.send(API.ProtoEscort_EscortExistEscortReq);
  }
}

const isUnlocked = (): boolean => FunctionManage.inst.IsOpen(FunctionManageIdx.EVENT_ESCORT);
