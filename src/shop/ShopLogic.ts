import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { numberSetting } from '../core/numberSetting';
import { Requests, Wait } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { RechargeLogic } from './recharge/RechargeLogic';
import { loadOpenedShops, saveOpenedShops } from './openedShops';
import { ShopData } from './ShopData';
import type { ShopItemData } from './ShopItemData';
import { nextFreeRefresh, refreshPrice, RESET_HOURS, SHOP_GATES } from './shopRules';
import { createFixedShops, hasFixedGoods, hasFreeRefreshes, shopTypeRow, shopTypeRows } from './shopTypes';

const { API } = Proto;
/** Context of the request for all shops, by which its reply is recognised. */
const ALL_SHOPS = 'all shops';
const LEGION_SHOPS: readonly number[] = [D.SHOP_TYPE_FACTION, D.SHOP_TYPE_TREASURE];

export const itemOf = (entry: string) => Number(entry.split(':')[1]);

/**
 * The shops with their goods, refreshes and red dots. A refresh replaces the goods of a shop. Purchases are in
 * `purchases.ts`.
 */
export class ShopLogic {
  /** Shops of the game mode "hero expedition": one with refreshes, and one with a single special offer. */
  static readonly SHOP_TYPE_YXYZ_NORMAL = 33;
  static readonly SHOP_TYPE_YXYZ_NOBLE = 34;
  private static _inst: ShopLogic | null = null;

  static get inst(): ShopLogic {
    return (ShopLogic._inst ??= new ShopLogic());
  }

  /** The shops by their type. */
  m_mapShopData = new Map<number, ShopData>();
  /** Whether to remind the player of his discount cards at the next purchase. False after he has answered once. */
  PayCardTips = true;
  /** Only for `m_mapRedDotStorage`, which loads them when they are needed first. */
  private shopsOpenedToday: Set<number> | null = null;

  // Shops get a free refresh at certain hours of the day ("reset hours"). `onResetRefresh` adds those that are due.

  /** Server time up to which all free refreshes were added; 0 until the server has sent shops. */
  m_lastResetTime = 0;
  /** The first reset hour after `m_lastResetTime`. */
  m_nextResetTime = 0;

  receiveLogin(): void {
    ShopLogic.initShopData();
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, this, this.everyDayReset);
    GameEventManager.on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, this, this.levelChanged);
  }

  clearData(): void {
    GameEventManager.offAllCaller(this);
    this.m_mapShopData.clear();
    this.shopsOpenedToday = null;
    this.PayCardTips = true;
  }

  private everyDayReset(): void {
    ShopLogic.sendGetAllShopInfo();
    RechargeLogic.sendPlayerRechargeInfo();
    this.m_mapRedDotStorage.clear();
    saveOpenedShops(this.m_mapRedDotStorage);
  }

  /** Requests the shops when the player reaches the level that unlocks them. */
  private levelChanged({ resID, lastValue }: { resID: number; lastValue: number }): void {
    const isLevel = resID === SysGameConfig.PLAYER_ATTR_LV;
    const wereShopsLocked = lastValue < FunctionManage.inst.getOpenLV(FunctionManageIdx.SHOP);
    if (isLevel && wereShopsLocked) ShopLogic.sendGetAllShopInfo();
  }

  // Requests for goods and refreshes

  /** Requests all shops. */
  static sendGetAllShopInfo(): void {
    // Shops with fixed goods are shown before the reply arrives.
    if (!ShopLogic.inst.m_mapShopData.size) ShopLogic.initShopData();
    if (FunctionManage.inst.IsOpen(FunctionManageIdx.SHOP))
      Requests.send(
        API.ProtoShop_ShopGetShopInfoReq,
        { shopType: shopTypeRows().map(({ type }) => type) },
        { context: ALL_SHOPS },
      );
  }

  /** Requests the goods of a single shop. */
  static sendGetShopInfoByType(shopType: number): void {
    Requests.send(API.ProtoShop_ShopGetShopInfoReq, { shopType: [shopType] }, { once: shopType });
  }

  /** Refreshes a shop: replaces its goods, free of charge or at `getRefreshPrice`. */
  static sendShopRefreshShopReq({ shopType }: { shopType: number }): void {
    Requests.send(
      API.ProtoShop_ShopRefreshShopReq,
      { shopType },
      { once: true, freeAtFirst: true, wait: Wait.BLOCKED_INPUT },
    );
  }

  /** Forgets all shops, and creates those with fixed goods from the tables. Their purchase counts are 0. */
  private static initShopData(): void {
    ShopLogic.inst.m_mapShopData = createFixedShops();
  }

  // Replies about goods and refreshes

  /** Updates the requested shops. For shops with fixed goods, the server sends only the player's purchases. */
  static recvShopGetShopInfoResp({ shopGetShopInfo }: Reply<'ProtoShop_ShopGetShopInfoReq'>): void {
    // The reply omits shops without purchases, also after a new day has reset them. So reset the counts of all shops
    // first.
    const isReplyForAllShops = Requests.answered === ALL_SHOPS;
    if (isReplyForAllShops) ShopLogic.initShopData();
    const { m_mapShopData: shops } = ShopLogic.inst;
    // The reply contains the free refreshes up to now: `onResetRefresh` must only add later ones.
    ShopLogic.inst.m_lastResetTime = CharData.getCurServerTime();
    for (const record of shopGetShopInfo) {
      const fixedShop = hasFixedGoods(record.type) ? shops.get(record.type) : undefined;
      if (fixedShop) fixedShop.update(record);
      else shops.set(record.type, new ShopData().init(record));
    }
    GameEventManager.event(GameEventType.SHOP_UPDATE);
  }

  /** Stores the new goods of a shop that the player has refreshed. */
  static recvShopRefreshShopResp({ shopGetShopInfo: shop }: Reply<'ProtoShop_ShopRefreshShopReq'>): void {
    if (!shop) return;
    ShopLogic.inst.m_mapShopData.set(shop.type, new ShopData().init(shop));
    GameEventManager.event(GameEventType.SHOP_UPDATE);
  }

  // Goods and refresh prices

  static getShopData(shopType: number): ShopData {
    return ShopLogic.inst.m_mapShopData.get(shopType) ?? new ShopData();
  }

  /** Whether the shop has a free refresh. */
  static getRefreshFree(shopType: number): boolean {
    return ShopLogic.getShopData(shopType).getRefreshFree();
  }

  /** Price of the shop's next refresh, if it is not free. */
  static getRefreshPrice(shopType: number): { costItemID: number; costItemValue: number } {
    return refreshPrice(shopTypeRow(shopType)?.cost, ShopLogic.getShopData(shopType).refreshNum);
  }

  /** Whether the shop sells an item now: 0 yes, -1 no, otherwise the level that the player's legion needs first. */
  static getHaveShopItem(shopType: number, itemId: number): number {
    const { aryItem, tab: todaysTab } = ShopLogic.getShopData(shopType);
    const changesDaily = shopType === D.SHOP_TYPE_TREASURE;
    const goods = aryItem.find(
      ({ temShop }) => itemOf(temShop.item) === itemId && (!changesDaily || temShop.tab === todaysTab),
    );
    if (!goods) return -1;
    return goods.isLegionLevelReached ? 0 : goods.temShop.factionLv;
  }

  /** The packs of a resource that are on sale. */
  static getShopResBundle(resourceId: number): ShopItemData[] {
    return ShopLogic.getShopData(D.SHOP_TYPE_RES_BUNDLE).aryItem.filter(({ temShop }) => temShop.tab === resourceId);
  }

  /** Whether the player has unlocked the shop. */
  static isFunctionOpen(shopType: number | string): boolean {
    const gate = SHOP_GATES[Number(shopType)];
    return gate === undefined || FunctionManage.inst.IsOpen(gate);
  }

  // Free refreshes

  /**
   * Gives each shop a free refresh if a reset hour has passed. Unused free refreshes do not accumulate. The shop window
   * calls this function when it opens and at `m_nextResetTime`.
   */
  static onResetRefresh(): void {
    const { inst } = ShopLogic;
    const areShopsKnown = inst.m_lastResetTime > 0;
    if (!areShopsKnown) return;
    const hours = RESET_HOURS.map((id) => numberSetting(id));
    const now = CharData.getCurServerTime();
    const resetAfter = (time: number) => nextFreeRefresh(time, TimeUtil.getMidNightTime(time), hours);
    inst.m_nextResetTime = resetAfter(inst.m_lastResetTime);
    // Several reset hours may have passed since the last call.
    while (inst.m_nextResetTime <= now) {
      inst.m_lastResetTime = inst.m_nextResetTime;
      for (const shop of inst.m_mapShopData.values()) shop.refreshFreeNum = 1;
      GameEventManager.event(GameEventType.SHOP_UPDATE);
      inst.m_nextResetTime = resetAfter(inst.m_lastResetTime);
    }
  }

  // Red dots of the shops

  /** Shops that the player has opened since the day began. */
  get m_mapRedDotStorage(): Set<number> {
    return (this.shopsOpenedToday ??= loadOpenedShops());
  }

  /** Removes the red dot of a shop for today, because the player has opened it. */
  openShopTable(shopType: number): void {
    const openedToday = this.m_mapRedDotStorage;
    if (openedToday.has(shopType)) return;
    openedToday.add(shopType);
    saveOpenedShops(openedToday);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  /** Whether the buttons that open the shop window have a red dot: never. Only the tabs of single shops have one. */
  static isShowRedDot(): boolean {
    return false;
  }

  /** Whether the tab of a shop has a red dot: for a free refresh, until the player opens the shop today. */
  static isShowRedDot_ByType(shopType: number): boolean {
    const wasOpenedToday = ShopLogic.inst.m_mapRedDotStorage.has(shopType);
    return !wasOpenedToday && hasFreeRefreshes(shopType) && ShopLogic.getRefreshFree(shopType);
  }

  /** Whether a shop of the legion has a red dot. With `shopType`, only this shop counts. */
  static isShowRedDotLegionCityWar(shopType?: number): boolean {
    const shops = shopType === undefined ? LEGION_SHOPS : LEGION_SHOPS.filter((type) => type === shopType);
    return shopTypeRows().some(
      ({ type, show }) =>
        show === 1 && shops.includes(type) && ShopLogic.isFunctionOpen(type) && ShopLogic.isShowRedDot_ByType(type),
    );
  }
}
