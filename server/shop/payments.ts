import { randomBytes } from 'node:crypto';
import type { TextId } from '../../src/core/texts';
import { allOrNothing } from '../core/atOnce';
import type { Context } from '../core/Context';
import { countDeed, Deed } from '../tasks/deeds';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { need, Refusal } from '../core/Refusal';
import { pay, mergeRewards } from '../player/rewards';
import { type Row, row } from '../core/tables';
import { addVipPoints } from '../player/vip';
import { unseenPurchases } from './unseenPurchases';

// Orders for products that cost money. Each feature defines with `onSale` what its products bring.
//
// The course: `placeOrder` asks the feature whether the player may buy the product, and saves the order. When the money
// has arrived, `settleOrder` finds the order, and the player gets what it brings. An order that is not paid in time
// brings nothing.

// What products bring

type Product = Row<'RECHARGE'>;

/**
 * How often the player has bought a product. `expire` is the end of a card, such as the month card, in server seconds.
 */
interface Bought {
  count: number;
  expire: number;
}

/** What a product brings to the player who buys it. */
export interface Purchase {
  name: string;
  /** Text with the reason why new orders are refused. Orders that were placed before are still fulfilled. */
  closed?: TextId;
  /** The present contents, if they change over time. `credit` gets the contents at the time of the order. */
  holds?: string;
  credit(bought: Bought, held?: string): void;
}

/**
 * Returns what a product brings to this player, or refuses the sale. Called when an order is placed and again when it
 * is paid.
 */
type Sale = (context: Context, product: Product, ext: string) => Purchase;

const sales = new Map<string, Sale>();

/** Defines how products of a type are sold. Products with a value in column `fun` can have a rule of their own. */
export function onSale(type: number, sale: Sale, fun: number | '' = ''): void {
  sales.set(`${type}:${fun}`, sale);
}

/** A product and what it brings to this player. Refuses if it is not sold to him. */
function saleOf(context: Context, id: number, ext: string): { product: Product; purchase: Purchase } {
  const product = row('RECHARGE', id);
  const sell = product && (sales.get(`${product.type}:${product.fun}`) ?? sales.get(`${product.type}:`));
  need(sell);
  return { product, purchase: sell(context, product, ext) };
}

/** Like `saleOf`, but refuses products that cannot be ordered any more. */
function saleForNewOrder(context: Context, id: number, ext: string): ReturnType<typeof saleOf> {
  const sale = saleOf(context, id, ext);
  const { closed: refusalText } = sale.purchase;
  need(!refusalText, refusalText);
  return sale;
}

// Orders

export interface Order {
  id: string;
  /** Id of the product in `RECHARGE`. */
  product: number;
  /** What the client has added, such as the choices from the boxes of a pack. The format depends on the product. */
  ext: string;
  name: string;
  /** Contents of the product at the time of the order, if they change over time. */
  holds?: string;
  /** When the order was placed, in server seconds. */
  time: number;
}

interface Payments {
  orders: Order[];
  /** Purchases by product id. */
  bought: Record<string, Bought>;
}

const paymentsOf = (player: Player) => player.slice<Payments>('payments', () => ({ orders: [], bought: {} }));

export const boughtProducts = (player: Player) => paymentsOf(player).bought;

/** Seconds in which an order must be paid. A later payment brings nothing. */
const SECONDS_TO_PAY = 900;
const MOST_ORDERS = 20;

/** Stores an order. The player gets nothing before it is paid. */
export function placeOrder(context: Context, id: number, ext: string): { order: Order; product: Product } {
  const { product, purchase } = saleForNewOrder(context, id, ext);
  const payments = paymentsOf(context.player);
  const order = {
    // `openOrder` finds the player by his uid at the beginning. The rest cannot be guessed.
    id: `${context.player.uid}-${randomBytes(12).toString('hex')}`,
    product: id,
    ext,
    name: purchase.name,
    holds: purchase.holds,
    time: context.now,
  };
  // Leaves room for the new order.
  const latestOrders = payments.orders.slice(1 - MOST_ORDERS);
  payments.orders = [...latestOrders, order];
  return { order, product };
}

/** Finds an order that is neither paid nor expired. */
export function openOrder(server: GameServer, id: string): { player: Player; order: Order } | null {
  const player = server.playerByUid(Number(id.split('-')[0]));
  const order = player && paymentsOf(player).orders.find((candidate) => candidate.id === id);
  return order && server.now < order.time + SECONDS_TO_PAY ? { player, order } : null;
}

export function cancelOrder(server: GameServer, id: string): void {
  const open = openOrder(server, id);
  if (!open) return;
  const payments = paymentsOf(open.player);
  payments.orders = payments.orders.filter((order) => order.id !== id);
}

/**
 * Fulfils an order that has been paid. Returns false if the order is unknown, already paid or expired, or if the
 * product is no longer sold. After any other error the order stays open.
 */
export function settleOrder(server: GameServer, id: string): boolean {
  const open = openOrder(server, id);
  if (!open) return false;
  try {
    allOrNothing(() => {
      cancelOrder(server, id);
      changePlayer(server, open.player, (context) => fulfilOrder(context, open.order));
    });
    return true;
  } catch (error) {
    const isNoLongerSold = error instanceof Refusal;
    if (!isNoLongerSold) throw error;
    // `allOrNothing` has undone the first cancellation together with everything else.
    cancelOrder(server, id);
    return false;
  }
}

// Delivery

/** Delivers what a player has paid for. The payment also counts for his VIP level, tasks and activities. */
function fulfilOrder(context: Context, { product: id, ext, holds: contentsWhenOrdered }: Order): void {
  const { product, purchase } = saleOf(context, id, ext);
  const { num: price } = product;
  const rewardsBefore = context.given.length;
  deliver(context, purchase, id, contentsWhenOrdered);
  const goods = mergeRewards(context.given.slice(rewardsBefore));
  // If the player has left the game to pay, he gets a mail that says what has arrived.
  unseenPurchases(context.player).push({ name: purchase.name, goods });
  addVipPoints(context, price);
  countDeed(context, Deed.PAID, price);
  for (const then of paidCallbacks) then(context, product);
  sendPurchase(context, id);
}

const paidCallbacks: ((context: Context, product: Product) => void)[] = [];

/** Runs `then` after each payment with money. */
export function onPaid(then: (typeof paidCallbacks)[0]): void {
  paidCallbacks.push(then);
}

/** Sells a product for something that the player owns, such as colour gold, and delivers it at once. */
export function buyWith(context: Context, cost: string, id: number, ext: string): void {
  const { purchase } = saleForNewOrder(context, id, ext);
  pay(context, cost);
  deliver(context, purchase, id, purchase.holds);
  sendPurchase(context, id);
}

/** Gives the player what a product brings, and counts the purchase. */
function deliver(context: Context, purchase: Purchase, id: number, contents: string | undefined): void {
  const bought = (paymentsOf(context.player).bought[id] ??= { count: 0, expire: 0 });
  purchase.credit(bought, contents);
  bought.count++;
}

/**
 * Must be the last message of a purchase: windows refresh when they receive it, and need the new VIP level and all
 * other changes by then.
 */
function sendPurchase(context: Context, id: number): void {
  const { count, expire } = paymentsOf(context.player).bought[id];
  context.push('ProtoPlayer_PlayerRechargeReq', { info: { id, count, expire: Math.floor(expire) } });
}

/** Makes every product count as never bought, so that developers can test first purchases again. */
export function forgetPayments(player: Player): void {
  Object.assign(paymentsOf(player), { orders: [], bought: {} });
}
