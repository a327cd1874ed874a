import { PubData } from './PubData';
import type { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { DELAY_SEND_MSG } from '../core/DELAY_SEND_MSG';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { Requests, Wait } from '../core/Requests';
import { timer } from '../engine/Timers';
import type { DrawRecord } from '../platform/QF_DataStatistics';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { VipData } from '../shop/vip/VipData';
import { begunEvent } from './openPools';
import { InnData } from './InnData';
import { FEAST_PRICE, INN_EVENT, INN_LEVEL, refreshPrice } from './innRules';
import { completeRecord } from './drawRecord';

const { API } = Proto;
/** Column of the VIP table with the most paid feasts per day. */
const PAID_FEASTS = 'feteInnTimes';

/** Whether the event exists and the player's level is high enough for it. */
const isForPlayer = (event: ActivityInfo | null | undefined): boolean =>
  !!event && FunctionManage.inst.IsOpenEx(event.temActivityPlan.level1);

/**
 * Requests and replies of the inn. Three heroes visit the inn, and the player gives feasts to get their souls. Some
 * feasts are free, others cost gold. A refresh brings other heroes, except in the places that the player has locked.
 * Each reply is stored in `innData`, and `INN_UPDATE` redraws the inn.
 */
export class InnLogic {
  private static data: InnData | null = null;

  static get innData(): InnData {
    return (InnLogic.data ??= new InnData());
  }

  /**
   * Requests the data of the inn after a login. If the inn is still closed, the request follows when an event begins or
   * the player's level rises.
   */
  static receiveLogin(): void {
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, InnLogic, InnLogic.sendHeroGetInnInfoReq);
    GameEventManager.on(GameEventType.PLAYER_LV_UPDATE, InnLogic, InnLogic.sendHeroGetInnInfoReq);
    timer.once(DELAY_SEND_MSG.PUB_INN, InnLogic, InnLogic.sendHeroGetInnInfoReq);
  }

  /** Requests the state of the inn, unless the inn is still closed to the player. */
  static sendHeroGetInnInfoReq(): void {
    if (!isForPlayer(ActivityLogic.inst.getDataByDefineID(INN_EVENT))) return;
    Requests.send(API.ProtoHero_HeroGetInnInfoReq);
    InnLogic.stopWaitingForInn();
  }

  /** Removes what `receiveLogin` has registered. */
  private static stopWaitingForInn(): void {
    GameEventManager.offAllCaller(InnLogic);
    timer.clearAll(InnLogic);
  }

  static clearData(): void {
    InnLogic.data = new InnData();
    InnLogic.stopWaitingForInn();
  }

  static recvHeroGetInnInfoResp(reply: Reply<'ProtoHero_HeroGetInnInfoReq'>): void {
    const { innFeteTimes, freeTimes, nextFreeTime, leftRefreshTimes, refreshTimes } = reply;
    Object.assign(InnLogic.innData, { innFeteTimes, freeTimes, nextFreeTime, leftRefreshTimes, refreshTimes });
    InnLogic.updateHeroes(reply.innHeroStr);
  }

  private static updateHeroes(text: string): void {
    InnLogic.innData.readHeroes(text);
    GameEventManager.event(GameEventType.INN_UPDATE);
  }

  /** Requests other heroes for all places that are not locked. */
  static sendHeroRefreshInnHeroReq(): boolean {
    return Requests.send(
      API.ProtoHero_HeroRefreshInnHeroReq,
      { lockHeroDefIds: InnLogic.innData.lockedHeroes },
      { once: true, wait: Wait.BLOCKED_INPUT },
    );
  }

  static recvHeroRefreshInnHeroResp(reply: Reply<'ProtoHero_HeroRefreshInnHeroReq'>): void {
    const { innHeroStr, leftRefreshTimes, refreshTimes } = reply;
    Object.assign(InnLogic.innData, { leftRefreshTimes, refreshTimes });
    InnLogic.updateHeroes(innHeroStr);
    GameEventManager.event(GameEventType.INN_REFRESH_ANI);
  }

  /** Requests a feast. `record` is for the analytics. It is completed and uploaded when the reply arrives. */
  static sendHeroFeteInnReq(record?: DrawRecord): boolean {
    return Requests.send(API.ProtoHero_HeroFeteInnReq, null, {
      once: true,
      freeAtFirst: true,
      wait: Wait.BLOCKED_INPUT,
      context: record,
    });
  }

  /** Receives the rewards of a feast: souls of the heroes at the inn. */
  static recvHeroFeteInnResp(reply: Reply<'ProtoHero_HeroFeteInnReq'>): void {
    const { innFeteTimes, freeTimes, nextFreeTime, Item: rewards } = reply;
    Object.assign(InnLogic.innData, { innFeteTimes, freeTimes, nextFreeTime: num(nextFreeTime) });

    const analyticsRecord = Requests.answered as DrawRecord | undefined;
    if (analyticsRecord) {
      const drawn = rewards.map(({ type, id, num: count }) => ({
        itemType: type,
        itemId: id,
        itemNum: count,
        owned: 0,
      }));
      completeRecord(analyticsRecord, drawn, [], innFeteTimes);
      PubData.current.Turnplate = analyticsRecord;
      ManageBasis.DataStatistics.TurnplateUpload(analyticsRecord);
    }

    GameEventManager.event(GameEventType.INN_UPDATE);
    // The open page of the inn lets the rewards fly to the main interface.
    const areRewardsShown = GameEventManager.eventMsg(API.ProtoHero_HeroFeteInnReq, reply);
    if (!areRewardsShown) showRewards(rewards.map(({ type, id, num: count }) => `${type}:${id}:${count}`));
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  /** Locks the hero in a place of the inn (`lockStatus` 1) or unlocks him (0). A refresh keeps locked heroes. */
  static sendHeroState(lockHeroIndex: number, lockStatus: number): boolean {
    return Requests.send(
      API.ProtoHero_HeroSetInnHeroStatusReq,
      { lockHeroIndex, lockStatus },
      { once: true, wait: Wait.BLOCKED_INPUT },
    );
  }

  static recvHeroState({ innHeroStr }: Reply<'ProtoHero_HeroSetInnHeroStatusReq'>): void {
    InnLogic.updateHeroes(innHeroStr);
  }

  // What the player can do now

  /** Whether the recruit level is high enough for the inn. Does not check whether the inn's event is running. */
  static get isLevelReached(): boolean {
    return PubData.current.recuitLv >= numberSetting(INN_LEVEL);
  }

  /** Whether a feast is free now. */
  static isShowRedDot(): boolean {
    const isInnOpen = isForPlayer(begunEvent(ActivityDefineType.PUB_INN)) && InnLogic.isLevelReached;
    if (!isInnOpen) return false;
    // The waiting time for a free feast may have ended since the server's last reply.
    const { freeTimes, nextFreeTime } = InnLogic.innData;
    const isWaitOver = nextFreeTime > 0 && !InnLogic.getInnNextBuyFreeTime();
    return freeTimes > 0 || isWaitOver;
  }

  /** Gold price of a refresh when no free one is left. */
  static getInnRefreshNeedGold(): number {
    return refreshPrice(InnLogic.innData.refreshTimes, InnLogic.innData.lockedHeroes.length);
  }

  /** Gold price of a feast. */
  static getInnBuyNeedGold(): number {
    return numberSetting(FEAST_PRICE);
  }

  /** Number of feasts that the player can buy each day. */
  static getInnMaxBuyNum(): number {
    return VipData.getVipAnyTimes(PAID_FEASTS);
  }

  /** Number of feasts that the player can still buy today. */
  static getInnBuyNum(): number {
    return InnLogic.getInnMaxBuyNum() - InnLogic.innData.innFeteTimes;
  }

  /** Seconds until the next free feast. */
  static getInnNextBuyFreeTime(): number {
    return Math.max(InnLogic.innData.nextFreeTime - CharData.getCurServerTime(), 0);
  }
}
