import { costCount } from '../core/costs';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { currentGuideStep, guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { Requests } from '../core/Requests';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import type { UiObject } from '../engine/ui/UiObject';
import { itemRow } from '../items/itemRow';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { ItemEffectTweenData } from '../ui/framework/ItemEffectTweenData';
import { showRewards } from '../ui/widgets/showRewards';
import { RechargeLogic } from './RechargeLogic';
import { ShopData } from './ShopData';
import type { ShopItemData, ShopRow, ShopTypeRow } from './ShopItemData';
import { SHOP_LABELS } from './shopLabels';
import { nextFreeRefresh, refreshPrice, RESET_HOURS, SHOP_GATES } from './shopRules';

const { API } = Proto;
const FIXED_LIST = -1;
const WITH_FREE_REFRESH = 1;
/** Context of the request for all shops, by which its reply is recognised. */
const ALL_SHOPS = 'all shops';
const LEGION_SHOPS: readonly number[] = [D.SHOP_TYPE_FACTION, D.SHOP_TYPE_TREASURE];

export interface Purchase {
  shopType: number;
  shopId: number;
  buyTimes: number;
  /** 1: pay with discount cards. */
  flowerCard: number;
}

/** Start and target of the animation in which bought goods fly to the bag. */
export interface Flight {
  targetCom: UiObject | null;
  dropComX: number;
  dropComY: number;
}

const itemOf = (entry: string) => Number(entry.split(':')[1]);
const types = (): ShopTypeRow[] => TemplateReader.getTemplateArray(TemplateReader.SHOP_TYPE);
const typeRow = (shopType: number) => TemplateReader.getTemplateById(TemplateReader.SHOP_TYPE, shopType);
/** Whether the shop always sells all its rows. For other shops the server sends the rows on sale. */
const hasFixedList = (shopType: number) => Number(typeRow(shopType)?.refresh) === FIXED_LIST;

/** Multiplies the count of a "type:id:count" entry by `pieces`. */
function multiplied(entry: string, pieces: number): string {
  const [type, id] = entry.split(':');
  return [type, id, costCount(entry) * pieces].join(':');
}

/** The client's data of all shops, and their requests. */
export class ShopLogic {
  /** Shops of the game mode "hero expedition": one with refreshes, and one with a single special offer. */
  static readonly SHOP_TYPE_YXYZ_NORMAL = 33;
  static readonly SHOP_TYPE_YXYZ_NOBLE = 34;
  private static _inst: ShopLogic | null = null;

  static get inst(): ShopLogic {
    return (ShopLogic._inst ??= new ShopLogic());
  }

  m_mapShopData = new Map<number, ShopData>();
  /** Whether to remind the player of his discount cards at the next purchase. False after he has answered once. */
  PayCardTips = true;
  m_lastResetTime = 0;
  m_nextResetTime = 0;
  private openedToday: Set<number> | null = null;

  receiveLogin(): void {
    ShopLogic.initShopData();
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, this, this.everyDayReset);
    GameEventManager.on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, this, this.levelChanged);
  }

  clearData(): void {
    GameEventManager.offAllCaller(this);
    this.m_mapShopData.clear();
    this.openedToday = null;
    this.PayCardTips = true;
  }

  private everyDayReset(): void {
    ShopLogic.sendGetAllShopInfo();
    RechargeLogic.sendPlayerRechargeInfo();
    this.m_mapRedDotStorage.clear();
    GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_SHOP_RED_DOT, '');
  }

  private levelChanged({ resID, lastValue }: { resID: number; lastValue: number }): void {
    if (resID === SysGameConfig.PLAYER_ATTR_LV && lastValue < FunctionManage.inst.getOpenLV(FunctionManageIdx.SHOP))
      ShopLogic.sendGetAllShopInfo();
  }

  // Requests for goods, refreshes and purchases

  /** Requests all shops. If no shop is known yet, first creates the shops with a fixed list from the tables. */
  static sendGetAllShopInfo(): void {
    if (!ShopLogic.inst.m_mapShopData.size) ShopLogic.initShopData();
    if (FunctionManage.inst.IsOpen(FunctionManageIdx.SHOP))
      Requests.send(
        API.ProtoShop_ShopGetShopInfoReq,
        { shopType: types().map(({ type }) => type) },
        { context: ALL_SHOPS },
      );
  }

  static sendGetShopInfoByType(shopType: number): void {
    Requests.send(API.ProtoShop_ShopGetShopInfoReq, { shopType: [shopType] }, { once: shopType });
  }

  /** Buys goods. With `flight`, the bought goods fly to the bag. Without `flight`, a window shows them. */
  static sendShopBuyShopItemReq(
    { shopType, shopId, buyTimes, flowerCard }: Purchase,
    flight: Flight | null = null,
  ): void {
    if (buyTimes > 0)
      Requests.send(
        API.ProtoShop_ShopBuyShopItemReq,
        { shopType, shopId, buyTimes, flowerCard },
        { once: true, wait: 2, guide: currentGuideStep(), context: flight },
      );
    else console.log(' buyTimes must gt 0 ');
  }

  static sendShopRefreshShopReq({ shopType }: { shopType: number }): void {
    Requests.send(API.ProtoShop_ShopRefreshShopReq, { shopType }, { once: true, freeAtFirst: true, wait: 2 });
  }

  private static initShopData(): void {
    const shops = (ShopLogic.inst.m_mapShopData = new Map<number, ShopData>());
    const rows: ShopRow[] = TemplateReader.getTemplateArray(TemplateReader.SHOP);
    for (const { type, refresh, data } of types()) {
      if (refresh !== FIXED_LIST) continue;
      const sold = splitList(data).map((entry) => Number(entry.split(':')[0]));
      const shop = new ShopData().init(rows.filter((row) => sold.includes(row.type) && row.sell === 1));
      shop.shopType = type;
      shops.set(type, shop);
    }
  }

  // Replies about goods, refreshes and purchases

  static recvShopGetShopInfoResp({ shopGetShopInfo }: Reply<'ProtoShop_ShopGetShopInfoReq'>): void {
    // The reply omits shops without purchases, also after a new day has reset them. So reset the counts of all shops
    // first.
    if (Requests.answered === ALL_SHOPS) ShopLogic.initShopData();
    const { m_mapShopData: shops } = ShopLogic.inst;
    ShopLogic.inst.m_lastResetTime = CharData.getCurServerTime();
    for (const entry of shopGetShopInfo) {
      const known = shops.get(entry.type);
      if (known && hasFixedList(entry.type)) known.update(entry);
      else shops.set(entry.type, new ShopData().init(entry));
    }
    GameEventManager.event(GameEventType.SHOP_UPDATE);
  }

  static recvShopRefreshShopResp({ shopGetShopInfo: shop }: Reply<'ProtoShop_ShopRefreshShopReq'>): void {
    if (!shop) return;
    ShopLogic.inst.m_mapShopData.set(shop.type, new ShopData().init(shop));
    GameEventManager.event(GameEventType.SHOP_UPDATE);
  }

  static recvShopBuyShopItemResp({
    playerShopItemInfo: counts,
    nowBuyTimes,
  }: Reply<'ProtoShop_ShopBuyShopItemReq'>): void {
    guideDone();
    const row = TemplateReader.getTemplateById(TemplateReader.SHOP, counts?.shopId);
    if (!counts || !row) return;
    ShopLogic.report(row, nowBuyTimes);
    const sold = [...ShopLogic.inst.m_mapShopData.values()].flatMap((shop) =>
      shop.aryItem.filter(({ shopId }) => shopId === counts.shopId),
    );
    if (!sold.length) return;
    for (const item of sold) item.update(counts);
    GameEventManager.event(GameEventType.SHOP_UPDATE);
    const data = multiplied(row.item, nowBuyTimes);
    const flight = Requests.answered as Flight | null | undefined;
    if (flight) ManageBasis.TweenEffect.createGetItemEffect(Object.assign(new ItemEffectTweenData(), flight, { data }));
    else showRewards(data);
  }

  private static report(row: ShopRow, pieces: number): void {
    const counted = (entry: string) => {
      const id = itemOf(entry);
      const name = itemRow(id)?.name ?? '';
      return [
        {
          type: Number(entry.split(':')[0]),
          id,
          num: costCount(entry) * pieces,
          name,
          after_num: CharData.getResValue(id),
        },
      ];
    };
    const name = ShopLogic.getShopTypeName(row.type);
    ManageBasis.DataStatistics.ShopUpload(name, name, counted(row.cost), counted(row.item));
  }

  // Goods, refresh prices and sort orders

  static getShopData(shopType: number, sorted = false): ShopData {
    const shop = ShopLogic.inst.m_mapShopData.get(shopType) ?? new ShopData();
    if (sorted && hasFixedList(shopType)) {
      shop.aryItem.sort(shopType === D.SHOP_TYPE_FACTION ? ShopLogic.sortLegionFunction : ShopLogic.sortFunction);
    }
    return shop;
  }

  static getRefreshFree(shopType: number): boolean {
    return ShopLogic.getShopData(shopType).getRefreshFree();
  }

  static getRefreshPrice(shopType: number): { costItemID: number; costItemValue: number } {
    return refreshPrice(typeRow(shopType)?.cost, ShopLogic.getShopData(shopType).refreshNum);
  }

  /** Whether the shop sells an item now: 0 yes, -1 no, otherwise the level that the player's legion needs first. */
  static getHaveShopItem(shopType: number, itemId: number): number {
    const { aryItem, tab } = ShopLogic.getShopData(shopType);
    const found = aryItem.find(
      ({ temShop }) => itemOf(temShop.item) === itemId && (shopType !== D.SHOP_TYPE_TREASURE || temShop.tab === tab),
    );
    if (!found) return -1;
    return found.isLegionLevelReached ? 0 : found.temShop.factionLv;
  }

  static getShopResBundle(resourceId: number): ShopItemData[] {
    return ShopLogic.getShopData(D.SHOP_TYPE_RES_BUNDLE).aryItem.filter(({ temShop }) => temShop.tab === resourceId);
  }

  static isFunctionOpen(shopType: number | string): boolean {
    const gate = SHOP_GATES[Number(shopType)];
    return gate === undefined || FunctionManage.inst.IsOpen(gate);
  }

  static getShopTypeName(shopType: number): string {
    return `type:${shopType}  ${SHOP_LABELS[shopType] ?? ''}`;
  }

  static sortFunction(a: ShopItemData, b: ShopItemData): number {
    return Number(b.isBuy()) - Number(a.isBuy()) || a.shopId - b.shopId;
  }

  /**
   * Order of the legion's shop: rows that the legion's level allows to buy, then rows that are shown but locked, then
   * hidden rows.
   */
  static sortLegionFunction(a: ShopItemData, b: ShopItemData): number {
    const level = LegionData.inst.m_nLevel;
    const isShown = ({ temShop }: ShopItemData) => level >= temShop.factionShowLv;
    if (isShown(a) !== isShown(b)) return isShown(a) ? -1 : 1;
    if (!isShown(a)) return a.shopId - b.shopId;
    if (a.isLegionLevelReached !== b.isLegionLevelReached) return a.isLegionLevelReached ? -1 : 1;
    const later = a.isLegionLevelReached ? 0 : a.temShop.factionLv - b.temShop.factionLv;
    return later || ShopLogic.sortFunction(a, b);
  }

  // Free refreshes

  /** Sets each shop's free refreshes to 1 if a reset hour has passed. Unused free refreshes do not accumulate. */
  static onResetRefresh(): void {
    const { inst } = ShopLogic;
    if (!inst.m_lastResetTime) return;
    const hours = RESET_HOURS.map((id) => numberSetting(id));
    const now = CharData.getCurServerTime();
    const next = () => nextFreeRefresh(inst.m_lastResetTime, TimeUtil.getMidNightTime(inst.m_lastResetTime), hours);
    for (inst.m_nextResetTime = next(); inst.m_nextResetTime <= now; inst.m_nextResetTime = next()) {
      inst.m_lastResetTime = inst.m_nextResetTime;
      for (const shop of inst.m_mapShopData.values()) shop.refreshFreeNum = 1;
      GameEventManager.event(GameEventType.SHOP_UPDATE);
    }
  }

  // Red dots of the shops

  /** Shops that the player has opened since the day began. */
  get m_mapRedDotStorage(): Set<number> {
    return (this.openedToday ??= loadOpened());
  }

  openShopTable(shopType: number): void {
    const seen = this.m_mapRedDotStorage;
    if (seen.has(shopType)) return;
    seen.add(shopType);
    GameLocalStorage.setItem(
      SysGameConfig.GAME_STORAGE_SHOP_RED_DOT,
      `${CharData.getCurServerTime()}:${[...seen].map((type) => `${type},`).join('')}`,
    );
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  static isShowRedDot(): boolean {
    return false;
  }

  static isShowRedDot_ByType(shopType: number): boolean {
    return (
      !ShopLogic.inst.m_mapRedDotStorage.has(shopType) &&
      Number(typeRow(shopType)?.refresh) === WITH_FREE_REFRESH &&
      ShopLogic.getRefreshFree(shopType)
    );
  }

  static isShowRedDotLegionCityWar(shopType?: number): boolean {
    return types().some(
      ({ type, show }) =>
        show === 1 &&
        LEGION_SHOPS.includes(type) &&
        (shopType === undefined || shopType === type) &&
        ShopLogic.isFunctionOpen(type) &&
        ShopLogic.isShowRedDot_ByType(type),
    );
  }
}

function loadOpened(): Set<number> {
  const text = GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_SHOP_RED_DOT);
  if (!text) return new Set();
  const [time, list, ...more] = text.split(':');
  if (list !== undefined && !more.length && !CharData.isDayReset(Number(time)))
    return new Set(splitList(list).map(Number));
  GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_SHOP_RED_DOT, '');
  return new Set();
}
