import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import type { Messages } from '../generated/proto/messages';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { ShopTimeItem } from './ShopTimeItem';

const { API } = Proto;

/** Small shops that the server opens for one player for a while. */
export class TriggerShopLogic {
  private static _inst: TriggerShopLogic | null = null;

  static get inst(): TriggerShopLogic {
    return (TriggerShopLogic._inst ??= new TriggerShopLogic());
  }

  /** By shop, the lowest id first. */
  m_MapShop = new Map<number, ShopTimeItem>();

  receiveLogin(): void {}

  clearData(): void {
    this.m_MapShop.clear();
  }

  // Messages

  static sendGetShopInfo(): void {
    Requests.send(API.ProtoShop_TimeShopGetReq);
  }

  static recvGetShopInfo(reply: Reply<'ProtoShop_TimeShopGetReq'>): void {
    // Shops that have ended go by themselves.
    for (const [sid, shop] of Object.entries(reply.shopMap)) TriggerShopLogic.inst.addData(shop, Number(sid));
    GameEventManager.eventMsg(API.ProtoShop_TimeShopGetReq, reply);
  }

  static sendTimeShopBuy(sid: number, shopId: number): void {
    Requests.send(
      API.ProtoShop_TimeShopBuyReq,
      { sid: BigInt(sid), shopId: BigInt(shopId) },
      { once: shopId, wait: 2 },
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

  // The open shops

  addData(info: Messages['ProtoShop.TimeShopInfo'], sid: number): void {
    const shop = Object.assign(new ShopTimeItem(), {
      sid,
      group: num(info.group),
      starTime: Math.floor(num(info.addTime) / 1000),
      shopData: new Map(Object.entries(info.shopData).map(([id, count]) => [Number(id), count])),
    });
    // A shop of another version's tables is left as it is.
    if (!shop.goods.length) return;
    this.m_MapShop = new Map([...this.m_MapShop.set(sid, shop)].sort(([a], [b]) => a - b));
    this.checkShopIsAllBuyBySid(sid);
    GameEventManager.event(GameEventType.TRIGGER_GIFT_UPDATE);
  }

  /** A shop whose goods are all bought closes. */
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

  /** True while there is no such shop to show. */
  getIsOpenTimesShop(): boolean {
    return SysGameConfig.NOSHOWPAYFLAG || !this.m_MapShop.size;
  }

  getLeftTimesShortest(): number {
    return Math.min(...[...this.m_MapShop.values()].map((shop) => shop.getRemainingTime()));
  }
}
