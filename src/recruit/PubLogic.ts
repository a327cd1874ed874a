import { isShowRedDot } from './poolDots';
import { isOver, isWithinCap } from './openPools';
import { updateOptionalData } from './optionalHeroes';
import { isFree } from './freeDraws';
import { getNeedItemID, getNeedItemValue, hasEnoughItems } from './drawCosts';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { currentGuideStep } from '../core/guide';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests, Wait } from '../core/Requests';
import { Text, type TextId } from '../core/texts';
import type { DrawRecord } from '../platform/QF_DataStatistics';
import { Proto, type Reply } from '../proto/Proto';
import { BuyType, rewardCountOf } from './BuyType';
import { initTurnplate } from './drawRecord';
import { ITEM_PRICES, POOL_KINDS, poolOfKind } from './poolRules';
import { PubData } from './PubData';
import { PubTab } from './PubTab';

const { API } = Proto;
/** Says that the player has used up the draws that the event allows him. */
export const CAP_REACHED_TEXT = 702295;
/** Key of the setting that shows the rewards of draws without the animation. */
export const SKIP_SHOW = 'PUB_SKIP_ANI';

/** Data that the client keeps with a draw request until the reply arrives. */
export interface Draw {
  tab: PubTab;
  buyType: number;
  /** Number of items that a draw from the senior pool costs; 0 in other pools. Each item spent brings a bonus. */
  m_nBuyItemValue: number;
  record: DrawRecord;
}

/**
 * Requests for draws in the tavern, where the player draws random heroes and troop types from pools. The client names a
 * pool by its `PubTab`, and messages by a number, their `type` (see `POOL_KINDS`).
 *
 * A tap on a button for draws calls `onBuyMB`, and `sendBuyMsg` then sends the request of this pool. `drawReplies`
 * receives the rewards, and `PubData` keeps the state of the pools.
 */
export class PubLogic {
  private static _inst: PubLogic | null = null;

  static get inst(): PubLogic {
    return (PubLogic._inst ??= new PubLogic());
  }

  /** Random hero and troop types that the tavern shows until it is closed; 0 until they are selected. */
  m_randomHero = 0;
  m_randomArmy = 0;
  m_randomArmyNormal = 0;

  receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, PubLogic, PubLogic.sendHeroGetRecruitInfoReq);
  }

  clearData(): void {
    GameEventManager.offAllCaller(PubLogic);
    PubData.current = new PubData();
  }

  getMsgTypeByTab(tab: PubTab): number {
    return POOL_KINDS[tab] ?? 0;
  }

  getTabByMsgType(type: number): PubTab | undefined {
    return poolOfKind(type);
  }

  // Requests for draws

  /**
   * Requests a draw. If items are missing, opens a window where the player can get them. Returns whether the request
   * was sent.
   */
  static onBuyMB(tab: PubTab, buyType: number): boolean {
    const refusal = refusalOf(tab, buyType);
    if (refusal) {
      prompt(refusal);
      return false;
    }
    const canPay = isFree(tab, buyType) || hasEnoughItems(tab, buyType);
    if (canPay) return PubLogic.sendBuyMsg(tab, buyType);
    const areItemsSold = !!ITEM_PRICES[tab];
    if (areItemsSold) openPanel(PanelManageIdx.PUB_SHOP, { param: String(tab) });
    else openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: getNeedItemID(tab) });
    return false;
  }

  /** Requests a draw that is free or that the player can pay. Each kind of pool has a request of its own. */
  static sendBuyMsg(tab: PubTab, buyType: number): boolean {
    if (tab === PubTab.Normal) return PubLogic.sendHeroGetGenRecruitReq(getNeedItemValue(tab, buyType), buyType);
    if (tab === PubTab.CROSS_SERVER) return PubLogic.sendActivityRecruitReq(buyType);
    return buyType === BuyType.ONE ? PubLogic.sendHeroGoldOneRecruitReq(tab) : PubLogic.sendHeroGoldTenRecruitReq(tab);
  }

  /** Options of a draw request. */
  private static drawOptions(
    tab: PubTab,
    buyType: number,
  ): { once: true; wait: Wait; freeAtFirst: boolean; guide?: number; context: Draw } {
    const isSingle = buyType === BuyType.ONE;
    const canBeTutorialStep = isSingle || tab === PubTab.Normal;
    const itemCount = getNeedItemValue(tab, buyType);
    // The analytics record has the number of draws but, for the common pool, the number of spent items.
    const recordedTimes = tab === PubTab.Normal ? itemCount : rewardCountOf(buyType);
    return {
      once: true,
      wait: Wait.BLOCKED_INPUT,
      // Ignores repeated taps for longer: only single draws can be free, and the next one may cost something.
      freeAtFirst: isSingle,
      guide: canBeTutorialStep ? currentGuideStep() : undefined,
      // `drawReplies` reads this when the reply arrives.
      context: {
        tab,
        buyType,
        m_nBuyItemValue: tab === PubTab.Senior ? itemCount : 0,
        record: initTurnplate(tab, buyType, recordedTimes),
      },
    };
  }

  /** Requests a draw from the common pool. `recruitNum` is the number of items that the draw costs. */
  static sendHeroGetGenRecruitReq(recruitNum: number, buyType: number): boolean {
    return Requests.send(
      API.ProtoHero_HeroGetGenRecruitReq,
      { recruitNum },
      PubLogic.drawOptions(PubTab.Normal, buyType),
    );
  }

  static sendHeroGoldOneRecruitReq(tab: PubTab): boolean {
    const options = PubLogic.drawOptions(tab, BuyType.ONE);
    return Requests.send(API.ProtoHero_HeroGoldOneRecruitReq, { type: POOL_KINDS[tab] }, options);
  }

  static sendHeroGoldTenRecruitReq(tab: PubTab): boolean {
    const options = PubLogic.drawOptions(tab, BuyType.TEN);
    return Requests.send(API.ProtoHero_HeroGoldTenRecruitReq, { type: POOL_KINDS[tab] }, options);
  }

  /** Requests a draw from the cross-server pool. */
  static sendActivityRecruitReq(buyType: number): boolean {
    return Requests.send(
      API.ProtoHero_HeroWgbyRecruitReq,
      { num: rewardCountOf(buyType) },
      PubLogic.drawOptions(PubTab.CROSS_SERVER, buyType),
    );
  }

  /**
   * Buys `count` items for draws with gold. `pack` describes the same items as "type:id:count", to show them as a
   * reward.
   */
  static sendHeroRecruitBuyItem(type: number, count: number, pack: string): boolean {
    const body = { type, num: count };
    return Requests.send(API.ProtoHero_HeroBuyRecruitItemReq, body, {
      once: true,
      wait: Wait.BLOCKED_INPUT,
      context: pack,
    });
  }

  // State of the pools

  static sendHeroGetRecruitInfoReq(): void {
    Requests.send(API.ProtoHero_HeroGetRecruitInfoReq);
  }

  static recvRecruitInfo(reply: Reply<'ProtoHero_HeroGetRecruitInfoReq'>): void {
    PubData.current.init(reply);
    // Chooses a hero permanently for the player if his recruit level allows the first such choice.
    updateOptionalData();
  }

  // Red dots

  /** Whether the player can claim the free reward of a recruit level. */
  static isFreeReward(): boolean {
    const { freeRecuLv: claimedLevel, recuitLv: level, hasArrived } = PubData.current;
    return hasArrived && claimedLevel < level;
  }

  static readonly isShowRedDot = isShowRedDot;
}

/** Text with the reason why the player cannot draw from a pool; null if he can. */
function refusalOf(tab: PubTab, buyType: number): TextId | null {
  if (isOver(tab)) return Text.IS_OVER;
  const isCapReached = tab === PubTab.CROSS_SERVER && !isWithinCap(buyType);
  return isCapReached ? CAP_REACHED_TEXT : null;
}
