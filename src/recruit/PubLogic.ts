import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { currentGuideStep, guideDone, thenGuideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import type { SettingId } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { stage } from '../engine/Stage';
import { Proto, type Reply } from '../proto/Proto';
import { ItemEffectTweenData } from '../ui/framework/ItemEffectTweenData';
import { rewardTarget } from '../ui/widgets/flyRewards';
import { showRewards } from '../ui/widgets/showRewards';
import * as drawCosts from './drawCosts';
import { countDraw, type Drawn, initTurnplate } from './drawRecord';
import * as optionalHeroes from './optionalHeroes';
import * as poolContents from './poolContents';
import { BONUS_PER_TOKEN, ITEM_PRICES, POOL_KINDS, poolOfKind, TROOP_GIFTS } from './poolRules';
import { PubData } from './PubData';
import { PubTab } from './PubTab';
import * as wishes from './wishes';

const { API } = Proto;
const TEN = 10;
export const CAP_REACHED_TEXT = 702295;
export const SKIP_SHOW = 'PUB_SKIP_ANI';
const times = (setting: SettingId, count: number) => {
  const [type, id, each] = TemplateReader.getGameConfig(setting).split(':').map(Number);
  return `${type}:${id}:${each * count}`;
};

/** Data that the client keeps with a draw request until the reply arrives. */
interface Draw {
  tab: PubTab;
  buyType: number;
  /** Number of items that a draw from the senior pool costs; 0 in other pools. Each item spent brings a bonus. */
  m_nBuyItemValue: number;
  counted: ReturnType<typeof initTurnplate>;
}

/** Requests and replies of the tavern: draws, and the recruit level, which rises with the number of draws. */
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
    const refusal = drawCosts.isOver(tab)
      ? Text.IS_OVER
      : tab === PubTab.CROSS_SERVER && !drawCosts.isWithinCap(buyType) && CAP_REACHED_TEXT;
    if (refusal) {
      prompt(refusal);
      return false;
    }
    if (drawCosts.isFree(tab, buyType) || drawCosts.hasEnoughItems(tab, buyType))
      return PubLogic.sendBuyMsg(tab, buyType);
    if (ITEM_PRICES[tab]) openPanel(PanelManageIdx.PUB_SHOP, { param: String(tab) });
    else openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: drawCosts.getNeedItemID(tab) });
    return false;
  }

  static sendBuyMsg(tab: PubTab, buyType: number): boolean {
    if (tab === PubTab.Normal)
      return PubLogic.sendHeroGetGenRecruitReq(drawCosts.getNeedItemValue(tab, buyType), buyType);
    if (tab === PubTab.CROSS_SERVER) return PubLogic.sendActivityRecruitReq(buyType);
    return buyType === 0 ? PubLogic.sendHeroGoldOneRecruitReq(tab) : PubLogic.sendHeroGoldTenRecruitReq(tab);
  }

  private static draw(
    tab: PubTab,
    buyType: number,
    count = buyType === 0 ? 1 : TEN,
  ): { once: true; wait: 2; freeAtFirst: boolean; guide?: number; context: Draw } {
    const bonus = tab === PubTab.Senior ? drawCosts.getNeedItemValue(tab, buyType) : 0;
    return {
      once: true,
      wait: 2,
      freeAtFirst: buyType === 0,
      guide: buyType === 0 || tab === PubTab.Normal ? currentGuideStep() : undefined,
      context: { tab, buyType, m_nBuyItemValue: bonus, counted: initTurnplate(PubLogic.inst, tab, buyType, count) },
    };
  }

  static sendHeroGetGenRecruitReq(recruitNum: number, buyType: number): boolean {
    return Requests.send(
      API.ProtoHero_HeroGetGenRecruitReq,
      { recruitNum },
      PubLogic.draw(PubTab.Normal, buyType, recruitNum),
    );
  }

  static sendHeroGoldOneRecruitReq(tab: PubTab): boolean {
    return Requests.send(API.ProtoHero_HeroGoldOneRecruitReq, { type: POOL_KINDS[tab] }, PubLogic.draw(tab, 0));
  }

  static sendHeroGoldTenRecruitReq(tab: PubTab): boolean {
    return Requests.send(API.ProtoHero_HeroGoldTenRecruitReq, { type: POOL_KINDS[tab] }, PubLogic.draw(tab, 1));
  }

  static sendActivityRecruitReq(buyType: number): boolean {
    return Requests.send(
      API.ProtoHero_HeroWgbyRecruitReq,
      { num: buyType === 0 ? 1 : TEN },
      PubLogic.draw(PubTab.CROSS_SERVER, buyType),
    );
  }

  /**
   * Buys `count` items for draws with gold. `pack` describes the same items as "type:id:count", to show them as a
   * reward.
   */
  static sendHeroRecruitBuyItem(type: number, count: number, pack: string): boolean {
    const body = { type, num: count };
    return Requests.send(API.ProtoHero_HeroBuyRecruitItemReq, body, { once: true, wait: 2, context: pack });
  }

  // State of the pools, and rewards of draws

  static sendHeroGetRecruitInfoReq(): void {
    Requests.send(API.ProtoHero_HeroGetRecruitInfoReq);
  }

  static recvRecruitInfo(reply: Reply<'ProtoHero_HeroGetRecruitInfoReq'>): void {
    PubData.current.init(reply);
    optionalHeroes.updateOptionalData();
  }

  static recvHeroGetGenRecruitResp(reply: Reply<'ProtoHero_HeroGetGenRecruitReq'>): void {
    const data = PubData.current;
    data.jiuRecruitTime = num(reply.recruitRecoverTimestamp);
    data.m_nJiuUsedFreeValue = reply.recruitFreeTimes;
    data.m_mapRecruitTotalValue.set(PubTab.Normal, reply.recruitTotalTimes);
    const draw = Requests.answered as Draw | undefined;
    if (draw) PubLogic.count(draw, reply.rewardInfo, []);
    PubLogic.showList(PubTab.Normal, draw?.buyType ?? 0, reply.rewardInfo, []);
    GameEventManager.event(GameEventType.PUB_UPDATE);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
    guideDone();
  }

  static recvHeroGoldOneRecruitResp(reply: Reply<'ProtoHero_HeroGoldOneRecruitReq'>): void {
    const data = PubData.current;
    const tab = poolOfKind(reply.type);
    data.m_goldDayOneValue = reply.dayOneGoldRecruitTimes;
    if (tab === PubTab.Senior) data.m_mapRecruitFreeTime.set(tab, num(reply.oneGoldRecoverTimestamp));
    if (tab === PubTab.HERORECUIT) data.m_mapRecruitFreeTime.set(tab, num(reply.limitHeroRecoverTimestamp));
    PubLogic.recvGold(reply, 0);
  }

  static recvHeroGoldTenRecruitResp(reply: Reply<'ProtoHero_HeroGoldTenRecruitReq'>): void {
    PubLogic.recvGold(reply, 1);
  }

  private static recvGold(
    reply: Reply<'ProtoHero_HeroGoldTenRecruitReq'> | Reply<'ProtoHero_HeroGoldOneRecruitReq'>,
    buyType: number,
  ): void {
    const data = PubData.current;
    const totals = data.m_mapRecruitTotalValue;
    const tab = poolOfKind(reply.type);
    if (tab === undefined) return;
    if (tab === PubTab.Senior) data.setSeniorTotal(reply.goldRecruitTotalTimes);
    if (tab === PubTab.HERORECUIT) totals.set(tab, reply.limitHeroRecruitTotalTimes);
    if (tab === PubTab.Army_Normal) totals.set(tab, reply.goldCommArmyRecruitTotalTimes);
    if (tab === PubTab.Army_Senior) totals.set(tab, reply.goldArmyRecruitTotalTimes);
    if (tab === PubTab.God) {
      totals.set(tab, reply.sjRecruitTimes);
      data.m_nGodLifelongValue = reply.sjRecruitTotalTimes;
    }
    data.recruitCount = num(reply.recruitCount);
    PubLogic.recv(tab, buyType, reply.rewardInfo, reply.extraRewardStr);
  }

  static recvActivityRecruit(reply: Reply<'ProtoHero_HeroWgbyRecruitReq'>): void {
    PubData.current.recruitCount = num(reply.recruitCount);
    const event = drawCosts.eventOf(PubTab.CROSS_SERVER);
    if (event) event.mapOtherInfo.free = reply.time;
    GameEventManager.eventMsg(API.ProtoHero_HeroWgbyRecruitReq, reply);
    PubLogic.recv(PubTab.CROSS_SERVER, (Requests.answered as Draw | undefined)?.buyType ?? 0, reply.rewardInfo, '');
  }

  /**
   * Shows the rewards of a draw one by one, or in a list if the player skips the animation. The common pool always uses
   * the list and does not call this function.
   */
  static recv(tab: PubTab, buyType: number, reward: Drawn[], extra: string): void {
    const draw = Requests.answered as Draw | undefined;
    const gift: string[] = [];
    if (draw?.m_nBuyItemValue) {
      gift.push(times(BONUS_PER_TOKEN, draw.m_nBuyItemValue));
      flyToBag(gift[0]);
    }
    const own = TROOP_GIFTS[tab];
    if (own) gift.splice(0, gift.length, times(own, buyType === 0 ? 1 : TEN));
    if (extra) gift.push(extra);
    if (draw) PubLogic.count(draw, reward, gift);
    if (ComFunConfig.LoadLocalUserData(SKIP_SHOW)) PubLogic.showList(tab, buyType, reward, gift);
    else PubLogic.showOneByOne(tab, buyType, reward, gift);
    GameEventManager.event(GameEventType.PUB_UPDATE);
  }

  private static showOneByOne(tab: PubTab, buyType: number, reward: Drawn[], gift: string[]): void {
    const show = ManageBasis.PanelManage.getPanelById(PanelManageIdx.PUB_SHOW, false);
    if (show?.isPlaying()) {
      show.gather(reward, gift);
      return;
    }
    GameEventManager.event(GameEventType.PUB_SHOW);
    openPanel(
      PanelManageIdx.PUB_SHOW,
      { tab, buyType, reward, gift },
      tab === PubTab.Army_Senior ? thenGuideDone() : null,
    );
  }

  static recvBuyRecruitItem(reply: Reply<'ProtoHero_HeroBuyRecruitItemReq'>): void {
    if (!GameEventManager.eventMsg(API.ProtoHero_HeroBuyRecruitItemReq, reply))
      showRewards(String(Requests.answered ?? ''));
  }

  /** Shows the rewards in a list, with a button to draw again. */
  private static showList(tab: PubTab, buyType: number, reward: Drawn[], gift: string[]): void {
    showRewards(
      reward.map(rewardEntry),
      { gift },
      Callback.of(null, () => {
        const dialog = ManageBasis.PanelManage.getPanelById(PanelManageIdx.COMMON_OBTAIN_DIALOG)!;
        const view = dialog.view;
        dialog.setStatus({ status: 1 });
        drawCosts.showDrawCost(view.getChild('com_cost'), tab, buyType);
        dialog.onCallbackAgain(null, () => {
          dialog.onCallbackClose(null, () => {});
          dialog.closeInterface();
          if (tab === PubTab.Normal || !wishes.isOpenPubWish(tab, true)) PubLogic.onBuyMB(tab, buyType);
        });
        if (tab !== PubTab.Normal) dialog.onCallbackClose(null, () => wishes.isOpenPubWish(tab));
      }),
    );
  }

  private static count({ tab, counted }: Draw, reward: Drawn[], gift: string[]): void {
    const data = PubData.current;
    countDraw(counted, reward, gift, tab === PubTab.God ? data.m_nGodLifelongValue : data.getRecruitTotalValue(tab));
    data.Turnplate = counted;
    ManageBasis.DataStatistics?.TurnplateUpload(counted);
  }

  // Recruit level

  static sendRecruitLevelReq(first: boolean): void {
    PubData.current.isInitLevelMs = first;
    Requests.send(API.ProtoPlayer_PlayerRecruitLevelInfoReq);
  }

  static recvRecruitLevelReq(reply: Reply<'ProtoPlayer_PlayerRecruitLevelInfoReq'>): void {
    const data = PubData.current;
    if (reply.level !== data.recuitLv && !data.isInitLevelMs) data.isLevelUp = true;
    data.isInitLevelMs = false;
    data.recuitLv = reply.level;
    data.freeRecuLv = reply.freeLevel;
    data.paidRecuLv = reply.paidLevel;
    data.recruitCount = num(reply.recruitCount);
    optionalHeroes.updateOptionalData();
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerRecruitLevelInfoReq, reply);
  }

  /** Claims the next reward for a recruit level. `type` is 1 for the free reward, 2 for the reward that costs gold. */
  static sendGetRecruitLevelReward(type: number): boolean {
    return Requests.send(API.ProtoPlayer_PlayerRecruitLevelRewardReq, { type }, { once: true, wait: 2 });
  }

  static recvRecruitLevelReward({ rewards }: Reply<'ProtoPlayer_PlayerRecruitLevelRewardReq'>): void {
    showRewards(rewards);
  }

  static isFreeReward(): boolean {
    const { freeRecuLv, recuitLv, hasArrived: isKnown } = PubData.current;
    return isKnown && freeRecuLv < recuitLv;
  }

  get m_data(): PubData {
    return PubData.current;
  }

  // Functions of `poolContents`, `wishes`, `optionalHeroes` and `drawCosts` that are also available through `PubLogic`

  static readonly getKuaku = poolContents.getKuaku;
  static readonly getHeroCityID = poolContents.getHeroCityID;
  static readonly isArmyAddKaku = poolContents.isArmyAddKaku;
  static readonly isHeroAddKaku = poolContents.isHeroAddKaku;
  static readonly isShowHeroByRateShow = poolContents.isShowHeroByRateShow;
  static readonly getHeroFromKaku = poolContents.getHeroFromKaku;
  static readonly getArmyFromKaku = poolContents.getArmyFromKaku;
  static readonly getInnHero = poolContents.getInnHero;

  static readonly getWishKaku = wishes.getWishKaku;
  static readonly getOpenWishPosNumber = wishes.getOpenWishPosNumber;
  static readonly getOpenWishPosRecruitNumber = wishes.getOpenWishPosRecruitNumber;
  static readonly getOpenWishNextOpenRecruitNumber = wishes.getOpenWishNextOpenRecruitNumber;
  readonly getWishHero = wishes.getWishHero;
  readonly getWishHeroStates = wishes.getWishHeroStates;
  readonly getWishHeroNumber = wishes.getWishHeroNumber;
  readonly getWishHeroId = wishes.getWishHeroId;
  readonly getWishHeroState = wishes.getWishHeroState;
  static readonly isOpenPubWish = wishes.isOpenPubWish;
  static readonly sendWishReq = wishes.sendWishReq;
  static readonly recvWishReq = wishes.recvWishReq;

  static readonly getOptionalValue = optionalHeroes.getOptionalValue;
  static readonly changeOptionalHero = optionalHeroes.changeOptionalHero;
  static readonly isOptionalHero = optionalHeroes.isOptionalHero;
  static readonly isOptionalLock = optionalHeroes.isOptionalLock;
  static readonly sendOptionalHero = optionalHeroes.sendOptionalHero;
  static readonly recvOptionalHero = optionalHeroes.recvOptionalHero;
  static readonly updateOptionalData = optionalHeroes.updateOptionalData;

  readonly isOpen = drawCosts.isOpen;
  readonly getFunctionID = drawCosts.getFunctionID;
  readonly getHaveItemValue = drawCosts.getHaveItemValue;
  readonly getNeedItemID = drawCosts.getNeedItemID;
  readonly getNeedItemValue = drawCosts.getNeedItemValue;
  readonly isFree = drawCosts.isFree;
  readonly getFreeTime = drawCosts.getFreeTime;
  readonly isCovered = drawCosts.hasEnoughItems;
  readonly getExchangeItemID = drawCosts.getExchangeItemID;
  readonly getExchangeItemNeedValue = drawCosts.getExchangeItemNeedValue;
  static readonly isShowRedDot = drawCosts.isShowRedDot;
  static readonly isPoolRed = drawCosts.isPoolRed;
}

/** A reward entry "type:id:count". A fourth field of 1 marks a unit that the player already had. */
export function rewardEntry({ itemType, itemId, itemNum, owned }: Drawn): string {
  return [itemType, itemId, itemNum, ...(owned === 1 ? [1] : [])].join(':');
}

function flyToBag(data: string): void {
  ManageBasis.TweenEffect?.createGetItemEffect(
    Object.assign(new ItemEffectTweenData(), {
      data,
      dropComX: stage.width / 2,
      dropComY: stage.height / 2,
      targetCom: rewardTarget(),
      isForceShowTargetCom: true,
    }),
  );
}
