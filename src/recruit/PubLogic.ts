import { ActivityLogic } from '../activity/ActivityLogic';
import type { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { currentGuideStep, guideDone, thenGuideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { ResConfig } from '../core/ResConfig';
import { SceneType } from '../core/SceneType';
import type { SettingId } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { stage } from '../engine/Stage';
import type { UiObject } from '../engine/ui/UiObject';
import type { UiOf } from '../engine/ui/UiComponent';
import { Proto, type Reply } from '../proto/Proto';
import { VipData } from '../shop/VipData';
import { ItemEffectTweenData } from '../ui/framework/ItemEffectTweenData';
import type { ObtainItem_Dialog } from '../ui/widgets/ObtainItem_Dialog';
import { showRewards } from '../ui/widgets/showRewards';
import { countDraw, type Drawn, newRecord } from './drawRecord';
import {
  BONUS_PER_TOKEN,
  DRAW_COSTS,
  FIRST_PRICE,
  FREE_COMMON,
  ITEM_PRICES,
  missingPrice,
  POOL_KINDS,
  poolOfKind,
  TROOP_GIFTS,
} from './poolRules';
import { PubData } from './PubData';
import { PubPools } from './PubPools';
import { PubTab } from './PubTab';

const { API } = Proto;
const TEN = 10;
const CAP_REACHED = 702295;
const ONE_COMMON = 5;
/** What ten draws cost by VIP level. */
const TEN_DRAW_RATE = 3;
export const SKIP_SHOW = 'PUB_SKIP_ANI';

const EVENTS: Partial<Record<PubTab, ActivityDefineType>> = {
  [PubTab.God]: ActivityDefineType.PUB_GOD,
  [PubTab.HERORECUIT]: ActivityDefineType.HERORECUIT,
  [PubTab.CROSS_SERVER]: ActivityDefineType.PUB_CROSS_SERVER,
};
const FUNCTIONS: Record<PubTab, FunctionManageIdx> = {
  [PubTab.Senior]: FunctionManageIdx.HOME_PUB,
  [PubTab.Normal]: FunctionManageIdx.HOME_PUB,
  [PubTab.God]: FunctionManageIdx.HOME_PUB_GOD,
  [PubTab.HERORECUIT]: FunctionManageIdx.HOME_PUB_HERORECUIT,
  [PubTab.CROSS_SERVER]: FunctionManageIdx.HOME_PUB_CROSS_SERVER,
  [PubTab.Army_Normal]: FunctionManageIdx.PUB_ARMY_NORMAL,
  [PubTab.Army_Senior]: FunctionManageIdx.PUB_ARMY_SENIOR,
};

/** The part of a price of the settings: its item, or how many. */
const part = (setting: SettingId, field: 1 | 2) =>
  Number(String(TemplateReader.getGameConfig(setting)).split(':')[field] ?? 0);
const times = (setting: SettingId, count: number) => {
  const [type, id, each] = String(TemplateReader.getGameConfig(setting)).split(':').map(Number);
  return `${type}:${id}:${each * count}`;
};
const eventOf = (tab: PubTab): ActivityInfo | null =>
  EVENTS[tab] ? ActivityLogic.inst.getDataByDefineType(EVENTS[tab]) : null;

/** Kept beside a draw until its answer comes. */
interface Draw {
  tab: PubTab;
  buyType: number;
  /** Tokens that bring the bonus item. */
  bonus: number;
  counted: ReturnType<typeof newRecord>;
}

/** The tavern: what a draw costs, the draws themselves, and the level that they raise. */
export class PubLogic extends PubPools {
  private static _inst: PubLogic | null = null;

  static get inst(): PubLogic {
    return (PubLogic._inst ??= new PubLogic());
  }

  /** Who stands in the tavern today; none was picked yet while 0. */
  m_randomHero = 0;
  m_randomArmy = 0;
  m_randomArmyNormal = 0;

  receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, PubLogic, PubLogic.sendHeroGetRecruitInfoReq);
  }

  clearData(): void {
    GameEventManager.offAllCaller(PubLogic);
    PubPools.data = new PubData();
  }

  // What a pool asks for

  isOpen(tab: PubTab): boolean {
    const functions = FunctionManage.inst;
    if (!EVENTS[tab]) return FUNCTIONS[tab] !== undefined && functions.IsOpen(FUNCTIONS[tab]);
    const event = eventOf(tab);
    return !!event && functions.IsOpenEx(event.temActivityPlan.level1);
  }

  getFunctionID(tab: PubTab): number {
    return FUNCTIONS[tab] ?? 0;
  }

  getHaveItemValue(tab: PubTab, _buyType = 0): number {
    return ManageBasis.CharData.getResValue(this.getNeedItemID(tab));
  }

  getNeedItemID(tab: PubTab, buyType = 0): number {
    return part(DRAW_COSTS[tab][buyType === 0 ? 0 : 1], 1);
  }

  getNeedItemValue(tab: PubTab, buyType?: number): number {
    return part(DRAW_COSTS[tab][buyType === 0 ? 0 : 1], 2);
  }

  isFree(tab: PubTab, buyType = 0): boolean {
    const { m_data: data } = this;
    if (buyType !== 0 || !data.isKnown) return false;
    if (tab === PubTab.Normal) return !this.getFreeTime(tab) && data.m_nJiuUsedFreeValue < numberSetting(FREE_COMMON);
    if (tab === PubTab.CROSS_SERVER) return Number(eventOf(tab)?.mapOtherInfo.free ?? 0) > 0 && !this.getFreeTime(tab);
    return tab === PubTab.Senior && !this.getFreeTime(tab);
  }

  /** Seconds until the next free draw. */
  getFreeTime(tab: PubTab, buyType = 0): number {
    if (buyType !== 0) return 0;
    const at =
      tab === PubTab.Normal
        ? this.m_data.jiuRecruitTime
        : tab === PubTab.CROSS_SERVER
          ? Number(eventOf(tab)?.mapOtherInfo.free ?? 0)
          : this.m_data.getRecruitFreeTime(tab);
    return Math.max(at - ManageBasis.CharData.getCurServerTime(), 0);
  }

  isCovered(tab: PubTab, buyType: number): boolean {
    return this.getHaveItemValue(tab) >= this.getNeedItemValue(tab, buyType);
  }

  getExchangeItemID(tab: PubTab, _buyType = 0): number {
    return ITEM_PRICES[tab] ? GameDataConfig.RESOURCE_ID_GOLD : 0;
  }

  /** The gold for the items that are missing; `held` for a purchase that does not count what the player has. */
  getExchangeItemNeedValue(tab: PubTab, buyType = 0, discount = true, held = this.getHaveItemValue(tab)): number {
    const setting = ITEM_PRICES[tab];
    if (!setting) return 0;
    const senior = tab === PubTab.Senior;
    const firsts = senior && discount && (buyType !== 0 || !held) ? Math.max(1 - this.m_data.m_goldDayOneValue, 0) : 0;
    return missingPrice({
      need: this.getNeedItemValue(tab, buyType),
      held,
      price: part(setting, 2),
      firstPrice: part(FIRST_PRICE, 2),
      firsts,
      rate: senior && buyType !== 0 ? VipData.getVipAnyTimes(TEN_DRAW_RATE) || 100 : 100,
    });
  }

  getMsgTypeByTab(tab: PubTab): number {
    return POOL_KINDS[tab] ?? 0;
  }

  getTabByMsgType(type: number): PubTab | undefined {
    return poolOfKind(type);
  }

  /** Whether a draw button asks for attention, or any of them. */
  static isShowRedDot(tab?: PubTab, buyType = 0): boolean {
    const { inst } = PubLogic;
    if (tab === undefined) return (Object.keys(POOL_KINDS).map(Number) as PubTab[]).some(PubLogic.isPoolRed);
    return (
      inst.isOpen(tab) &&
      (inst.isFree(tab, buyType) || inst.isCovered(tab, buyType)) &&
      (tab !== PubTab.CROSS_SERVER || inst.isWithinCap(buyType))
    );
  }

  /** Whether one draw or ten of a pool ask for attention. */
  static isPoolRed(this: void, tab: PubTab): boolean {
    return PubLogic.isShowRedDot(tab, 0) || PubLogic.isShowRedDot(tab, 1);
  }

  /** An event may allow only so many draws. */
  private isWithinCap(buyType: number): boolean {
    const event = eventOf(PubTab.CROSS_SERVER);
    const cap = Number(event?.temActivityDefine.param ?? -1);
    return !!event && (cap < 0 || cap - Number(event.mapOtherInfo.value ?? 0) >= (buyType === 0 ? 1 : TEN));
  }

  // Drawing

  /** Draws, or shows where the missing items are found. True when the request has gone out. */
  static onBuyMB(tab: PubTab, buyType: number): boolean {
    const { inst } = PubLogic;
    if (tab === PubTab.CROSS_SERVER && !inst.isWithinCap(buyType)) {
      if (eventOf(tab)) prompt(CAP_REACHED);
      return false;
    }
    if (inst.isFree(tab, buyType) || inst.isCovered(tab, buyType)) return PubLogic.sendBuyMsg(tab, buyType);
    if (ITEM_PRICES[tab]) openPanel(PanelManageIdx.PUB_SHOP, { param: String(tab) });
    else openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: inst.getNeedItemID(tab) });
    return false;
  }

  static sendBuyMsg(tab: PubTab, buyType: number): boolean {
    if (tab === PubTab.Normal) return PubLogic.sendHeroGetGenRecruitReq(PubLogic.inst.getNeedItemValue(tab, buyType));
    if (tab === PubTab.CROSS_SERVER) return PubLogic.sendActivityRecruitReq(buyType);
    return buyType === 0 ? PubLogic.sendHeroGoldOneRecruitReq(tab) : PubLogic.sendHeroGoldTenRecruitReq(tab);
  }

  private static draw(
    tab: PubTab,
    buyType: number,
    count = buyType === 0 ? 1 : TEN,
  ): { once: true; wait: 2; guide?: number; context: Draw } {
    const bonus = tab === PubTab.Senior ? PubLogic.inst.getNeedItemValue(tab, buyType) : 0;
    return {
      once: true,
      wait: 2,
      guide: buyType === 0 || tab === PubTab.Normal ? currentGuideStep() : undefined,
      context: { tab, buyType, bonus, counted: newRecord(PubLogic.inst, tab, buyType, count) },
    };
  }

  static sendHeroGetGenRecruitReq(recruitNum: number): boolean {
    return Requests.send(
      API.ProtoHero_HeroGetGenRecruitReq,
      { recruitNum },
      PubLogic.draw(PubTab.Normal, recruitNum === ONE_COMMON ? 0 : 1, recruitNum),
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

  /** The items of a pool for gold: one or ten. */
  static sendHeroRecruitBuyItem(type: number, count: number): boolean {
    return Requests.send(API.ProtoHero_HeroBuyRecruitItemReq, { type, num: count }, { once: true, wait: 2 });
  }

  // Answers

  static sendHeroGetRecruitInfoReq(): void {
    Requests.send(API.ProtoHero_HeroGetRecruitInfoReq);
  }

  static recvRecruitInfo(reply: Reply<'ProtoHero_HeroGetRecruitInfoReq'>): void {
    PubPools.data.init(reply);
    PubLogic.updateOptionalData();
  }

  static recvHeroGetGenRecruitResp(reply: Reply<'ProtoHero_HeroGetGenRecruitReq'>): void {
    const { data } = PubPools;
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
    const { data } = PubPools;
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
    const { data } = PubPools;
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
    PubPools.data.recruitCount = num(reply.recruitCount);
    const event = eventOf(PubTab.CROSS_SERVER);
    if (event) event.mapOtherInfo.free = reply.time;
    GameEventManager.eventMsg(API.ProtoHero_HeroWgbyRecruitReq, reply);
    PubLogic.recv(PubTab.CROSS_SERVER, (Requests.answered as Draw | undefined)?.buyType ?? 0, reply.rewardInfo, '');
  }

  /** The end of each draw: what came is shown, one by one or in a list. */
  static recv(tab: PubTab, buyType: number, reward: Drawn[], extra: string): void {
    const draw = Requests.answered as Draw | undefined;
    const gift: string[] = [];
    if (draw?.bonus) {
      gift.push(times(BONUS_PER_TOKEN, draw.bonus));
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
    const show = ManageBasis.PanelManage.getPanelById(PanelManageIdx.PUB_SHOW, false) as {
      isPlaying?(): boolean;
      gather?(reward: Drawn[], gift: string[]): void;
    } | null;
    if (show?.isPlaying?.()) {
      show.gather?.(reward, gift);
      return;
    }
    GameEventManager.event(GameEventType.PUB_SHOW);
    openPanel(
      PanelManageIdx.PUB_SHOW,
      { tab, buyType, reward, gift },
      tab === PubTab.Army_Senior ? thenGuideDone() : null,
    );
  }

  /** The reward screen, with a button for the same draw again. */
  private static showList(tab: PubTab, buyType: number, reward: Drawn[], gift: string[]): void {
    showRewards(
      reward.map(rewardEntry),
      { gift },
      Callback.of(null, () => {
        const dialog = ManageBasis.PanelManage.getPanelById(PanelManageIdx.COMMON_OBTAIN_DIALOG) as ObtainItem_Dialog;
        const view = dialog.m_comBase as unknown as UiOf<'Common/ObtainItem_Dialog'>;
        dialog.setStatus({ status: 1 });
        showDrawCost(view.getChild('com_cost'), tab, buyType);
        dialog.onCallbackAgain(null, () => {
          dialog.onCallbackClose(null, () => {});
          dialog.closeInterface();
          if (tab === PubTab.Normal || !PubLogic.isOpenPubWish(tab, true)) PubLogic.onBuyMB(tab, buyType);
        });
        if (tab !== PubTab.Normal) dialog.onCallbackClose(null, () => PubLogic.isOpenPubWish(tab));
      }),
    );
  }

  private static count({ tab, counted }: Draw, reward: Drawn[], gift: string[]): void {
    const { data } = PubPools;
    countDraw(counted, reward, gift, tab === PubTab.God ? data.m_nGodLifelongValue : data.getRecruitTotalValue(tab));
    data.Turnplate = counted;
    ManageBasis.DataStatistics?.TurnplateUpload(counted);
  }

  // The recruit level

  static sendRecruitLevelReq(first: boolean): void {
    PubPools.data.isInitLevelMs = first;
    Requests.send(API.ProtoPlayer_PlayerRecruitLevelInfoReq);
  }

  static recvRecruitLevelReq(reply: Reply<'ProtoPlayer_PlayerRecruitLevelInfoReq'>): void {
    const { data } = PubPools;
    if (reply.level !== data.recuitLv && !data.isInitLevelMs) data.isLevelUp = true;
    Object.assign(data, {
      isInitLevelMs: false,
      recuitLv: reply.level,
      freeRecuLv: reply.freeLevel,
      paidRecuLv: reply.paidLevel,
      recruitCount: num(reply.recruitCount),
    });
    PubLogic.updateOptionalData();
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerRecruitLevelInfoReq, reply);
  }

  /** The next reward of a level: 1 the free one, 2 the one that costs gold. */
  static sendGetRecruitLevelReward(type: number): boolean {
    return Requests.send(API.ProtoPlayer_PlayerRecruitLevelRewardReq, { type }, { once: true, wait: 2 });
  }

  static recvRecruitLevelReward({ rewards }: Reply<'ProtoPlayer_PlayerRecruitLevelRewardReq'>): void {
    showRewards(rewards);
  }

  static isFreeReward(): boolean {
    const { freeRecuLv, recuitLv, isKnown } = PubPools.data;
    return isKnown && freeRecuLv < recuitLv;
  }
}

/** What a draw takes, in another colour when the player lacks it. */
export function showDrawCost(
  label: UiOf<'Pub/draw_cost'> | UiOf<'Common/ObtainItem_Dialog.com_cost'>,
  tab: PubTab,
  buyType: number,
): void {
  const { inst } = PubLogic;
  label.getChild('icon').url = ResConfig.getUItemIconUrl(inst.getNeedItemID(tab, buyType));
  label.getChild('title').text = `x${inst.getNeedItemValue(tab, buyType)}`;
  label.setPage('c_color', inst.isCovered(tab, buyType) ? 0 : 1);
}

/** A reward entry; a fourth field of 1 marks what the player had already. */
export function rewardEntry({ itemType, itemId, itemNum, owned }: Drawn): string {
  return [itemType, itemId, itemNum, ...(owned === 1 ? [1] : [])].join(':');
}

function flyToBag(data: string): void {
  const main = ManageBasis.PanelManage.getPanelById(PanelManageIdx.MAIN_INTERFACE, false) as {
    getBtn?(name: string, group: string): UiObject | null;
  } | null;
  const scene = ManageBasis.SceneManage?.CurrSceneID;
  const inField = scene !== SceneType.HOME && scene !== SceneType.WMAP;
  ManageBasis.TweenEffect?.createGetItemEffect(
    Object.assign(new ItemEffectTweenData(), {
      data,
      dropComX: stage.width / 2,
      dropComY: stage.height / 2,
      targetCom: main?.getBtn?.(inField ? 'btn_play' : 'Lord', 'gro_menu_down') ?? null,
      isForceShowTargetCom: true,
    }),
  );
}
