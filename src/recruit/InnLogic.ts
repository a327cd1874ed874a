import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { DELAY_SEND_MSG } from '../core/DELAY_SEND_MSG';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { Requests } from '../core/Requests';
import { timer } from '../engine/Timers';
import type { DrawRecord } from '../platform/QF_DataStatistics';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { VipData } from '../shop/VipData';
import { begunEvent } from './drawCosts';
import { countDraw } from './drawRecord';
import { InnData } from './InnData';
import { FEAST_PRICE, INN_EVENT, INN_LEVEL, refreshPrice } from './innRules';
import { PubLogic } from './PubLogic';

const { API } = Proto;
const FEASTS = 1;

type Activity = { temActivityPlan: { level1: unknown } } | null | undefined;
const isOpen = (activity: Activity) =>
  !!activity && FunctionManage.inst.IsOpenEx(activity.temActivityPlan.level1 as string);

/** Requests and replies of the inn. Three heroes visit the inn, and the player buys feasts to get their souls. */
export class InnLogic {
  private static data: InnData | null = null;

  static get innData(): InnData {
    return (InnLogic.data ??= new InnData());
  }

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, InnLogic, InnLogic.sendHeroGetInnInfoReq);
    GameEventManager.on(GameEventType.PLAYER_LV_UPDATE, InnLogic, InnLogic.sendHeroGetInnInfoReq);
    timer.once(DELAY_SEND_MSG.PUB_INN, InnLogic, InnLogic.sendHeroGetInnInfoReq);
  }

  static clearData(): void {
    InnLogic.data = new InnData();
    InnLogic.stopAsking();
  }

  private static stopAsking(): void {
    GameEventManager.offAllCaller(InnLogic);
    timer.clearAll(InnLogic);
  }

  /**
   * Whether the player's recruit level is high enough for the inn. Does not check whether the inn's event is running.
   */
  static get isLevelReached(): boolean {
    return PubLogic.inst.m_data.recuitLv >= numberSetting(INN_LEVEL);
  }

  static isShowRedDot(): boolean {
    return isOpen(begunEvent(ActivityDefineType.PUB_INN)) && InnLogic.isLevelReached && InnLogic.isFeastFree;
  }

  /** Whether a feast is free now. The waiting time may have ended since the server's last reply. */
  private static get isFeastFree(): boolean {
    const { freeTimes, nextFreeTime } = InnLogic.innData;
    return freeTimes > 0 || (nextFreeTime > 0 && !InnLogic.getInnNextBuyFreeTime());
  }

  static getInnRefreshNeedGold(): number {
    return refreshPrice(InnLogic.innData.refreshTimes, InnLogic.innData.lockedHeroes.length);
  }

  static getInnBuyNeedGold(): number {
    return numberSetting(FEAST_PRICE);
  }

  static getInnMaxBuyNum(): number {
    return VipData.getVipAnyTimes(FEASTS);
  }

  static getInnBuyNum(): number {
    return InnLogic.getInnMaxBuyNum() - InnLogic.innData.innFeteTimes;
  }

  /** Seconds until the next free feast. */
  static getInnNextBuyFreeTime(): number {
    return Math.max(InnLogic.innData.nextFreeTime - CharData.getCurServerTime(), 0);
  }

  static sendHeroGetInnInfoReq(): void {
    if (!isOpen(ActivityLogic.inst.getDataByDefineID(INN_EVENT))) return;
    Requests.send(API.ProtoHero_HeroGetInnInfoReq);
    InnLogic.stopAsking();
  }

  static recvHeroGetInnInfoResp(reply: Reply<'ProtoHero_HeroGetInnInfoReq'>): void {
    const { innFeteTimes, freeTimes, nextFreeTime, leftRefreshTimes, refreshTimes } = reply;
    Object.assign(InnLogic.innData, { innFeteTimes, freeTimes, nextFreeTime, leftRefreshTimes, refreshTimes });
    InnLogic.showHeroes(reply.innHeroStr);
  }

  private static showHeroes(text: string): void {
    InnLogic.innData.readHeroes(text);
    GameEventManager.event(GameEventType.INN_UPDATE);
  }

  static sendHeroRefreshInnHeroReq(): boolean {
    return Requests.send(
      API.ProtoHero_HeroRefreshInnHeroReq,
      { lockHeroDefIds: InnLogic.innData.lockedHeroes },
      { once: true, wait: 2 },
    );
  }

  static recvHeroRefreshInnHeroResp({
    innHeroStr,
    leftRefreshTimes,
    refreshTimes,
  }: Reply<'ProtoHero_HeroRefreshInnHeroReq'>): void {
    Object.assign(InnLogic.innData, { leftRefreshTimes, refreshTimes });
    InnLogic.showHeroes(innHeroStr);
    GameEventManager.event(GameEventType.INN_REFRESH_ANI);
  }

  /** Requests a feast. `counted` is its analytics record, which is completed and uploaded when the reply arrives. */
  static sendHeroFeteInnReq(counted?: DrawRecord): boolean {
    return Requests.send(API.ProtoHero_HeroFeteInnReq, null, {
      once: true,
      freeAtFirst: true,
      wait: 2,
      context: counted,
    });
  }

  static recvHeroFeteInnResp(reply: Reply<'ProtoHero_HeroFeteInnReq'>): void {
    const { innFeteTimes, freeTimes, nextFreeTime, Item } = reply;
    Object.assign(InnLogic.innData, { innFeteTimes, freeTimes, nextFreeTime: num(nextFreeTime) });
    const counted = Requests.answered as DrawRecord | undefined;
    if (counted) {
      countDraw(
        counted,
        Item.map(({ type, id, num: itemNum }) => ({ itemType: type, itemId: id, itemNum, owned: 0 })),
        [],
        innFeteTimes,
      );
      PubLogic.inst.m_data.Turnplate = counted;
      ManageBasis.DataStatistics?.TurnplateUpload(counted);
    }
    GameEventManager.event(GameEventType.INN_UPDATE);
    if (!GameEventManager.eventMsg(API.ProtoHero_HeroFeteInnReq, reply))
      showRewards(Item.map(({ type, id, num: count }) => `${type}:${id}:${count}`));
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  static sendHeroState(lockHeroIndex: number, lockStatus: number): boolean {
    return Requests.send(API.ProtoHero_HeroSetInnHeroStatusReq, { lockHeroIndex, lockStatus }, { once: true, wait: 2 });
  }

  static recvHeroState({ innHeroStr }: Reply<'ProtoHero_HeroSetInnHeroStatusReq'>): void {
    InnLogic.showHeroes(innHeroStr);
  }
}
