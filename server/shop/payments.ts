import { randomBytes } from 'node:crypto';
import type { TextId } from '../../src/core/texts';
import { allOrNothing } from '../core/atOnce';
import type { Context } from '../core/Context';
import { countDeed, Deed } from '../tasks/deeds';
import type { GameServer } from '../core/GameServer';
import { onRequest, onPlayerOnline } from '../core/handlers';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { need, Refusal } from '../core/Refusal';
import { pay, together } from '../player/rewards';
import { MailKind, sendMail } from '../social/mails';
import { type Row, row } from '../core/tables';
import { addVipPoints } from '../player/vip';
import { translate } from '../core/translation';

type Product = Row<'RECHARGE'>;

/** What the player has bought of a product; `expire` is the end of a card. */
interface Bought {
  count: number;
  expire: number;
}

/** What a player pays for. */
export interface Purchase {
  name: string;
  /** Why no new order is taken. One that has been placed before is honoured. */
  closed?: TextId;
  /** What is in it now, where that changes. `credit` hears what was in it at the order. */
  holds?: string;
  credit(bought: Bought, held?: string): void;
}

/** Refuses what cannot be sold to this player now. It is asked at the order, and again when the money has come. */
type Sale = (context: Context, product: Product, ext: string) => Purchase;

const sales = new Map<string, Sale>();

/** How products of a type are sold; those with a number of their own in `fun` may have a rule of their own. */
export function onSale(type: number, sale: Sale, fun: number | '' = ''): void {
  sales.set(`${type}:${fun}`, sale);
}

/** Who pays later than this pays for nothing. */
const ORDER_LASTS = 900;
const MOST_ORDERS = 20;

interface Order {
  id: string;
  product: number;
  ext: string;
  name: string;
  holds?: string;
  time: number;
}

interface Payments {
  orders: Order[];
  /** By product. */
  bought: Record<string, Bought>;
}

const payments = (player: Player) => player.slice<Payments>('payments', () => ({ orders: [], bought: {} }));

export const boughtProducts = (player: Player) => payments(player).bought;

function sellAnew(context: Context, id: number, ext: string): ReturnType<typeof sell> {
  const sale = sell(context, id, ext);
  need(!sale.purchase.closed, sale.purchase.closed);
  return sale;
}

function sell(context: Context, id: number, ext: string): { product: Product; purchase: Purchase } {
  const product = row('RECHARGE', id);
  const sale = product && (sales.get(`${product.type}:${product.fun}`) ?? sales.get(`${product.type}:`));
  need(sale);
  return { product, purchase: sale(context, product, ext) };
}

/** An order changes nothing before it is paid. */
export function placeOrder(context: Context, id: number, ext: string): { order: Order; product: Product } {
  const { product, purchase } = sellAnew(context, id, ext);
  const own = payments(context.player);
  const order = {
    id: `${context.player.uid}-${randomBytes(12).toString('hex')}`,
    product: id,
    ext,
    name: purchase.name,
    holds: purchase.holds,
    time: context.now,
  };
  own.orders = [...own.orders.slice(1 - MOST_ORDERS), order];
  return { order, product };
}

/** An order that waits for its money. */
export function openOrder(server: GameServer, id: string): { player: Player; order: Order } | null {
  const player = server.playerByUid(Number(id.split('-')[0]));
  const order = player && payments(player).orders.find((one) => one.id === id);
  return order && server.now < order.time + ORDER_LASTS ? { player, order } : null;
}

export function cancelOrder(server: GameServer, id: string): void {
  const open = openOrder(server, id);
  if (!open) return;
  payments(open.player).orders = payments(open.player).orders.filter((one) => one.id !== id);
}

/**
 * The money has come. False for orders that nobody placed, that are paid already, or whose offer has ended. One that fails otherwise
 * stays open.
 */
export function settleOrder(server: GameServer, id: string): boolean {
  const open = openOrder(server, id);
  if (!open) return false;
  try {
    allOrNothing(() => {
      cancelOrder(server, id);
      changePlayer(server, open.player, (context) => credit(context, open.order));
    });
    return true;
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    cancelOrder(server, id);
    return false;
  }
}

const buyers: ((context: Context, product: Product) => void)[] = [];

/** Runs when somebody has paid. */
export function onPaid(then: (typeof buyers)[0]): void {
  buyers.push(then);
}

/** For what a player pays with his own, at once. */
export function buyWith(context: Context, cost: string, id: number, ext: string): void {
  const { purchase } = sellAnew(context, id, ext);
  pay(context, cost);
  handOver(context, purchase, id, purchase.holds);
  tell(context, id);
}

function credit(context: Context, { product: id, ext, holds }: Order): void {
  const { product, purchase } = sell(context, id, ext);
  const before = context.given.length;
  handOver(context, purchase, id, holds);
  unseen(context.player).push({ name: purchase.name, goods: together(context.given.slice(before)) });
  addVipPoints(context, product.num);
  countDeed(context, Deed.PAID, product.num);
  for (const then of buyers) then(context, product);
  tell(context, id);
}

function handOver(context: Context, purchase: Purchase, id: number, held: string | undefined): void {
  const own = (payments(context.player).bought[id] ??= { count: 0, expire: 0 });
  purchase.credit(own, held);
  own.count++;
}

/** Comes last: windows look anew when they hear of it, and find the VIP level and all else that it has brought. */
function tell(context: Context, id: number): void {
  const { count, expire } = payments(context.player).bought[id];
  context.push('ProtoPlayer_PlayerRechargeReq', { info: { id, count, expire: Math.floor(expire) } });
}

/** What has been paid since the player was last heard of: he may not know that it has come. */
const UNSEEN = 'paidUnseen';
const unseen = (player: Player) => player.slice<{ name: string; goods: string }[]>(UNSEEN, () => []);
const hasUnseen = (player: Player) => player.has(UNSEEN) && player.look<unknown[]>(UNSEEN, () => []).length > 0;

/** Phones leave the game to pay, and the line ends. Whoever beats has seen what came. */
onRequest('ProtoPlayer_PlayerHeartbeatReq', ({ player }) => {
  if (hasUnseen(player)) unseen(player).length = 0;
});

onPlayerOnline(({ server, player }) => {
  if (!hasUnseen(player)) return;
  for (const { name, goods } of unseen(player).splice(0))
    sendMail(server, player, {
      kind: MailKind.SYSTEM,
      title: translate('Your purchase has arrived'),
      text: translate('It was paid while you were away, my lord, and is yours: {s1}.', name),
      rewards: goods,
      hasRewards: true,
      sender: translate('The Chancellor'),
    });
});

/** For developers, who want to buy everything for the first time again. */
export function forgetPayments(player: Player): void {
  Object.assign(payments(player), { orders: [], bought: {} });
}
