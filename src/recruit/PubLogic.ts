import * as drawCosts from './drawCosts';
import * as freeDraws from './freeDraws';
import * as missingWishes from './missingWishes';
import * as optionalHeroes from './optionalHeroes';
import * as openPools from './openPools';
import * as poolContents from './poolContents';
import * as poolDots from './poolDots';
import * as wishCandidates from './wishCandidates';
import * as wishes from './wishes';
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
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { stage } from '../engine/Stage';
import type { DrawRecord } from '../platform/QF_DataStatistics';
import { Proto, type Reply } from '../proto/Proto';
import { ItemEffectTweenData } from '../ui/framework/ItemEffectTweenData';
import { rewardTarget } from '../ui/widgets/flyRewards';
import { showRewards } from '../ui/widgets/showRewards';
import { BuyType, rewardCountOf } from './BuyType';
import { showDrawCost } from './drawControls';
import { type Drawn, rewardEntry } from './drawnReward';
import { initTurnplate, completeRecord } from './drawRecord';
import { BONUS_PER_TOKEN, ITEM_PRICES, POOL_KINDS, poolOfKind, TROOP_GIFTS } from './poolRules';
import { PubData } from './PubData';
import { PubTab } from './PubTab';

const { API } = Proto;
export const CAP_REACHED_TEXT = 702295;
export const SKIP_SHOW = 'PUB_SKIP_ANI';
/** Value of `wait`: the player can do nothing else until the reply arrives. */
const BLOCKS_INPUT = 2;

/** Reads a reward "type:id:count" from a setting, with `factor` times its count. */
function multipliedReward(setting: SettingId, factor: number): string {
  const [type, id, count] = TemplateReader.getGameConfig(setting).split(':').map(Number);
  return `${type}:${id}:${count * factor}`;
}

/** Data that the client keeps with a draw request until the reply arrives. */
interface Draw {
  tab: PubTab;
  buyType: number;
  /** Number of items that a draw from the senior pool costs; 0 in other pools. Each item spent brings a bonus. */
  m_nBuyItemValue: number;
  record: DrawRecord;
}

/** `status` of the reward window that shows its button "try again". */
const WITH_AGAIN_BUTTON = 1;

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
    const refusal = refusalOf(tab, buyType);
    if (refusal) {
      prompt(refusal);
      return false;
    }
    const canPay = freeDraws.isFree(tab, buyType) || drawCosts.hasEnoughItems(tab, buyType);
    if (canPay) return PubLogic.sendBuyMsg(tab, buyType);
    const areItemsSold = !!ITEM_PRICES[tab];
    if (areItemsSold) openPanel(PanelManageIdx.PUB_SHOP, { param: String(tab) });
    else openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: drawCosts.getNeedItemID(tab) });
    return false;
  }

  /** Requests a draw that is free or that the player can pay. Each kind of pool has a request of its own. */
  static sendBuyMsg(tab: PubTab, buyType: number): boolean {
    if (tab === PubTab.Normal)
      return PubLogic.sendHeroGetGenRecruitReq(drawCosts.getNeedItemValue(tab, buyType), buyType);
    if (tab === PubTab.CROSS_SERVER) return PubLogic.sendActivityRecruitReq(buyType);
    return buyType === BuyType.ONE ? PubLogic.sendHeroGoldOneRecruitReq(tab) : PubLogic.sendHeroGoldTenRecruitReq(tab);
  }

  /** Options of a draw request. For `recordedTimes`, see `drawContext`. */
  private static drawOptions(
    tab: PubTab,
    buyType: number,
    recordedTimes = rewardCountOf(buyType),
  ): { once: true; wait: typeof BLOCKS_INPUT; freeAtFirst: boolean; guide?: number; context: Draw } {
    const isSingle = buyType === BuyType.ONE;
    const canBeTutorialStep = isSingle || tab === PubTab.Normal;
    const context = PubLogic.drawContext(tab, buyType, recordedTimes);
    return {
      once: true,
      wait: BLOCKS_INPUT,
      // Ignores repeated taps for longer: only single draws can be free, and the next one may cost something.
      freeAtFirst: isSingle,
      guide: canBeTutorialStep ? currentGuideStep() : undefined,
      // `Requests.answered` has this value when the reply arrives.
      context,
    };
  }

  /**
   * What the reply to a draw request needs to know about the draw. `recordedTimes` is the number of draws in the
   * analytics record. For the common pool, the number of used items is recorded instead.
   */
  private static drawContext(tab: PubTab, buyType: number, recordedTimes: number): Draw {
    return {
      tab,
      buyType,
      m_nBuyItemValue: tab === PubTab.Senior ? drawCosts.getNeedItemValue(tab, buyType) : 0,
      record: initTurnplate(PubLogic.inst, tab, buyType, recordedTimes),
    };
  }

  /** Requests a draw from the common pool. `recruitNum` is the number of items that the draw costs. */
  static sendHeroGetGenRecruitReq(recruitNum: number, buyType: number): boolean {
    return Requests.send(
      API.ProtoHero_HeroGetGenRecruitReq,
      { recruitNum },
      PubLogic.drawOptions(PubTab.Normal, buyType, recruitNum),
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
    return Requests.send(API.ProtoHero_HeroBuyRecruitItemReq, body, { once: true, wait: BLOCKS_INPUT, context: pack });
  }

  // State of the pools, and rewards of draws

  static sendHeroGetRecruitInfoReq(): void {
    Requests.send(API.ProtoHero_HeroGetRecruitInfoReq);
  }

  static recvRecruitInfo(reply: Reply<'ProtoHero_HeroGetRecruitInfoReq'>): void {
    PubData.current.init(reply);
    optionalHeroes.updateOptionalData();
  }

  /** Receives the rewards of a draw from the common pool. They are always shown in a list, without the animation. */
  static recvHeroGetGenRecruitResp(reply: Reply<'ProtoHero_HeroGetGenRecruitReq'>): void {
    const data = PubData.current;
    data.jiuRecruitTime = num(reply.recruitRecoverTimestamp);
    data.m_nJiuUsedFreeValue = reply.recruitFreeTimes;
    data.m_mapRecruitTotalValue.set(PubTab.Normal, reply.recruitTotalTimes);
    // The `context` of the request, see `drawOptions`.
    const draw = Requests.answered as Draw | undefined;
    if (draw) PubLogic.uploadRecord(draw, reply.rewardInfo, []);
    PubLogic.showList(PubTab.Normal, draw?.buyType ?? BuyType.ONE, reply.rewardInfo, []);
    GameEventManager.event(GameEventType.PUB_UPDATE);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
    guideDone();
  }

  /** Receives the reward of a single draw, which may have been free: stores when the next free draw is possible. */
  static recvHeroGoldOneRecruitResp(reply: Reply<'ProtoHero_HeroGoldOneRecruitReq'>): void {
    const data = PubData.current;
    const tab = poolOfKind(reply.type);
    data.m_goldDayOneValue = reply.dayOneGoldRecruitTimes;
    if (tab === PubTab.Senior) data.m_mapRecruitFreeTime.set(tab, num(reply.oneGoldRecoverTimestamp));
    if (tab === PubTab.HERORECUIT) data.m_mapRecruitFreeTime.set(tab, num(reply.limitHeroRecoverTimestamp));
    PubLogic.recvGoldDraw(reply, BuyType.ONE);
  }

  static recvHeroGoldTenRecruitResp(reply: Reply<'ProtoHero_HeroGoldTenRecruitReq'>): void {
    PubLogic.recvGoldDraw(reply, BuyType.TEN);
  }

  /** Stores the new number of draws from the pool, and shows the rewards. */
  private static recvGoldDraw(
    reply: Reply<'ProtoHero_HeroGoldTenRecruitReq'> | Reply<'ProtoHero_HeroGoldOneRecruitReq'>,
    buyType: number,
  ): void {
    const tab = poolOfKind(reply.type);
    if (tab === undefined) return;
    PubLogic.storeTotals(tab, reply);
    PubData.current.recruitCount = num(reply.recruitCount);
    PubLogic.recv(tab, buyType, reply.rewardInfo, reply.extraRewardStr);
  }

  /** Stores how often the player has drawn from the pool. */
  private static storeTotals(
    tab: PubTab,
    reply: Reply<'ProtoHero_HeroGoldTenRecruitReq'> | Reply<'ProtoHero_HeroGoldOneRecruitReq'>,
  ): void {
    const data = PubData.current;
    const totals = data.m_mapRecruitTotalValue;
    if (tab === PubTab.Senior) data.setSeniorTotal(reply.goldRecruitTotalTimes);
    if (tab === PubTab.HERORECUIT) totals.set(tab, reply.limitHeroRecruitTotalTimes);
    if (tab === PubTab.Army_Normal) totals.set(tab, reply.goldCommArmyRecruitTotalTimes);
    if (tab === PubTab.Army_Senior) totals.set(tab, reply.goldArmyRecruitTotalTimes);
    if (tab === PubTab.God) {
      totals.set(tab, reply.sjRecruitTimes);
      data.m_nGodLifelongValue = reply.sjRecruitTotalTimes;
    }
  }

  /** Receives the rewards of a draw from the cross-server pool. */
  static recvActivityRecruit(reply: Reply<'ProtoHero_HeroWgbyRecruitReq'>): void {
    PubData.current.recruitCount = num(reply.recruitCount);
    const event = openPools.eventOf(PubTab.CROSS_SERVER);
    if (event) event.mapOtherInfo.free = reply.time;
    GameEventManager.eventMsg(API.ProtoHero_HeroWgbyRecruitReq, reply);
    const draw = Requests.answered as Draw | undefined;
    PubLogic.recv(PubTab.CROSS_SERVER, draw?.buyType ?? BuyType.ONE, reply.rewardInfo, '');
  }

  /**
   * Shows the rewards of a draw one by one, or in a list if the player skips the animation. `extra` is a gift for every
   * hundredth draw, and is mostly empty. The common pool always uses the list and does not call this function.
   */
  static recv(tab: PubTab, buyType: number, reward: Drawn[], extra: string): void {
    // The `context` of the request, see `drawOptions`.
    const draw = Requests.answered as Draw | undefined;
    const giftForSpentItems = bonusOf(draw);
    const giftWithTroops = troopGiftOf(tab, buyType);
    const gifts = [giftForSpentItems, giftWithTroops, extra].filter(Boolean);
    if (giftForSpentItems) flyFromCentre(giftForSpentItems);
    if (draw) PubLogic.uploadRecord(draw, reward, gifts);
    const skipsAnimation = ComFunConfig.LoadLocalUserData(SKIP_SHOW);
    if (skipsAnimation) PubLogic.showList(tab, buyType, reward, gifts);
    else PubLogic.showOneByOne(tab, buyType, reward, gifts);
    GameEventManager.event(GameEventType.PUB_UPDATE);
  }

  /** Opens the animation of a draw. If one is still playing, the rewards are only added to the list at its end. */
  private static showOneByOne(tab: PubTab, buyType: number, reward: Drawn[], gift: string[]): void {
    const animation = ManageBasis.PanelManage.getPanelById(PanelManageIdx.PUB_SHOW, false);
    if (animation?.isPlaying()) {
      animation.gather(reward, gift);
      return;
    }
    GameEventManager.event(GameEventType.PUB_SHOW);
    // In the tutorial, a draw from the senior troop pool ends its step as soon as the animation opens.
    const whenShown = tab === PubTab.Army_Senior ? thenGuideDone() : null;
    openPanel(PanelManageIdx.PUB_SHOW, { tab, buyType, reward, gift }, whenShown);
  }

  /** The open shop lets the bought items fly to the bag. If it is closed, a window shows them. */
  static recvBuyRecruitItem(reply: Reply<'ProtoHero_HeroBuyRecruitItemReq'>): void {
    const isShownByShop = GameEventManager.eventMsg(API.ProtoHero_HeroBuyRecruitItemReq, reply);
    if (!isShownByShop) showRewards(String(Requests.answered ?? ''));
  }

  /** Shows the rewards in a list, with a button to draw again. */
  private static showList(tab: PubTab, buyType: number, reward: Drawn[], gift: string[]): void {
    const whenShown = Callback.of(null, () => offerNextDraw(tab, buyType));
    showRewards(reward.map(rewardEntry), { gift }, whenShown);
  }

  /** Completes the analytics record of a draw and uploads it. */
  private static uploadRecord({ tab, record }: Draw, reward: Drawn[], gifts: string[]): void {
    const data = PubData.current;
    const total = tab === PubTab.God ? data.m_nGodLifelongValue : data.getRecruitTotalValue(tab);
    completeRecord(record, reward, gifts, total);
    data.Turnplate = record;
    ManageBasis.DataStatistics?.TurnplateUpload(record);
  }

  // Recruit level

  /** Requests the recruit level. `first` is true after a login: the level that arrives then is no rise. */
  static sendRecruitLevelReq(first: boolean): void {
    PubData.current.isInitLevelMs = first;
    Requests.send(API.ProtoPlayer_PlayerRecruitLevelInfoReq);
  }

  /** Receives the recruit level and its claimed rewards, after a request and after each draw. */
  static recvRecruitLevelReq(reply: Reply<'ProtoPlayer_PlayerRecruitLevelInfoReq'>): void {
    const data = PubData.current;
    const { isInitLevelMs: isFirstReply } = data;
    const hasRisen = !isFirstReply && reply.level !== data.recuitLv;
    // Stays set until the tavern has shown the new level.
    if (hasRisen) data.isLevelUp = true;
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
    return Requests.send(API.ProtoPlayer_PlayerRecruitLevelRewardReq, { type }, { once: true, wait: BLOCKS_INPUT });
  }

  static recvRecruitLevelReward({ rewards }: Reply<'ProtoPlayer_PlayerRecruitLevelRewardReq'>): void {
    showRewards(rewards);
  }

  /** Whether the player can claim the free reward of a recruit level. */
  static isFreeReward(): boolean {
    const { freeRecuLv: claimedLevel, recuitLv: level, hasArrived } = PubData.current;
    return hasArrived && claimedLevel < level;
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

  static readonly getWishKaku = wishCandidates.getWishKaku;
  static readonly getOpenWishPosNumber = wishes.getOpenWishPosNumber;
  static readonly getOpenWishPosRecruitNumber = wishes.getOpenWishPosRecruitNumber;
  static readonly getOpenWishNextOpenRecruitNumber = wishes.getOpenWishNextOpenRecruitNumber;
  readonly getWishHero = wishes.getWishHero;
  readonly getWishHeroStates = wishes.getWishHeroStates;
  readonly getWishHeroNumber = wishes.getWishHeroNumber;
  readonly getWishHeroId = wishes.getWishHeroId;
  readonly getWishHeroState = wishes.getWishHeroState;
  static readonly isOpenPubWish = missingWishes.isOpenPubWish;
  static readonly sendWishReq = wishes.sendWishReq;
  static readonly recvWishReq = wishes.recvWishReq;

  static readonly getOptionalValue = optionalHeroes.getOptionalValue;
  static readonly changeOptionalHero = optionalHeroes.changeOptionalHero;
  static readonly isOptionalHero = optionalHeroes.isOptionalHero;
  static readonly isOptionalLock = optionalHeroes.isOptionalLock;
  static readonly sendOptionalHero = optionalHeroes.sendOptionalHero;
  static readonly recvOptionalHero = optionalHeroes.recvOptionalHero;
  static readonly updateOptionalData = optionalHeroes.updateOptionalData;

  readonly isOpen = openPools.isOpen;
  readonly getFunctionID = openPools.getFunctionID;
  readonly getHaveItemValue = drawCosts.getHaveItemValue;
  readonly getNeedItemID = drawCosts.getNeedItemID;
  readonly getNeedItemValue = drawCosts.getNeedItemValue;
  readonly isFree = freeDraws.isFree;
  readonly getFreeTime = freeDraws.getFreeTime;
  readonly isCovered = drawCosts.hasEnoughItems;
  readonly getExchangeItemID = drawCosts.getExchangeItemID;
  readonly getExchangeItemNeedValue = drawCosts.getExchangeItemNeedValue;
  static readonly isShowRedDot = poolDots.isShowRedDot;
  static readonly isPoolRed = poolDots.isPoolRed;
}

/** Text with the reason why the player cannot draw from a pool; null if he can. */
function refusalOf(tab: PubTab, buyType: number): TextId | null {
  if (openPools.isOver(tab)) return Text.IS_OVER;
  const isCapReached = tab === PubTab.CROSS_SERVER && !openPools.isWithinCap(buyType);
  return isCapReached ? CAP_REACHED_TEXT : null;
}

/** Bonus for the items that were spent on a draw; empty for none. */
const bonusOf = (draw: Draw | undefined): string =>
  draw?.m_nBuyItemValue ? multipliedReward(BONUS_PER_TOKEN, draw.m_nBuyItemValue) : '';

/** Gift that comes with each troop type from a troop pool; empty for other pools. */
function troopGiftOf(tab: PubTab, buyType: number): string {
  const giftPerTroop = TROOP_GIFTS[tab];
  return giftPerTroop ? multipliedReward(giftPerTroop, rewardCountOf(buyType)) : '';
}

/**
 * Adds a button to the reward window that draws again from the same pool. If the player closes the window instead, asks
 * him for new wishes when the draw has fulfilled the last one.
 */
function offerNextDraw(tab: PubTab, buyType: number): void {
  const rewardWindow = ManageBasis.PanelManage.getPanelById(PanelManageIdx.COMMON_OBTAIN_DIALOG)!;
  const hasWishes = tab !== PubTab.Normal;
  const askForWishes = () => missingWishes.isOpenPubWish(tab);
  const closeWithoutAsking = () => {
    rewardWindow.onCallbackClose(null, () => {});
    rewardWindow.closeInterface();
  };
  rewardWindow.setStatus({ status: WITH_AGAIN_BUTTON });
  showDrawCost(rewardWindow.view.getChild('com_cost'), tab, buyType);
  if (hasWishes) rewardWindow.onCallbackClose(null, askForWishes);
  rewardWindow.onCallbackAgain(null, () => {
    closeWithoutAsking();
    drawAgain(tab, buyType);
  });
}

/** Requests another draw, but only if the player has made all wishes. */
function drawAgain(tab: PubTab, buyType: number): void {
  const hasWishes = tab !== PubTab.Normal;
  const areWishesMissing = hasWishes && missingWishes.askForMissingWishes(tab);
  if (!areWishesMissing) PubLogic.onBuyMB(tab, buyType);
}

/** Lets a reward fly from the middle of the screen to the main interface. */
function flyFromCentre(data: string): void {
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
