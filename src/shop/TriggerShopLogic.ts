import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { Requests, Wait } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import type { Messages } from '../generated/proto/messages';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { ShopTimeItem } from './ShopTimeItem';

const { API } = Proto;

/** Small shops that the server opens for one player for a limited time. */
export class TriggerShopLogic {
  private static _inst: TriggerShopLogic | null = null;

  static get inst(): TriggerShopLogic {
    return (TriggerShopLogic._inst ??= new TriggerShopLogic());
  }

  /** Shops by id, in ascending order. */
  m_MapShop = new Map<number, ShopTimeItem>();

  receiveLogin(): void {}

  clearData(): void {
    this.m_MapShop.clear();
  }

  // Requests and replies

  static sendGetShopInfo(): void {
    Requests.send(API.ProtoShop_TimeShopGetReq);
  }

  static recvGetShopInfo(reply: Reply<'ProtoShop_TimeShopGetReq'>): void {
    // Shops that are missing in the reply are kept: `updateList` removes them when their time is over.
    for (const [sid, shop] of Object.entries(reply.shopMap)) TriggerShopLogic.inst.addData(shop, Number(sid));
    GameEventManager.eventMsg(API.ProtoShop_TimeShopGetReq, reply);
  }

  static sendTimeShopBuy(sid: number, shopId: number): void {
    Requests.send(
      API.ProtoShop_TimeShopBuyReq,
      { sid: BigInt(sid), shopId: BigInt(shopId) },
      { once: shopId, wait: Wait.BLOCKED_INPUT },
    );
  }

  static recvTimeShopBuy(reply: Reply<'ProtoShop_TimeShopBuyReq'>): void {
    const sid = num(reply.sid);
    showRewards(reply.shopItems);
    TriggerShopLogic.inst.m_MapShop.get(sid)?.shopData.set(num(reply.shopId), reply.totalBuyNum);
    TriggerShopLogic.inst.checkShopIsAllBuyBySid(sid);
    GameEventManager.event(GameEventType.INSTANCE_XB_SHOP_BUY);
  }

  static sendDeleteShopInfo(sid: number): void {
    Requests.send(API.ProtoShop_TimeShopTimeOutReq, { sid: BigInt(sid) });
  }

  static recvDeleteShopInfo(): void {
    GameEventManager.event(GameEventType.INSTANCE_XB_SHOP_DELETE);
  }

  // Open shops

  /** Adds a shop. If the player has already bought all its goods, it is closed at once. */
  addData(info: Messages['ProtoShop.TimeShopInfo'], sid: number): void {
    const shop = Object.assign(new ShopTimeItem(), {
      sid,
      group: num(info.group),
      starTime: Math.floor(num(info.addTime) / 1000),
      shopData: new Map(Object.entries(info.shopData).map(([id, count]) => [Number(id), count])),
    });
    // Ignores a shop whose rows are missing in the client's tables.
    if (!shop.goods.length) return;
    // Keeps the shops in the order of their ids.
    const shops = [...this.m_MapShop.set(sid, shop)];
    this.m_MapShop = new Map(shops.sort(([a], [b]) => a - b));
    this.checkShopIsAllBuyBySid(sid);
    GameEventManager.event(GameEventType.TRIGGER_GIFT_UPDATE);
  }

  /** Closes a shop if all its goods are bought. Returns whether it was closed. */
  checkShopIsAllBuyBySid(sid: number): boolean {
    const shop = this.m_MapShop.get(sid);
    if (!shop?.goods.every(({ id }) => shop.isBought(id))) return false;
    TriggerShopLogic.sendDeleteShopInfo(sid);
    this.m_MapShop.delete(sid);
    GameEventManager.event(GameEventType.INSTANCE_XB_SHOP_DELETE);
    return true;
  }

  updateList(): void {
    for (const [sid, shop] of this.m_MapShop) if (shop.getRemainingTime() <= 0) this.m_MapShop.delete(sid);
  }

  /** Despite its name, returns true if no shop is open, or if `NOSHOWPAYFLAG` hides all offers. */
  getIsOpenTimesShop(): boolean {
    return SysGameConfig.NOSHOWPAYFLAG || !this.m_MapShop.size;
  }

  getLeftTimesShortest(): number {
    return Math.min(...[...this.m_MapShop.values()].map((shop) => shop.getRemainingTime()));
  }
}
