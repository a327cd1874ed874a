import { GameConfig } from '../../core/GameConfig';
import { GameDataConfig as D } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { hostPage } from '../../core/hostPage';
import { ManageBasis } from '../../core/ManageBasis';
import { Requests, Wait } from '../../core/Requests';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import type { PlayerRechargeParam } from './PlayerRechargeParam';

const { API } = Proto;
const CARDS = 2;

/** Table row of a product, with the number of the player's purchases and the time at which a card expires. */
export type Product = RowOf<typeof TemplateReader.RECHARGE> & { count: number; expire: number };

/**
 * Purchases with money. `sendPlayerRechargeReq` orders a product, and `recvRecharge` receives two replies: first the
 * order, which the player pays outside the game, and then the paid product.
 *
 * This class also knows the player's earlier purchases, and with them which of his cards (paid subscriptions) run.
 */
export class RechargeLogic {
  /** Time at which a free first week of the week card ends; 0 without one. */
  static FirstTime = 0;
  /** 0 while the server offers a free first week. */
  static IsFirst = 0;
  /** Key under which this device stores the number of purchases. */
  static readonly PLAYER_RECHARGE_NUM = 'PLAYER_RECHARGE_NUM';
  /** The player's purchases, by product id. `expire` is the time at which a card ends. */
  private static readonly purchases = new Map<number, { count: number; expire: number }>();
  /** Parameters of unpaid orders, by product id. */
  private static readonly unpaidOrders = new Map<number, string[]>();
  /** Whether the server has sent the purchases since the login. */
  private static arePurchasesKnown = false;

  static clearData(): void {
    RechargeLogic.purchases.clear();
    RechargeLogic.unpaidOrders.clear();
    RechargeLogic.arePurchasesKnown = false;
    RechargeLogic.FirstTime = RechargeLogic.IsFirst = 0;
  }

  /** Requests the player's earlier purchases. */
  static sendPlayerRechargeInfo(): void {
    Requests.send(API.ProtoPlayer_PlayerRechargeInfoReq);
  }

  static recvRechargeInfo({ infos, firstWeek, firstWeekTime }: Reply<'ProtoPlayer_PlayerRechargeInfoReq'>): void {
    RechargeLogic.purchases.clear();
    for (const { id, count, expire } of infos) RechargeLogic.purchases.set(id, { count, expire: Number(expire) });
    RechargeLogic.arePurchasesKnown = true;
    RechargeLogic.IsFirst = firstWeek;
    RechargeLogic.FirstTime = Number(firstWeekTime);
    // `RECHARGE_UPDATA` would close the payment page, so it is raised only when money has arrived.
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerRechargeInfoReq);
  }

  // Buying a product

  /** Orders a product. `ext` tells the server which goods of an activity or shop the product pays. */
  static sendPlayerRechargeReq({ id, ext }: Pick<PlayerRechargeParam, 'id'> & Partial<PlayerRechargeParam>): void {
    const order = { id, ext: ext ?? '' };
    const usesHostPage = GameConfig.isUseSdk === 1 && hostPage.doPayPre;
    // The web page that hosts the game adds its own data to the order.
    if (usesHostPage) ManageBasis.SdkProcess.doPayPre(order);
    else Requests.send(API.ProtoPlayer_PlayerRechargeReq, order, { once: true, wait: Wait.BLOCKED_INPUT });
  }

  /** Receives the order (`params`) or, when the money has arrived, the paid product (`info`). */
  static recvRecharge(reply: Reply<'ProtoPlayer_PlayerRechargeReq'>): void {
    const { params: order, info: paidProduct } = reply;
    if (order.length) RechargeLogic.startPayment(order);
    if (!paidProduct) return;
    // Tells the server at once that the player is online. Otherwise a quick logout would count as an absence during the
    // payment.
    ManageBasis.GameSocket.sendHeartbeat();
    RechargeLogic.recordPurchase(paidProduct);
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerRechargeReq, reply);
    GameEventManager.event(GameEventType.RECHARGE_UPDATA);
  }

  private static startPayment(order: Reply<'ProtoPlayer_PlayerRechargeReq'>['params']): void {
    const [orderId, productId, name, money, gold, payType, extent, currency] = order;
    RechargeLogic.unpaidOrders.set(Number(productId), order);
    ManageBasis.DataStatistics.ChargeRequest(orderId, name, Number(money), Number(gold), payType, currency);
    ManageBasis.SdkProcess.Pay(orderId, productId, name, Number(money), Number(gold), payType, extent, currency);
  }

  private static recordPurchase(product: NonNullable<Reply<'ProtoPlayer_PlayerRechargeReq'>['info']>): void {
    const { id, count, expire } = product;
    RechargeLogic.purchases.set(id, { count, expire: Number(expire) });
    RechargeLogic.reportPaid(id);
    // The player's profile shows the number of purchases on this device.
    const { PLAYER_RECHARGE_NUM: key } = RechargeLogic;
    GameLocalStorage.setItem(key, Number(GameLocalStorage.getItem(key) ?? 0) + 1);
  }

  /** Reports a paid order to the statistics, once. */
  private static reportPaid(product: number): void {
    const order = RechargeLogic.unpaidOrders.get(product);
    if (!order) return;
    RechargeLogic.unpaidOrders.delete(product);
    const [orderId, , name, money, gold, payType, , currency] = order;
    const amount = Number(money);
    ManageBasis.DataStatistics.ChargeSuccess(orderId, name, amount, Number(gold), payType, currency);
    ManageBasis.DataStatistics.BuySuccessUpload({ order_id: orderId, product_id: product, amount, currency });
  }

  // Products with the player's earlier purchases

  /**
   * Products of a type, optionally only those whose column `fun` has one of the values in `funs`. Empty until the
   * server has sent the player's purchases. The life card comes last.
   */
  static getRechargeData(type: number, funs: readonly number[] | null = null): Product[] {
    if (!RechargeLogic.arePurchasesKnown) return [];
    const products = TemplateReader.getTemplateArray(TemplateReader.RECHARGE).filter(
      (product) => product.type === type && (!funs || funs.includes(product.fun)),
    );
    const isLifeCard = ({ fun }: { fun: number }) => fun === D.RECHARGE_CARDTYPE_ZSK;
    if (type === CARDS) products.sort((a, b) => Number(isLifeCard(a)) - Number(isLifeCard(b)));
    const neverBought = { count: 0, expire: 0 };
    return products.map((product) => ({ ...product, ...(RechargeLogic.purchases.get(product.id) ?? neverBought) }));
  }

  /** How often the player has bought a product. */
  static getRechargeTimes(id: number | string): number {
    return RechargeLogic.purchases.get(Number(id))?.count ?? 0;
  }

  // Cards

  /** The card with this value of the column `fun`. */
  private static cardOf(fun: number): Product | undefined {
    return RechargeLogic.getRechargeData(CARDS, [fun])[0];
  }

  private static isCardRunning(fun: number): boolean {
    return (RechargeLogic.cardOf(fun)?.expire ?? 0) > CharData.time;
  }

  /** Whether the player's week card is running. */
  static isWeekCard(): boolean {
    return RechargeLogic.isCardRunning(D.RECHARGE_CARDTYPE_ZK);
  }

  static isMonthCard(): boolean {
    return RechargeLogic.isCardRunning(D.RECHARGE_CARDTYPE_YK);
  }

  /** Whether the card that opens the second building queue is running. */
  static isLeftTime(): boolean {
    return RechargeLogic.isMonthCard();
  }

  /** Whether the player has the life card, which never expires. */
  static isBuyZSK(): boolean {
    return (RechargeLogic.cardOf(D.RECHARGE_CARDTYPE_ZSK)?.count ?? 0) > 0;
  }

  /** Whether the player has a card that allows the fastest battles. */
  static judgeCardValid(): boolean {
    return RechargeLogic.isMonthCard() || RechargeLogic.isBuyZSK();
  }

  /** Whether the player has bought a product that costs at least `amount`. */
  static isExceedIngots(amount: number): boolean {
    return TemplateReader.getTemplateArray(TemplateReader.RECHARGE).some(
      (row) => row.num >= amount && RechargeLogic.getRechargeTimes(row.id) > 0,
    );
  }
}
